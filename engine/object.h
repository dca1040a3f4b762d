#pragma once

#include "engine/maths.h"
#include "engine/scheduler.h"

#include <concepts>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <typeinfo>
#include <vector>

class Animation;
class BoxCollider;
class Camera;
class ClipArea;
class Component;
class GameObject;
class Particles;
class Renderer;

// Outlives the thing it tells about.
struct Life {
	bool gone = false;
};
// Not read as a member: a game's class may have one of that name.
const std::shared_ptr<Life>& LifeOf(const Component&);
const std::shared_ptr<Life>& LifeOf(const GameObject&);

[[noreturn]] void ThrowGone(const std::type_info& wanted);

// Points at a component or game object that may be destroyed meanwhile: false from the sweep on, not yet at
// Destroy. Using an empty or dead one throws.
template <class T> class Ref {
public:
	Ref() = default;
	Ref(std::nullptr_t) {}
	Ref(T* target) : target(target) {
		if (target) life = LifeOf(*target);
	}
	Ref(T& target) : Ref(&target) {}
	template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
	Ref(const Ref<U>& other) : target(other.target), life(other.life) {}

	explicit operator bool() const { return life && !life->gone; }
	T* operator->() const { return &**this; }
	T& operator*() const {
		if (!*this) ThrowGone(typeid(T));
		return *target;
	}
	// Null once the target is gone.
	T* Get() const { return *this ? target : nullptr; }
	// Null for an empty one only; a dead one throws.
	T* OrNone() const { return target ? &**this : nullptr; }
	// Empty and dead ones are equal.
	bool operator==(const Ref& other) const { return Get() == other.Get(); }

protected:
	template <class U> friend class Ref;

	T* target = nullptr;
	std::shared_ptr<const Life> life;
};

// A Ref that leaves its target readable after destruction, for callbacks that still need its members; a
// component's game object and the other components on it, too. It lives and dies on the main thread.
template <class T> class Keep : public Ref<T> {
public:
	Keep(T* target) : Ref<T>(target) {
		if (target) memory = Held(*target);
	}
	Keep(T& target) : Keep(&target) {}

	T* operator->() const { return &**this; }
	T& operator*() const {
		if (!this->target) ThrowGone(typeid(T));
		return *this->target;
	}

private:
	Held memory;
};

enum class Space { Own, World };
enum class Layer { View = 0, Interface = 5, Border = 6, Board = 8, BoardTouch = 9 };

// Which hooks a component's class overrides: only those cost anything.
struct Hooks {
	bool start = false, update = false, lateUpdate = false;
};

// Holds the memory of the destroyed until nothing lists them any more.
struct Graves;

// A part of a game object, made by GameObject::Add.
class Component : public CoroutineHost, public std::enable_shared_from_this<Component> {
public:
	Component();
	~Component() override;

	GameObject& Object() const { return *object; }
	bool IsEnabled() const { return enabled; }
	void SetEnabled(bool);

	// Inside Add; for a prefab, once its builder has returned.
	virtual void Awake() {}
	// Before the first Update, once enabled on an active object.
	virtual void Start() {}
	virtual void Update() {}
	virtual void LateUpdate() {}
	virtual void OnEnable() {}
	virtual void OnDisable() {}
	virtual void OnDestroy() {}

protected:
	bool Accepts() const override;

private:
	friend class GameObject;
	friend struct World;
	friend const std::shared_ptr<Life>& LifeOf(const Component& component) { return component.life; }

	void Wake();
	void Refresh();
	void Leave();
	void End();
	void Call(void (Component::*hook)(), const char* name);

	static GameObject* owner; // of the component that is being made
	GameObject* object = std::exchange(owner, nullptr);
	std::shared_ptr<Life> life = std::make_shared<Life>();
	Hooks hooks;
	bool enabled = true, awake = false, running = false, started = false;
};

// A place in the scene with its components and children. A scene owns its root objects, an object its
// children. Angles are in degrees, applied about z, then x, then y.
class GameObject : public std::enable_shared_from_this<GameObject> {
public:
	static GameObject& Create(std::string name, Ref<GameObject> parent = {});
	GameObject(const GameObject&) = delete;
	GameObject& operator=(const GameObject&) = delete;

	const std::string& Name() const { return name; }

	Vec3 Position() const;
	Vec3 LocalPosition() const { return position; }
	// Each from 0 to 360; as last written until the rotation is changed another way.
	Vec3 Angles() const;
	Vec3 LocalAngles() const;
	Vec3 LocalScale() const { return scale; }
	Quat Rotation() const;
	// From the object's units to those of the world.
	const Mat4& ToWorld() const;

	void SetPosition(Vec3);
	void SetLocalPosition(Vec3);
	void SetAngles(Vec3);
	void SetLocalAngles(Vec3);
	void SetLocalScale(Vec3);
	void SetRotation(Quat);
	void Move(Vec3 step, Space = Space::Own);
	void Turn(Vec3 degrees, Space = Space::Own);
	void TurnAround(Vec3 point, Vec3 axis, float degrees);
	// Turns z towards the point, with the world's up as up.
	void LookAt(Vec3 point);

	GameObject* Parent() const { return parent; }
	std::span<GameObject* const> Children() const { return children; }
	// Keeps the place in the world.
	void SetParent(Ref<GameObject>);
	// Sets the place below the parent.
	void Attach(Ref<GameObject> parent, Vec3 localPosition = {}, Vec3 localScale = Vec3(1));

	bool IsActive() const { return active; }
	bool IsActiveInTree() const { return activeInTree; }
	void SetActive(bool);
	// Unset, it is the parent's.
	Layer GetLayer() const { return layer; }
	void SetLayer(Layer);

	// The clock by which whatever is made on it and below it lives.
	Scheduler& Time() const { return *clock; }
	// From now on that is one of its own.
	Scheduler& OwnTime();

	template <class T> T& Add();
	// The first that is a T or derives from it.
	template <class T> T* Get() const;
	// The object's own first, then its children's, depth first; hidden ones too. T may be GameObject.
	template <class T> std::vector<T*> GetInTree() const;

private:
	friend class Component;
	friend struct World;
	friend const std::shared_ptr<Life>& LifeOf(const GameObject& object) { return object.life; }

	explicit GameObject(std::string name) : name(std::move(name)) {}
	void Adopt(std::shared_ptr<Component>, Hooks);
	void Hang(GameObject* above);
	void Refresh();
	void ListChildrenFirst(std::vector<GameObject*>& all);
	void End(Graves&);
	void RefreshLayer();
	// How much of toWorld holds; of all parents' at least as much does.
	enum class Placed : std::uint8_t { No, ButForPosition, Wholly };
	void Unplace(Placed left = Placed::No);
	Vec3 ToOwn(Vec3 world) const;
	template <class T> void Collect(std::vector<T*>&) const;

	// What every frame reads comes first and lies together: fetching it costs more than working with it.
	GameObject* parent = nullptr;
	std::vector<GameObject*> children;
	Vec3 position{0};
	mutable Placed placed = Placed::No;
	bool active = true, activeInTree = true;
	Layer layer = Layer::View;
	mutable Mat4 toWorld{1};
	Vec3 scale{1};
	Quat rotation{1, 0, 0, 0};
	std::optional<Vec3> angles = Vec3(0); // while the rotation is what these say

	std::string name;
	std::shared_ptr<GameObject> self; // until the sweep
	std::shared_ptr<Life> life = std::make_shared<Life>();
	std::vector<std::shared_ptr<Component>> components;
	std::shared_ptr<GameObject> above; // the parent's memory, once this is destroyed: places stay readable
	std::optional<Layer> ownLayer;
	int scene = 0; // of a root object
	std::shared_ptr<Scheduler> clock;
};

// Game seconds from now. Until the sweep late in the frame, all of it still runs; twice is harmless.
void Destroy(Ref<GameObject>, float after = 0);
void Destroy(Ref<Component>, float after = 0);

// Overloaded and private hooks are overridden ones, too.
template <class T>
concept KeepsStart = std::same_as<decltype(&T::Start), decltype(&Component::Start)>;
template <class T>
concept KeepsUpdate = std::same_as<decltype(&T::Update), decltype(&Component::Update)>;
template <class T>
concept KeepsLateUpdate = std::same_as<decltype(&T::LateUpdate), decltype(&Component::LateUpdate)>;

// What lives, by what a frame does with it; oldest first.
struct World {
	std::vector<Renderer*> renderers;
	std::vector<Camera*> cameras;
	std::vector<ClipArea*> clipAreas;
	std::vector<BoxCollider*> colliders;
	std::vector<Particles*> particles;
	std::vector<Animation*> animations;

	static World& Get();

	// Lists a new component under what it is.
	template <class T> void Enlist(T& component) {
		const auto list = [&]<class Kind>(std::vector<Kind*>& all) {
			if constexpr (std::is_base_of_v<Kind, T>) all.push_back(&component);
		};
		list(renderers);
		list(cameras);
		list(clipAreas);
		list(colliders);
		list(particles);
		list(animations);
	}

	// Runs a builder. The Awake hooks of all that the outermost one makes wait for its end.
	void Build(const std::string& name, const Fn& builder);

	// Each for all that lives by the clock or by one within it.
	void Start();
	void Update(const Scheduler&);
	void LateUpdate(const Scheduler&);
	void Destroy(Ref<GameObject>, Ref<Component>, double due);
	// Ends what is due, or all that waits for its end. What that destroys in turn goes too.
	void Sweep(bool all = false);

	// Root objects belong to the newest scene.
	void OpenScene(std::string name);
	void CloseScene(std::string_view name);
	// Ends everything at once.
	void Clear();

private:
	friend class Component;
	friend class GameObject;
	struct Doomed {
		Ref<GameObject> object;
		Ref<Component> component;
		double due; // by its own clock
	};

	static void Call(std::vector<Component*>&, const Scheduler&, void (Component::*hook)(), const char* name);

	std::vector<GameObject*> roots;
	std::vector<std::pair<std::string, int>> scenes{{"", 0}};
	int lastScene = 0;
	std::vector<Component*> starting, updating, lateUpdating;
	std::vector<Component*>* waking = nullptr; // while a builder runs
	std::vector<Doomed> doomed;
};

template <class T> T& GameObject::Add() {
	Component::owner = this;
	auto component = std::make_shared<T>();
	T& added = *component;
	World::Get().Enlist(added);
	Adopt(std::move(component), {!KeepsStart<T>, !KeepsUpdate<T>, !KeepsLateUpdate<T>});
	return added;
}

template <class T> T* GameObject::Get() const {
	for (const auto& component : components) {
		if (const auto found = dynamic_cast<T*>(component.get())) return found;
	}
	return nullptr;
}

template <class T> void GameObject::Collect(std::vector<T*>& found) const {
	if constexpr (std::is_same_v<T, GameObject>) {
		found.push_back(const_cast<GameObject*>(this));
	} else {
		for (const auto& component : components) {
			if (const auto fitting = dynamic_cast<T*>(component.get())) found.push_back(fitting);
		}
	}
	for (const GameObject* child : children) child->Collect(found);
}

template <class T> std::vector<T*> GameObject::GetInTree() const {
	std::vector<T*> found;
	Collect(found);
	return found;
}
