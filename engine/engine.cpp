#include "engine/engine.h"

static Engine* running = nullptr;

struct Engine::Parts {
	Parts(Display kind, Platform& platform) : display(kind, platform) {}
	DisplayDriver display;
};

Engine::Engine(Platform& platform, Display display) : platform(platform), random(1) {
	running = this;
	parts = std::make_unique<Parts>(display, platform);
}
Engine::~Engine() { running = nullptr; }
Engine& Engine::Get() { return *running; }
double Engine::SinceSceneLoad() const { return time.Now(); }
void Engine::Step(float seconds) { time.Advance(seconds); }
int Engine::Run() { return 0; }
void Engine::LoadScene(std::string) {}
void Engine::AddScene(std::string, Fn) {}
void Engine::RemoveScene(std::string) {}
Connection Engine::OnMessage(std::string, std::string, std::function<void(std::string)>) { return {}; }
void Engine::PostMessage(std::string, std::string, std::string) {}
std::vector<std::byte> Engine::Screenshot() { return {}; }
void Scene::Register(std::string, std::function<void()>) {}
