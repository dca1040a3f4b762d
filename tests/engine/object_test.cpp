/*
 * Tests the engine's object layer: hooks, destruction, transforms, layers, scenes, posted
 * messages, memory and the pace of the main loop. The tests of hooks use a component that writes a
 * word into one shared string whenever the engine calls it, and further callbacks add words of
 * their own. A test changes objects, steps the engine, then takes the string out and compares it,
 * so one expected text states both which calls came and their order. Taking the text empties it,
 * so each comparison covers what happened since the last one.
 */
#include "engine/particles.h"
#include "tests/engine/engine_test.h"

#include <malloc.h>

namespace {

// Shared by the tellers and the tests' own callbacks. Whatever isn't taken out before the next
// comparison shows up in it.
std::string told;

// Tells every hook that the engine calls.
class Teller : public Component {
public:
	// Goes before each word. Left empty, the words stand alone, and two unnamed tellers can't be
	// told apart in the text.
	std::string name;
	// Read in Awake, so it has to be set before Awake runs. That takes a Build block, as a plain
	// Add calls Awake before it returns.
	bool offAtOnce = false;

	void Awake() override {
		Tell("awake");
		// Switched off here, the component gets neither OnEnable nor OnDisable: the test below
		// expects "awake " alone.
		if (offAtOnce) SetEnabled(false);
	}
	void Start() override { Tell("start"); }
	void Update() override { Tell("update"); }
	void LateUpdate() override { Tell("late"); }
	void OnEnable() override { Tell("on"); }
	void OnDisable() override { Tell("off"); }
	void OnDestroy() override { Tell("end"); }
	// The space follows every word, so expected texts end in one too.
	void Tell(const std::string& what) { told += name + what + " "; }

	// Waits before it tells, so 0 comes when it is first resumed and not from StartCoroutine. The
	// loop has no end of its own: it runs until the sequence is stopped or goes with its host.
	Coroutine Count() {
		for (int i = 0;; ++i) {
			co_await NextFrame();
			Tell(std::to_string(i));
		}
	}
	Coroutine AtEnd() {
		co_await EndOfFrame();
		Tell("drawn");
	}
};

// The exchange hands out the text and leaves an empty one, so a test may also call this just to
// throw words away.
std::string Told() { return std::exchange(told, {}); }

class Objects : public EngineTest {
protected:
	// The string outlives a test, so words that an earlier one didn't take must go first.
	Objects() { told.clear(); }
};

} // namespace

TEST_F(Objects, HooksComeInTheOrderOfAFrame) {
	auto& teller = GameObject::Create("a").Add<Teller>();
	EXPECT_EQ(Told(), "awake on ");
	teller.StartCoroutine(teller.Count());
	teller.StartCoroutine(teller.AtEnd());
	const auto frame = engine.frame.Connect([&] { told += "frame "; });
	const auto down = engine.input.gestures.down.Connect([&](int, Vec2) { told += "touch "; });
	platform.loop.Post([&] { told += "platform "; });
	engine.input.Press(0, {1, 1});
	Steps(1);
	// Press only queues the touch: it is told within the step, after what was posted to the
	// platform's loop. Start waited for this step too, and comes before the frame signal. Count
	// resumes between Update and LateUpdate, AtEnd after both.
	EXPECT_EQ(Told(), "platform touch start frame update 0 late drawn ");

	// What a frame makes has started before it is seen.
	Ref<GameObject> made;
	// A call without delay runs among the sequences, after Update. The new teller has therefore
	// missed this frame's update but still gets its start and its late, which is why "late" stands
	// there twice.
	teller.After(0, [&] { made = GameObject::Create("b").Add<Teller>().Object(); });
	Steps(1);
	EXPECT_EQ(Told(), "frame update 1 awake on start late late ");
	Destroy(made);
	Steps(1);
	// Throws away the words of the step that ended the second teller. Count told 2 in it, so the
	// next text goes on with 3.
	Told();

	// Tells "tween" for exactly 1 and "more" for anything else, so the text below also proves that
	// one step calls it once and with the value 1.
	Tween(teller).Value(1, 0, 1, [&](float value) { told += value == 1 ? "tween " : "more "; });
	Destroy(teller.Object());
	// Destroy only marks the object. It stays alive for the rest of the step, with update,
	// sequences and late as usual, and "off end" comes last.
	EXPECT_TRUE(Ref(teller));
	const Ref ref(teller);
	Steps(1);
	EXPECT_EQ(Told(), "frame update 3 tween late off end ");
	EXPECT_FALSE(ref);
}

TEST_F(Objects, AComponentThatSwitchesItselfOffStartsWhenItIsFirstOn) {
	auto& object = GameObject::Create("a");
	// Inside Build, Awake waits for the end of the block, so it finds offAtOnce already set.
	engine.world.Build("a", [&] { object.Add<Teller>().offAtOnce = true; });
	Steps(1);
	EXPECT_EQ(Told(), "awake ");
	object.Get<Teller>()->SetEnabled(true);
	// OnEnable comes at once from SetEnabled, while Start waits for the next step.
	EXPECT_EQ(Told(), "on ");
	Steps(1);
	EXPECT_EQ(Told(), "start update late ");

	object.SetActive(false);
	// Neither a second deactivation nor disabling what is already inactive calls OnDisable again:
	// three calls, one "off".
	object.SetActive(false);
	object.Get<Teller>()->SetEnabled(false);
	EXPECT_EQ(Told(), "off ");
	// The object is active again but its component is still disabled. Hooks need both.
	object.SetActive(true);
	Steps(1);
	EXPECT_EQ(Told(), "");
}

TEST_F(Objects, AwakeWaitsForTheOutermostBuilderAndRunsParentsFirst) {
	Prefab::Register("inner", [](GameObject& root) { root.Add<Teller>().name = "inner:"; });
	Prefab::Register("outer", [](GameObject& root) {
		auto& child = Prefab("inner").Spawn(root, {1, 0, 0});
		// The inner builder has ended, but it ran inside the outer one, so its Awake still waits.
		EXPECT_EQ(Told(), "");
		// The root stands at 2 before its builder runs, so the child placed at 1 is already at 3
		// in the world.
		EXPECT_EQ(child.Position(), Vec3(3, 0, 0));
		root.Add<Teller>().name = "outer:";
	});
	const auto& outer = Prefab("outer").Spawn<Teller>({2, 0, 0});
	// The outer teller was added after the child's and yet wakes first: the order follows the
	// tree, not the adding. An object gets both awake and on before the next one begins.
	EXPECT_EQ(Told(), "outer:awake outer:on inner:awake inner:on ");
	EXPECT_EQ(outer.Object().Children().size(), 1u);

	class Nest : public Component {
		void Awake() override {
			// No builder is running during Awake, so this Spawn is an outermost one again and
			// wakes its object before it returns, ahead of "nest".
			Prefab("inner").Spawn(Object());
			told += "nest ";
		}
	};
	Prefab::Register("nest", [](GameObject& root) { root.Add<Nest>(); });
	Prefab("nest").Spawn();
	EXPECT_EQ(Told(), "inner:awake inner:on nest ");

	// An unknown prefab still yields an object with the wanted component under the wanted parent,
	// so the caller gets a usable reference, and the log tells of it.
	auto& standIn = Prefab("nothing").Spawn<Teller>(outer.Object());
	EXPECT_EQ(standIn.Object().Parent(), &outer.Object());
	EXPECT_TRUE(Logged("Missing prefab: nothing"));
	EXPECT_FALSE(Prefab("nothing"));
}

TEST_F(Objects, AFailingHookEndsAloneAndIsLogged) {
	class Failing : public Component {
	public:
		int life = 3; // the engine's own stays readable behind it

	private:
		Ref<Teller> mate;
		// The reference was never set, so using it throws in each Update.
		void Update() override { mate->SetEnabled(false); }
	};
	auto& object = GameObject::Create("gem");
	EXPECT_TRUE(Ref(object.Add<Failing>()));
	object.Add<Teller>();
	Steps(1);
	// The failing component was added first, so its exception comes before the teller's update,
	// which is called all the same.
	EXPECT_EQ(Told(), "awake on start update late ");
	EXPECT_TRUE(Logged("Failing::Update on gem failed"));
	EXPECT_TRUE(Logged("Teller is gone or was never set"));
}

TEST_F(Objects, DestructionTakesChildrenFirstAndKeepsWhatIsHeld) {
	auto& parent = GameObject::Create("parent");
	parent.SetPosition({1, 2, 3});
	auto& child = GameObject::Create("child", parent);
	parent.Add<Teller>().name = "parent:";
	auto& held = child.Add<Teller>();
	held.name = "child:";
	// Keep holds the component's memory past its end, while Ref merely watches whether it lives.
	// The checks after the step show the difference.
	const Keep keep(held);
	const Ref ref(held);
	Destroy(parent);
	Destroy(parent);
	// The earliest end counts: the second Destroy adds nothing, and five seconds don't put off a
	// child whose parent goes now.
	Destroy(child, 5);
	Told();
	Steps(1);
	EXPECT_EQ(Told(), "parent:start child:start parent:update child:update parent:late child:late "
					  "child:off child:end parent:off parent:end ");
	EXPECT_FALSE(ref);
	EXPECT_THROW(ref->Object(), std::runtime_error);
	// A Keep is false as soon as its component has ended, though what it holds can still be read.
	EXPECT_FALSE(keep);
	EXPECT_EQ(keep->name, "child:");
	EXPECT_EQ(keep->Object().Name(), "child");
	keep->Object().SetLocalPosition({1, 0, 0});
	// The dead parent still lends its place: (1, 2, 3) and the local (1, 0, 0) make (2, 2, 3).
	EXPECT_EQ(keep->Object().Position(), Vec3(2, 2, 3));
	EXPECT_THROW(GameObject::Create("late", keep->Object()), std::runtime_error);
	// The id 0 means that nothing was started. A dead host refuses with a log entry and doesn't
	// throw.
	EXPECT_EQ(keep->StartCoroutine(keep->Count()).id, 0u);
	EXPECT_TRUE(Logged("starts no sequence"));

	auto& later = GameObject::Create("later");
	auto& single = later.Add<Teller>();
	const Ref other(later.Add<Teller>());
	Destroy(single, 0.5f);
	// Half a second isn't over after 17 steps but is after the 18th. Only the component goes then:
	// its object and the other teller stay.
	Steps(17);
	EXPECT_EQ(later.GetInTree<Teller>().size(), 2u);
	Steps(1);
	EXPECT_EQ(later.GetInTree<Teller>(), std::vector{other.Get()});
}

TEST_F(Objects, AnObjectThatMovesAwayInItsLastHookGoesAllTheSame) {
	class Fleeing : public Component {
	public:
		Ref<GameObject> refuge;
		// Changes the tree while the engine is taking it down, so the child is no longer below its
		// parent when that one goes.
		void OnDestroy() override { Object().SetParent(refuge); }
	};
	auto& refuge = GameObject::Create("refuge");
	auto& parent = GameObject::Create("parent");
	const Ref child(GameObject::Create("child", parent));
	child->Add<Fleeing>().refuge = refuge;
	Destroy(parent);
	Steps(1);
	EXPECT_FALSE(child);
	EXPECT_TRUE(refuge.Children().empty());
}

TEST_F(Objects, DeactivationEndsSequencesAndDisablingDoesNot) {
	auto& teller = GameObject::Create("a").Add<Teller>();
	teller.StartCoroutine(teller.Count());
	int calls = 0;
	teller.Every(0, 0, [&] { ++calls; });
	teller.SetEnabled(false);
	Told();
	Steps(2);
	EXPECT_EQ(Told(), "0 1 ");
	teller.Object().SetActive(false);
	Steps(1);
	teller.Object().SetActive(true);
	Steps(1);
	EXPECT_EQ(Told(), "");
	// Two calls while disabled, one while inactive, one after: repeated calls go on through all of
	// it. The counting sequence ended with the deactivation and doesn't come back.
	EXPECT_EQ(calls, 4);
}

TEST_F(Objects, ASequenceOutlivesItsObjectOnAnotherHost) {
	auto& host = GameObject::Create("host").Add<Teller>();
	auto& effect = GameObject::Create("effect").Add<Teller>();
	// A short text would lie inside the string object. A long one has memory of its own, which the
	// sequence reads after the effect has been destroyed.
	effect.name = "a name too long to be kept inside the object:";
	// The host runs a sequence whose code uses the effect, so the sequence has to keep the
	// effect's memory until it ends.
	host.StartCoroutine(effect.Count());
	Destroy(effect.Object());
	Steps(2);
	Told();
	Steps(1);
	// Looks for the words only, as the host tells its own update and late in the same text.
	EXPECT_NE(Told().find("inside the object:2 "), std::string::npos);
}

TEST_F(Objects, PlacesFollowParents) {
	auto& board = GameObject::Create("board");
	board.SetPosition({10, 0, 0});
	board.SetLocalScale(Vec3(2));
	board.SetAngles({0, 0, 90});
	auto& gem = GameObject::Create("gem", board);
	gem.SetLocalPosition({1, 0, 0});
	// Scaled by 2, (1, 0, 0) becomes (2, 0, 0), turned by 90 degrees (0, 2, 0), and moved with the
	// board (10, 2, 0).
	ExpectNear(gem.Position(), {10, 2, 0});

	gem.SetParent({}); // keeps its place in the world
	ExpectNear(gem.Position(), {10, 2, 0});
	ExpectNear(gem.LocalScale(), Vec3(2));
	ExpectNear(gem.Angles(), {0, 0, 90}, 0.01f);
	gem.SetParent(board);
	ExpectNear(gem.LocalPosition(), {1, 0, 0});
	ExpectNear(gem.LocalScale(), Vec3(1));
	// Unlike SetParent, Attach sets the local place and scale: (0, 1, 0) is doubled and turned to
	// (-2, 0, 0), which leads to (8, 0, 0).
	gem.Attach(board, {0, 1, 0}, Vec3(0.5f));
	ExpectNear(gem.Position(), {8, 0, 0});
	// The gem hangs below the board, so this would close a circle.
	EXPECT_THROW(board.SetParent(gem), std::logic_error);

	// Nothing is lost below a parent that is shrunk to nothing for a moment.
	board.SetLocalScale(Vec3(0));
	auto& late = GameObject::Create("late");
	late.SetParent(board);
	// Below a scale of 0 no local place can yield this point. The local place stays at zero
	// instead of becoming infinite, so the object is found at the board's own place later.
	late.SetPosition({1, 2, 3});
	board.SetLocalScale(Vec3(1));
	ExpectNear(late.Position(), {10, 0, 0});
	ExpectNear(late.LocalScale(), Vec3(1));

	// Moved and then stretched between two readings, turned and then moved.
	board.Move({0, 5, 0}, Space::World);
	board.SetLocalScale(Vec3(3));
	// The fourth number is 1, so the shift counts. The point is (0.5, 1, 0) for the board, (1.5,
	// 3, 0) stretched, (-3, 1.5, 0) turned, and (7, 6.5, 0) from the board's (10, 5, 0).
	ExpectNear(gem.ToWorld() * Colour(1, 0, 0, 1), {7, 6.5f, 0});
	board.SetAngles({});
	board.Move({1, 0, 0}, Space::World);
	// Without the turn it is (1.5, 3, 0) from (11, 5, 0).
	ExpectNear(gem.ToWorld() * Colour(1, 0, 0, 1), {12.5f, 8, 0});
}

TEST_F(Objects, AnglesReadBackAsWritten) {
	auto& wheel = GameObject::Create("wheel");
	for (int i = 0; i < 10; ++i) wheel.SetLocalAngles(wheel.LocalAngles() + Vec3(50, 0, -40));
	// Ten times 50 is 500, or 140 after a full turn; ten times -40 is -400, or 320. The x angle
	// passes 90 degrees on the way, where a rotation alone could be read as other angles.
	ExpectNear(wheel.LocalAngles(), {140, 0, 320});
	GameObject::Create("child", wheel).SetParent({});
	wheel.SetParent(GameObject::Create("rig"));
	ExpectNear(wheel.Angles(), {140, 0, 320});

	wheel.SetAngles({0, 0, 0});
	for (int i = 0; i < 1000; ++i) wheel.Turn({0, 0.01f, 0});
	ExpectNear(wheel.Angles(), {0, 10, 0}, 0.1f);
	wheel.SetPosition({0, 0, 0});
	wheel.LookAt({5, 0, 0});
	ExpectNear(wheel.Angles(), {0, 90, 0}, 0.01f);
	// It faces +x now and moves along its own forward, to (2, 0, 0). A quarter turn about y then
	// takes that to (0, 0, -2).
	wheel.Move({0, 0, 2});
	wheel.TurnAround({0, 0, 0}, {0, 1, 0}, 90);
	ExpectNear(wheel.Position(), {0, 0, -2});
}

TEST_F(Objects, LayersComeFromTheParentUntilTheyAreSet) {
	auto& board = GameObject::Create("board");
	auto& gem = GameObject::Create("gem", board);
	auto& mark = GameObject::Create("mark", gem);
	board.SetLayer(Layer::Board);
	EXPECT_EQ(mark.GetLayer(), Layer::Board);
	gem.SetLayer(Layer::BoardTouch);
	mark.SetParent({});
	// Without a parent and without a layer of its own, it falls back to View.
	EXPECT_EQ(mark.GetLayer(), Layer::View);
	mark.SetParent(gem);
	// The nearest ancestor with a layer of its own decides, so the gem hides the board's.
	EXPECT_EQ(mark.GetLayer(), Layer::BoardTouch);
}

TEST_F(Objects, ScenesEndWithTheirRoots) {
	class Farewell : public Component {
	public:
		Ref<GameObject>* smoke = nullptr;
		// Makes an object while the scene is being taken down. It has to go with that scene and
		// not slip into the next.
		void OnDestroy() override { *smoke = GameObject::Create("smoke"); }
	};
	Ref<GameObject> bootRoot, battleRoot, smoke;
	Scene::Register("boot", [&] { bootRoot = GameObject::Create("singletons"); });
	Scene::Register("battle", [&] { battleRoot = GameObject::Create("board"); });
	const Ref before(GameObject::Create("before"));
	Steps(1);
	engine.LoadScene("boot");
	Steps(1);
	// The load happens inside the step, so no time has passed since.
	EXPECT_EQ(engine.SinceSceneLoad(), 0);
	EXPECT_FALSE(before);
	EXPECT_TRUE(bootRoot);

	bool loaded = false;
	// Called after the scene's builder, as it already sees the root that the builder made.
	engine.AddScene("battle", [&] { loaded = bool(battleRoot); });
	Steps(1);
	EXPECT_TRUE(loaded);
	// Made while the added scene is there, so it ends with that one and not with the first.
	const Ref leftover(GameObject::Create("effect"));
	engine.RemoveScene("battle");
	Steps(1);
	EXPECT_FALSE(battleRoot);
	EXPECT_FALSE(leftover);
	EXPECT_TRUE(bootRoot);

	// Loading the scene again overwrites bootRoot, so the old root needs a reference of its own.
	const Ref old = bootRoot;
	old->Add<Farewell>().smoke = &smoke;
	engine.LoadScene("boot");
	// LoadScene only asks for the change; the old root lives until the next step.
	EXPECT_TRUE(old);
	Steps(1);
	EXPECT_FALSE(old);
	EXPECT_TRUE(bootRoot);
	EXPECT_FALSE(smoke);
}

TEST_F(Objects, MessagesArriveInALaterFrame) {
	std::string got;
	const auto downloaded =
		engine.OnMessage("[Patcher]", "Downloaded", [&](std::string text) { got += text; });
	// The message comes from another thread. The join makes sure that it has been posted, so an
	// empty text below means it is waiting and not merely late.
	std::thread([&] { engine.PostMessage("[Patcher]", "Downloaded", "monsters"); }).join();
	engine.PostMessage("[Patcher]", "Failed", "nobody hears it");
	EXPECT_EQ(got, "");
	Steps(1);
	EXPECT_EQ(got, "monsters");
}

TEST_F(Objects, MemoryStaysLevelWhileEffectsComeAndGo) {
	class Effect : public Component {
		void Start() override {
			// Own ties the connection to the component. Without that, the signal would go on
			// calling a handler whose this is gone.
			Own(Engine::Get().frame.Connect([this] { Object().Turn({0, 0, 1}); }));
			StartCoroutine(Pop());
			// Still pending when the effect ends, as is the five-second wait below, so both must
			// be released by the destruction.
			After(1, [] {});
		}
		Coroutine Pop() {
			// Ends the object after 0.05 seconds. The callback holds a Keep on the very component
			// that owns the tween, a circle that the end has to break.
			Tween(this).Scale(2, 0.05f).Then([self = Keep(this)] { Destroy(self->Object()); });
			co_await Seconds(5);
		}
	};
	auto& board = GameObject::Create("board");
	const auto play = [&](int frames) {
		for (; frames > 0; --frames) {
			// Odd rounds hang the effect below the board, even ones at the root, so both ways of
			// leaving the tree are covered.
			auto& effect = GameObject::Create("effect", frames % 2 ? Ref(board) : Ref<GameObject>());
			effect.Add<Particles>();
			effect.Add<Effect>();
			const Ref single(board.Add<Effect>());
			Destroy(single);
			Steps(1);
		}
		// The bytes of the heap in use, as the C library counts them.
		return long(mallinfo2().uordblks);
	};
	// The first thousand rounds let containers and pools grow to their lasting size. Ten thousand
	// more may then add fewer than 20,000 bytes, under two a round, so even one small block left
	// behind each time would show.
	const long before = play(1000);
	EXPECT_LT(play(10'000) - before, 20'000);
	EXPECT_LT(engine.world.particles.size(), 5u);
}

TEST_F(Objects, ALateLoopMakesUpAFewStepsAndForgetsTheRest) {
	Pace pace{10};
	EXPECT_EQ(pace.StepsDue(10), 1);
	EXPECT_EQ(pace.StepsDue(10 + 0.5 * frameLength), 0);
	EXPECT_EQ(pace.StepsDue(10 + 2.5 * frameLength), 2);
	// Sixty seconds late, but four steps are the most it makes up. Half a frame later just one is
	// due, so the rest is no longer owed.
	EXPECT_EQ(pace.StepsDue(70), 4);
	EXPECT_EQ(pace.StepsDue(70 + 0.5 * frameLength), 1);
	EXPECT_EQ(pace.StepsDue(70 + 0.9 * frameLength), 0);

	// Minimised, it rests, but what the platform has to tell still arrives. It ends from anywhere.
	platform.lifecycle.Start();
	int frames = 0, turns = 0;
	// Each turn moves the clock by a second and posts itself again; the third quits. The clock has
	// gone on by three seconds then, and still no second frame has run.
	const std::function<void()> turn = [&] {
		platform.clock.steady += 1;
		++turns < 3 ? platform.loop.Post(turn) : platform.lifecycle.Quit();
	};
	const auto frame = engine.frame.Connect([&] {
		++frames;
		platform.lifecycle.Minimise();
		platform.loop.Post(turn);
	});
	// Returns only because the third turn quits from inside the loop.
	EXPECT_EQ(engine.Run(), 0);
	EXPECT_EQ(frames, 1);
}
