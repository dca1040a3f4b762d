#include "engine/atlas.h"
#include "engine/display.h"
#include "engine/effect.h"
#include "engine/engine.h"
#include "platform/fake.h"

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>
#include <ctime>
#include <fmt/format.h>

static void AddCamera() {
	auto& camera = GameObject::Create("camera").Add<Camera>();
	camera.Object().SetPosition({0, 0, -100});
	camera.SetOrthographicFromCorner(screenSize);
}

static Sprite& AddSprite(const std::shared_ptr<Atlas>& atlas, const char* name, Vec3 place) {
	auto& sprite = GameObject::Create("sprite").Add<Sprite>();
	sprite.Show(atlas, name);
	sprite.scale = Vec2(0.1f);
	sprite.Object().SetPosition(place);
	return sprite;
}

// A busy screen: labels, and sprites of two atlases in turn, so that none is drawn together with the next.
static void FillScreen(int sprites, int labels) {
	AddCamera();
	auto& resources = Engine::Get().resources;
	const auto gems = resources.Load<Atlas>("battle/gems"), common = resources.Load<Atlas>("ui/common");
	for (int i = 0; i < sprites; ++i) {
		const Vec3 place{i * 37 % 640, -(i * 53 % 960), i / 100};
		if (i % 2)
			AddSprite(gems, "gem_1", place);
		else
			AddSprite(common, "star", place);
	}
	for (int i = 0; i < labels; ++i) {
		auto& label = GameObject::Create("label").Add<TextMesh>();
		label.text = fmt::format("Label number {}", i);
		label.fontSize = 20;
		label.Object().SetPosition({320, -i * 15, 0});
	}
}

namespace {

// To and fro by a pixel.
class Mover : public Component {
public:
	void Update() override {
		step = -step;
		Object().SetLocalPosition(Object().LocalPosition() + Vec3(step, 0, 0));
	}

private:
	float step = 1;
};

double Worked(clockid_t clock) {
	timespec time{};
	clock_gettime(clock, &time);
	return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

} // namespace

// A sprite's whole price: a component moves each of them, and the frame draws them all from one atlas.
// `a_sprite` is what one costs the main thread; `with_renderer` adds the threads that do a graphics card's
// work where there is none.
static void MovingSprites(benchmark::State& state) {
	FakePlatform platform;
	Engine engine(platform, Display::Offscreen);
	AddCamera();
	const auto gems = engine.resources.Load<Atlas>("battle/gems");
	for (int i = 0; i < state.range(0); ++i) {
		const Vec3 place{20 + i * 37 % 600, -20 - i * 53 % 920, 0};
		AddSprite(gems, "gem_1", place).Object().Add<Mover>();
	}
	engine.Screenshot(); // all pictures are there
	const double own = Worked(CLOCK_THREAD_CPUTIME_ID), all = Worked(CLOCK_PROCESS_CPUTIME_ID);
	for (auto _ : state) {
		engine.Step(frameLength);
		glFinish();
	}
	const auto perSprite = [&](double seconds) {
		return benchmark::Counter(seconds / double(state.range(0)), benchmark::Counter::kAvgIterations);
	};
	state.counters["a_sprite"] = perSprite(Worked(CLOCK_THREAD_CPUTIME_ID) - own);
	state.counters["with_renderer"] = perSprite(Worked(CLOCK_PROCESS_CPUTIME_ID) - all);
}
BENCHMARK(MovingSprites)->Arg(1000)->Arg(5000)->Unit(benchmark::kMicrosecond);

// The main thread's part and the software renderer's together. Something moves, or nothing would be drawn.
static void DrawFrame(benchmark::State& state) {
	FakePlatform platform;
	Engine engine(platform, Display::Offscreen);
	FillScreen(int(state.range(0)), int(state.range(1)));
	engine.Screenshot(); // all pictures are there
	float shift = 0;
	for (auto _ : state) {
		shift = 1 - shift;
		for (const Renderer* renderer : engine.world.renderers) {
			GameObject& object = renderer->Object();
			object.SetPosition(object.Position() + Vec3(2 * shift - 1, 0, 0));
		}
		engine.Step(frameLength);
		glFinish();
	}
}
BENCHMARK(DrawFrame)
	->Args({0, 0})
	->Args({500, 0})
	->Args({0, 60})
	->Unit(benchmark::kMicrosecond)
	->MeasureProcessCPUTime();

static void MeasureTexts(benchmark::State& state) {
	FakePlatform platform;
	Engine engine(platform, Display::None);
	FillScreen(0, 100);
	for (auto _ : state) {
		for (const Renderer* label : engine.world.renderers) benchmark::DoNotOptimize(label->WorldBounds());
	}
}
BENCHMARK(MeasureTexts)->Unit(benchmark::kMicrosecond);

// Until the first whole picture.
static void OpenGame(benchmark::State& state) {
	FakePlatform platform;
	for (auto _ : state) {
		Engine engine(platform, Display::Offscreen);
		FillScreen(500, 60);
		benchmark::DoNotOptimize(engine.Screenshot());
	}
}
BENCHMARK(OpenGame)->Unit(benchmark::kMillisecond);

static void MakeSound(benchmark::State& state) {
	const auto layers =
		ReadEffect("triangle 523 0.42 @0 0.4; sine 1046 0.3 @0 0.2; noise 4000>1200 0.03 @0 0.1");
	for (auto _ : state) benchmark::DoNotOptimize(MakeEffect(layers));
}
BENCHMARK(MakeSound)->Unit(benchmark::kMicrosecond);
