/*
 * Runs the lives of game objects and components and keeps their places in the world. A new
 * component wakes at once or at the end of the outermost Build; Refresh then decides whether it
 * runs and queues its Start, which must come before its first Update. Destroy only notes a target:
 * Sweep calls the last hooks, marks it as gone and clears it from the lists, which hold plain
 * pointers. Places are worked out late: setters mark matrices as stale down the tree, and ToWorld
 * rebuilds them when asked.
 */
#include "engine/object.h"

#include "engine/animation.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/particles.h"

#include <algorithm>
#include <set>
#include <stdexcept>

// As for waits: a destruction after a second comes with what happens after a second.
constexpr double tolerance = 1e-6;

// `parents` are the objects whose lists of children still name dead ones. They may be dead
// themselves, but then `objects` holds their memory.
struct Graves {
	std::vector<std::shared_ptr<GameObject>> objects;
	std::vector<std::shared_ptr<Component>> components;
	std::set<GameObject*> parents;
};

void ThrowGone(const std::type_info& wanted) {
	throw std::runtime_error(TypeName(wanted) + " is gone or was never set");
}

GameObject* Component::owner = nullptr;

// A base is built before the members, so `owner` is still set here; the initializer of `object`
// then takes it and leaves null.
Component::Component() : CoroutineHost(owner ? owner->Time() : Engine::Get().time) {}

Component::~Component() = default;

// Being disabled doesn't matter here, only being gone or on an inactive object.
bool Component::Accepts() const { return !life->gone && object->activeInTree; }

void Component::SetEnabled(bool value) {
	enabled = value;
	Refresh();
}

// An exception ends here in the log, so the loops that call hooks go on with the next component.
void Component::Call(void (Component::*hook)(), const char* name) {
	try {
		(this->*hook)();
	} catch (...) {
		LogException(TypeName(typeid(*this)) + "::" + name + " on " + object->name + " failed");
	}
}

void Component::Wake() {
	awake = true;
	Call(&Component::Awake, "Awake");
	Refresh();
}

// Lets the component run or rest, as its switches say.
void Component::Refresh() {
	const bool runs = awake && enabled && object->activeInTree;
	if (runs == running) return;
	// Set before the hooks run, since a hook may call SetEnabled and come back here; the inner
	// call must see the new state.
	running = runs;
	if (!runs) {
		Call(&Component::OnDisable, "OnDisable");
		return;
	}
	if (!started) {
		// One that is switched off and on before its Start is listed twice; World::Start skips it
		// the second time. Without a Start hook there is nothing to wait for.
		if (hooks.start)
			World::Get().starting.push_back(this);
		else
			started = true;
	}
	Call(&Component::OnEnable, "OnEnable");
}

void Component::End() {
	Leave(); // if it came late
	EndAll();
	// Comes after OnDestroy, so that references to the component still work inside that hook.
	life->gone = true;
}

void Component::Leave() {
	if (!awake) return;
	// With `awake` off, Refresh can only stop the component, so OnDisable comes before OnDestroy
	// and neither hook can switch it on again. It also makes a second call do nothing; one that
	// never woke gets neither hook.
	awake = false;
	Refresh();
	Call(&Component::OnDestroy, "OnDestroy");
}

GameObject& GameObject::Create(std::string name, Ref<GameObject> parent) {
	GameObject* const above = parent.OrNone();
	const std::shared_ptr<GameObject> made(new GameObject(std::move(name)));
	// The object owns itself until End moves `self` to the graves; parents and roots only list
	// plain pointers.
	made->self = made;
	// A child shares its parent's clock. For a root, the pointer is built on an empty one, so it
	// points at the engine's clock without owning it.
	made->clock =
		above ? above->clock : std::shared_ptr<Scheduler>(std::shared_ptr<void>(), &Engine::Get().time);
	made->Hang(above);
	made->Refresh();
	return *made;
}

Scheduler& GameObject::OwnTime() {
	// Children made earlier keep the clock they took over in Create.
	clock = clock->MakeInner();
	return *clock;
}

void GameObject::Adopt(std::shared_ptr<Component> component, Hooks hooks) {
	auto& world = World::Get();
	component->hooks = hooks;
	if (hooks.update) world.updating.push_back(component.get());
	if (hooks.lateUpdate) world.lateUpdating.push_back(component.get());
	components.push_back(component);
	// While a builder runs, the component is listed but not awake, so no update reaches it until
	// Build wakes it.
	if (world.waking)
		world.waking->push_back(component.get());
	else
		component->Wake();
}

// Hangs the object below another, or makes it a root, with its local place as it is.
void GameObject::Hang(GameObject* above) {
	// Only adds to the new list; SetParent takes the object off the old one first.
	auto& world = World::Get();
	parent = above;
	(parent ? parent->children : world.roots).push_back(this);
	// There is always a last scene, since CloseScene and Clear keep the first. Children get a
	// number too, but only that of roots is read.
	scene = world.scenes.back().second;
	Unplace();
	RefreshLayer();
}

void GameObject::SetParent(Ref<GameObject> next) {
	GameObject* const above = next.OrNone();
	// A ring of parents would make every walk up or down the tree endless.
	for (auto object = above; object; object = object->parent) {
		if (object == this) throw std::logic_error(name + " can't hang below itself");
	}
	if (above == parent) return;

	// Read before Hang, which changes the parent and with it what these return.
	const Mat4 world = ToWorld();
	const Quat turned = Rotation();
	std::erase(parent ? parent->children : World::Get().roots, this);
	Hang(above);

	position = parent ? parent->ToOwn(world[3]) : Vec3(world[3]);
	const Quat local = parent ? glm::inverse(parent->Rotation()) * turned : turned;
	// The same rotation keeps the angles in which it was written.
	if (glm::length(local - rotation) > 1e-6f) SetRotation(turned);
	// A parent flattened along an axis has no inverse, so the local scale stays as it was.
	if (!parent || glm::determinant(parent->ToWorld()) != 0) {
		const glm::mat3 own =
			parent ? glm::inverse(glm::mat3(parent->ToWorld())) * glm::mat3(world) : glm::mat3(world);
		// Taking the rotation out leaves the stretch, whose diagonal is the scale: a world scale
		// of 3 below a parent scaled by 2 gives 1.5. Any slant off the diagonal is dropped.
		const glm::mat3 stretch = glm::mat3_cast(glm::inverse(rotation)) * own;
		scale = {stretch[0][0], stretch[1][1], stretch[2][2]};
	}
	Unplace();
	// The new parent may be active where the old one wasn't, or the other way round.
	Refresh();
}

void GameObject::Attach(Ref<GameObject> above, Vec3 localPosition, Vec3 localScale) {
	SetParent(above);
	SetLocalPosition(localPosition);
	SetLocalScale(localScale);
}

void GameObject::SetActive(bool value) {
	active = value;
	Refresh();
}

// Hooks may change everything but what is alive.
void GameObject::Refresh() {
	const bool now = active && (!parent || parent->activeInTree);
	// Children depend on this value alone, so if it stays, nothing below changes either.
	if (now == activeInTree) return;
	activeInTree = now;
	// By index, since a hook may add components and move the list.
	for (std::size_t i = 0; i < components.size(); ++i) {
		components[i]->Refresh();
		// Coroutines stop with the object; disabling just the component leaves them running.
		if (!activeInTree) components[i]->StopCoroutines();
	}
	// A copy, since hooks may hang children elsewhere during the loop.
	for (GameObject* child : std::vector(children)) child->Refresh();
}

void GameObject::ListChildrenFirst(std::vector<GameObject*>& all) {
	for (GameObject* child : children) child->ListChildrenFirst(all);
	all.push_back(this);
}

void GameObject::End(Graves& graves) {
	// Sweep's list and the loop over children below both reach the same objects, so a second call
	// must do nothing.
	if (life->gone) return;
	for (std::size_t i = 0; i < components.size(); ++i) components[i]->End();
	for (std::size_t i = 0; i < children.size(); ++i) children[i]->End(graves); // that came late
	children.clear();
	if (parent) {
		// `parent` stays set after the end, so its memory must last as long as this object's for
		// ToWorld to work.
		above = parent->shared_from_this();
		graves.parents.insert(parent);
	}
	life->gone = true;
	// Moved rather than dropped: Sweep still reads `life` through the plain pointers in its lists.
	graves.objects.push_back(std::move(self));
}

void GameObject::SetLayer(Layer value) {
	ownLayer = value;
	RefreshLayer();
}

void GameObject::RefreshLayer() {
	// The object's own layer wins, then the parent's, then View.
	layer = ownLayer ? *ownLayer : parent ? parent->layer : Layer::View;
	for (GameObject* child : children) child->RefreshLayer();
}

void GameObject::Unplace(Placed left) {
	// A child's matrix never holds more than its parent's, so where this one is already as stale,
	// all below are too and the walk can stop.
	if (placed <= left) return;
	placed = left;
	for (GameObject* child : children) child->Unplace(left);
}

const Mat4& GameObject::ToWorld() const {
	if (placed == Placed::Wholly) return toWorld;
	static constexpr Mat4 world(1);
	// Asking the parent first brings all matrices above up to date, which keeps the rule that
	// Unplace relies on.
	const Mat4& outer = parent ? parent->ToWorld() : world;
	// After a mere move, here or above, the three axes still hold and only the last column is
	// worked out again.
	if (placed == Placed::No) {
		const glm::mat3 turned = glm::mat3_cast(rotation);
		for (int axis = 0; axis < 3; ++axis) {
			const Vec3 unit = turned[axis] * scale[axis];
			toWorld[axis] = outer[0] * unit.x + outer[1] * unit.y + outer[2] * unit.z;
		}
	}
	toWorld[3] = outer[0] * position.x + outer[1] * position.y + outer[2] * position.z + outer[3];
	placed = Placed::Wholly;
	return toWorld;
}

Vec3 GameObject::ToOwn(Vec3 world) const {
	const Mat4& matrix = ToWorld();
	if (glm::determinant(matrix) != 0) return glm::inverse(matrix) * Colour(world, 1);
	// Along an axis without extent no place can be told.
	Vec3 own{0};
	for (int axis = 0; axis < 3; ++axis) {
		const Vec3 unit = matrix[axis];
		const float length = glm::dot(unit, unit);
		// `length` is squared, which turns the projection into the object's units: an axis of (2,
		// 0, 0) and a distance of (6, 0, 0) give 12 / 4 = 3.
		if (length > 0) own[axis] = glm::dot(world - Vec3(matrix[3]), unit) / length;
	}
	return own;
}

Vec3 GameObject::Position() const { return parent ? Vec3(ToWorld()[3]) : position; }

void GameObject::SetPosition(Vec3 value) { SetLocalPosition(parent ? parent->ToOwn(value) : value); }

void GameObject::SetLocalPosition(Vec3 value) {
	position = value;
	Unplace(Placed::ButForPosition);
}

void GameObject::SetLocalScale(Vec3 value) {
	scale = value;
	Unplace();
}

Quat GameObject::Rotation() const { return parent ? parent->Rotation() * rotation : rotation; }

void GameObject::SetRotation(Quat value) {
	// Normalized, so that rounding errors don't pile up over many turns.
	rotation = glm::normalize(parent ? glm::inverse(parent->Rotation()) * value : value);
	// The written angles no longer describe the rotation; LocalAngles works them out from now on.
	angles.reset();
	Unplace();
}

Vec3 GameObject::LocalAngles() const { return angles ? *angles : ToAngles(rotation); }

void GameObject::SetLocalAngles(Vec3 value) {
	// Wrapped but otherwise kept as written: 450 becomes 90 and -90 becomes 270.
	angles = value - 360.0f * glm::floor(value / 360.0f);
	rotation = FromAngles(value);
	Unplace();
}

// Below an unturned parent, world angles are the local ones and can be returned as written. By way
// of the rotation, (100, 0, 0) would come back as (80, 180, 180).
static bool IsTurned(const GameObject* parent) { return parent && parent->Rotation() != Quat(1, 0, 0, 0); }

Vec3 GameObject::Angles() const { return IsTurned(parent) ? ToAngles(Rotation()) : LocalAngles(); }

void GameObject::SetAngles(Vec3 value) {
	if (IsTurned(parent))
		SetRotation(FromAngles(value));
	else
		SetLocalAngles(value);
}

void GameObject::Move(Vec3 step, Space space) {
	// An own step follows the object's rotation but not its scale.
	SetPosition(Position() + (space == Space::Own ? Rotation() * step : step));
}

void GameObject::Turn(Vec3 degrees, Space space) {
	const Quat turn = FromAngles(degrees);
	// A turn on the right acts about the object's own axes, one on the left about the world's.
	SetRotation(space == Space::Own ? Rotation() * turn : turn * Rotation());
}

void GameObject::TurnAround(Vec3 point, Vec3 axis, float degrees) {
	const Quat turn = glm::angleAxis(glm::radians(degrees), glm::normalize(axis));
	SetPosition(point + turn * (Position() - point));
	SetRotation(turn * Rotation());
}

void GameObject::LookAt(Vec3 point) {
	const Vec3 ahead = point - Position();
	// At the point itself there is no direction, so the rotation stays.
	if (glm::length(ahead) == 0) return;
	const Vec3 forward = glm::normalize(ahead);
	Vec3 right = glm::cross(Vec3(0, 1, 0), forward);
	// Straight up or down, the cross product vanishes and can't be normalized, so the world's x
	// stands in.
	right = glm::length(right) < 1e-5f ? Vec3(1, 0, 0) : glm::normalize(right);
	SetRotation(glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward)));
}

void Destroy(Ref<GameObject> object, float after) {
	// Due by the target's own clock, so a slowed or halted one puts it off.
	if (object) World::Get().Destroy(object, {}, object->Time().Now() + after);
}

void Destroy(Ref<Component> component, float after) {
	if (component) World::Get().Destroy({}, component, component->Time().Now() + after);
}

World& World::Get() { return Engine::Get().world; }

void World::Build(const std::string& name, const Fn& builder) {
	std::vector<Component*> made;
	// Builders inside builders add to the outermost one's list, and only that one wakes it.
	const bool outermost = !waking;
	if (outermost) waking = &made;
	try {
		builder();
	} catch (...) {
		// What was built before the failure stays and is woken below.
		LogException("Building " + name + " failed");
	}
	if (!outermost) return;
	// Cleared first, so that components added by Awake hooks wake at once.
	waking = nullptr;

	const auto depth = [](const Component* component) {
		int depth = 0;
		for (auto object = component->object; object; object = object->parent) ++depth;
		return depth;
	};
	// Parents wake before their children; at the same depth the order of adding is kept.
	std::ranges::stable_sort(made, {}, depth);
	for (const auto component : made) component->Wake();
}

void World::Start() {
	// Some of them make more.
	for (std::size_t i = 0; i < starting.size(); ++i) {
		Component& component = *starting[i];
		// One that is switched off by now leaves the list unstarted; Refresh lists it again when
		// it runs.
		if (component.started || !component.running) continue;
		component.started = true;
		component.Call(&Component::Start, "Start");
	}
	starting.clear();
}

void World::Call(
	std::vector<Component*>& all, const Scheduler& clock, void (Component::*hook)(), const char* name) {
	// Components added by these hooks wait for the next pass.
	const auto count = all.size();
	for (std::size_t i = 0; i < count; ++i) {
		Component& component = *all[i];
		if (component.running && component.started && component.Time().IsWithin(clock))
			component.Call(hook, name);
	}
}

void World::Update(const Scheduler& clock) { Call(updating, clock, &Component::Update, "Update"); }

void World::LateUpdate(const Scheduler& clock) {
	Call(lateUpdating, clock, &Component::LateUpdate, "LateUpdate");
}

void World::Destroy(Ref<GameObject> object, Ref<Component> component, double due) {
	doomed.push_back({std::move(object), std::move(component), due});
}

void World::Sweep(bool all) {
	const auto isDue = [all](const Doomed& one) {
		const Scheduler* clock = one.object      ? &one.object->Time()
								 : one.component ? &one.component->Time()
												 : nullptr;
		// Without a clock the target is already gone, so its entry counts as due and gets dropped.
		return all || !clock || one.due <= clock->Now() + tolerance;
	};
	Graves graves;
	// The hooks may destroy more.
	for (std::size_t i = 0; i < doomed.size(); ++i) {
		if (!isDue(doomed[i])) continue;
		// Plain pointers, since a hook that destroys more may move the entries of `doomed`.
		GameObject* const object = doomed[i].object.Get();
		Component* const component = doomed[i].component.Get();
		if (object) {
			std::vector<GameObject*> all;
			object->ListChildrenFirst(all);
			for (const auto each : all) {
				// All hooks of the tree run, children first, before anything in it is marked as
				// gone, so OnDestroy can still use the rest of the tree.
				for (std::size_t k = 0; k < each->components.size(); ++k) each->components[k]->Leave();
			}
			for (const auto each : all) each->End(graves);
		} else if (component) {
			const auto collider = component->object->Get<BoxCollider>();
			// Only the object's first renderer matters, and the collider is called while that one
			// still lives.
			if (collider && component == component->object->Get<Renderer>()) collider->Remember();
			component->Leave();
			component->End();
			auto& others = component->object->components;
			const auto place = std::ranges::find(others, component, &std::shared_ptr<Component>::get);
			// Its memory must outlast the lists below, which read `life` through plain pointers.
			graves.components.push_back(std::move(*place));
			others.erase(place);
		}
	}
	std::erase_if(doomed, isDue);
	if (graves.objects.empty() && graves.components.empty()) return;

	const auto forget = [](auto&... lists) {
		(std::erase_if(lists, [](const auto* one) { return one->life->gone; }), ...);
	};
	// Must happen before `graves` goes out of scope and frees the objects.
	forget(roots, starting, updating, lateUpdating, renderers, cameras, clipAreas, colliders, particles,
		animations);
	for (const auto parent : graves.parents) forget(parent->children);
}

void World::OpenScene(std::string name) { scenes.emplace_back(std::move(name), ++lastScene); }

void World::CloseScene(std::string_view name) {
	const auto scene = std::ranges::find(scenes, name, &std::pair<std::string, int>::first);
	if (scene == scenes.end()) return;
	for (const auto object : roots) {
		// This only queues the object, so `roots` doesn't change under the loop; the next Sweep
		// ends it.
		if (object->scene == scene->second) ::Destroy(object);
	}
	if (scene != scenes.begin()) scenes.erase(scene);
}

void World::Clear() {
	// What says goodbye may call for others once more, but not for ever.
	for (int rounds = 10; rounds > 0 && !roots.empty(); --rounds) {
		for (const auto object : roots) ::Destroy(object);
		Sweep(true);
	}
	scenes.resize(1);
}
