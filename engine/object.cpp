#include "engine/object.h"

#include "engine/engine.h"

std::shared_ptr<GameObject> Component::owner;

void ThrowGone(const std::type_info& wanted) {
	throw std::runtime_error("a " + TypeName(wanted) + " that is gone was used");
}

Component::Component() : CoroutineHost(Engine::Get().time), object(std::move(owner)) {}
Component::~Component() = default;
void Component::SetEnabled(bool value) { enabled = value; }
bool Component::Accepts() const { return !life->gone; }

GameObject::GameObject(std::string name) : name(std::move(name)) {}
GameObject& GameObject::Create(std::string name, Ref<GameObject> parent) {
	const std::shared_ptr<GameObject> made(new GameObject(std::move(name)));
	static std::vector<std::shared_ptr<GameObject>> all;
	all.push_back(made);
	if (parent) made->SetParent(parent);
	return *made;
}
void GameObject::Adopt(std::shared_ptr<Component> component, Hooks hooks) {
	component->hooks = hooks;
	components.push_back(component);
	component->Awake();
}
Vec3 GameObject::Position() const { return position; }
Vec3 GameObject::Angles() const { return *angles; }
Vec3 GameObject::LocalAngles() const { return *angles; }
Quat GameObject::Rotation() const { return rotation; }
const Mat4& GameObject::ToWorld() const { return toWorld; }
void GameObject::SetPosition(Vec3 value) { position = value; }
void GameObject::SetLocalPosition(Vec3 value) { position = value; }
void GameObject::SetAngles(Vec3 value) { angles = value; }
void GameObject::SetLocalAngles(Vec3 value) { angles = value; }
void GameObject::SetLocalScale(Vec3 value) { scale = value; }
void GameObject::SetRotation(Quat value) { rotation = value; }
void GameObject::Move(Vec3 step, Space) { position += step; }
void GameObject::Turn(Vec3 degrees, Space) { *angles += degrees; }
void GameObject::TurnAround(Vec3, Vec3, float) {}
void GameObject::LookAt(Vec3) {}
void GameObject::SetParent(Ref<GameObject> value) {
	parent = value.Get();
	if (parent) parent->children.push_back(this);
}
void GameObject::Attach(Ref<GameObject> above, Vec3 localPosition, Vec3 localScale) {
	SetParent(above);
	position = localPosition;
	scale = localScale;
}
void GameObject::SetActive(bool value) { active = activeInTree = value; }
void GameObject::SetLayer(Layer value) { layer = value; }

void Destroy(Ref<GameObject>, float) {}
void Destroy(Ref<Component>, float) {}

World& World::Get() { return Engine::Get().world; }
