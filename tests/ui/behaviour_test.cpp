/*
 * Tries the base class of behaviours, the dispatcher that calls handlers once a frame, and the
 * pool that lends objects out again. Steps moves the engine on by frames; destroyed objects are
 * looked for only after such a step.
 */
#include "game/core/behaviour.h"
#include "game/core/frame_dispatcher.h"
#include "game/core/object_pool.h"
#include "tests/engine/engine_test.h"

using Behaviours = EngineTest;

TEST_F(Behaviours, KnowTheirRendererAndDistances) {
	auto& object = GameObject::Create("card");
	object.SetPosition({3, 4, 5});
	auto& behaviour = object.Add<BehaviourBase>();
	EXPECT_EQ(behaviour.CachedRenderer(), nullptr);
	const Ref renderer(object.Add<Sprite>());
	EXPECT_EQ(behaviour.CachedRenderer(), renderer.Get());

	EXPECT_EQ(behaviour.GetPositionFrom({}), Vec3(3, 4, 5));
	EXPECT_EQ(behaviour.GetPositionFrom(object), Vec3(0));
	auto& other = GameObject::Create("other");
	other.SetPosition({1, 1, 1});
	// Its own position less the other's: (3, 4, 5) - (1, 1, 1).
	EXPECT_EQ(behaviour.GetPositionFrom(other), Vec3(2, 3, 4));

	Destroy(renderer);
	Steps(1);
	EXPECT_EQ(behaviour.CachedRenderer(), nullptr);
	behaviour.SetActive(false);
	EXPECT_FALSE(object.IsActive());
}

TEST_F(Behaviours, TheFrameDispatcherCallsEachSubscriptionOnceAFrame) {
	FrameDispatcher dispatcher(engine);
	int calls = 0;
	const auto count = [&] { ++calls; };
	const auto first = FrameDispatcher::Instance().AddHandler(count);
	auto second = dispatcher.AddHandler(count);
	Steps(1);
	EXPECT_EQ(calls, 2);
	// Assigning an empty subscription ends the old one, so the next frame adds 1 to the 2 calls,
	// not 2.
	second = {};
	Steps(1);
	EXPECT_EQ(calls, 3);
	// Clear ends the first one too, although its subscription is still held.
	dispatcher.Clear();
	Steps(1);
	EXPECT_EQ(calls, 3);
}

TEST_F(Behaviours, AreUsedAgainFromAPool) {
	Prefab::Register("pooled", [](GameObject& root) { root.Add<BehaviourBase>(); });
	auto& parent = GameObject::Create("parent");
	ObjectPool pool(Prefab("pooled"), parent);
	GameObject &first = pool.Take(), &second = pool.Take();
	EXPECT_NE(&first, &second);
	pool.Give(first);
	// Given back twice, it must still be lent only once: the next Take returns it, the one after
	// that another object.
	pool.Give(first);
	EXPECT_FALSE(first.IsActive());
	EXPECT_EQ(&pool.Take(), &first);
	EXPECT_TRUE(first.IsActive());
	EXPECT_NE(&pool.Take(), &first);
	// All three objects are still lent out here, and Clear removes them nevertheless.
	pool.Clear();
	Steps(1);
	EXPECT_TRUE(parent.Children().empty());
}
