#pragma once

#include "engine/signal.h"

#include <coroutine>
#include <cstdint>
#include <memory>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <vector>

class CoroutineHost;
class Scheduler;

// What a sequence returns. It begins when a host starts it; awaited by another sequence, it becomes part of
// that one and hands its exceptions on. `co_await` stands alone in its statement.
class [[nodiscard]] Coroutine {
public:
	struct promise_type;
	using Handle = std::coroutine_handle<promise_type>;

	Coroutine(Coroutine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
	~Coroutine() {
		if (handle) handle.destroy();
	}

	bool await_ready() const { return !handle; }
	void await_suspend(Handle outer);
	void await_resume();

private:
	friend Scheduler;
	friend CoroutineHost;
	explicit Coroutine(Handle handle) : handle(handle) {}

	Handle handle;
};

struct Wait {
	enum { Time, Frame, FrameEnd } what;
	float seconds = 0;

	bool await_ready() const { return false; }
	void await_suspend(Coroutine::Handle);
	void await_resume() const {}
};

// Game seconds, which follow the time scale; 0 is the next frame, whatever the scale.
inline Wait Seconds(float seconds) { return {Wait::Time, seconds}; }
inline Wait NextFrame() { return {Wait::Frame}; }
// After drawing.
inline Wait EndOfFrame() { return {Wait::FrameEnd}; }

// A running sequence or call.
struct Routine {
	std::uint64_t id = 0;
};

// A game clock and everything that waits on it. What is due in one frame runs in the order in which it was
// started.
class Scheduler : public std::enable_shared_from_this<Scheduler> {
public:
	float scale = 1;
	bool paused = false; // stands still, whatever the scale

	Scheduler();
	~Scheduler();

	// A clock within this one: it rests, hurries and stands still with it, and has a scale of its own
	// besides.
	std::shared_ptr<Scheduler> MakeInner();
	bool IsWithin(const Scheduler& other) const {
		return this == &other || (outer && outer->IsWithin(other));
	}
	// Lets so much time pass at once, as soon as the next frame begins; 0 has it go on from where it is.
	void Skip(float seconds) { ahead = seconds; }

	// Constant within a frame.
	double Now() const { return now; }
	float Delta() const { return delta; }

	// Moves time.
	void Begin(float seconds);
	// Runs what is due.
	void Run();
	// Runs what waits for the end of the frame.
	void End();
	// One whole frame.
	void Advance(float seconds);

	// Moves one that is to run ahead, any within this one, and returns it; null if there is none left.
	std::shared_ptr<Scheduler> BeginSkipped(float seconds);

private:
	friend Coroutine;
	friend CoroutineHost;
	friend Wait;
	struct Task;
	struct Entry {
		std::uint64_t id;
		double due;
		std::uint64_t frame; // the one in which the wait began
		std::unique_ptr<Task> task;
	};

	std::vector<std::shared_ptr<Scheduler>> Inner();
	std::size_t Add(std::unique_ptr<Task>, double due);
	void Continue(std::size_t index);
	void Stop(Entry&);
	void Free();

	std::vector<std::weak_ptr<Scheduler>> inner;
	std::shared_ptr<Scheduler> outer; // not owned if it is nobody's
	double now = 0;
	float delta = 0, ahead = 0;
	std::uint64_t frame = 0, lastId = 0;
	std::vector<Entry> entries; // in start order; entries leave it only in Free
	bool someStopped = false, endAwaited = false;
};

// Runs sequences and delayed calls, and ends with them. Every component is one.
class CoroutineHost {
public:
	explicit CoroutineHost(Scheduler& time) : time(&time) {}
	CoroutineHost(const CoroutineHost&) = delete;
	CoroutineHost& operator=(const CoroutineHost&) = delete;
	virtual ~CoroutineHost();

	Scheduler& Time() const { return *time; }

	// Runs the sequence up to its first wait.
	Routine StartCoroutine(Coroutine);
	// A delay of 0 is the next frame; no call comes more than once a frame.
	Routine After(float seconds, Fn);
	Routine Every(float first, float period, Fn);
	void Stop(Routine&);
	// Leaves the delayed calls running.
	void StopCoroutines();
	// The connection ends with the host.
	void Own(Connection);

protected:
	// A host that doesn't accept sequences refuses them with a line in the log.
	virtual bool Accepts() const { return true; }
	// Ends all that the host runs and owns, at once.
	void EndAll();

private:
	friend Scheduler;

	Scheduler* time;
	int tasks = 0;
	std::vector<Connection> owned;
};

// A class's name as it is written in the code, for the log.
std::string TypeName(const std::type_info&);

// Shares the memory of an object that may be destroyed meanwhile. A component's includes that of its game
// object.
class Held {
public:
	Held() = default;
	template <class T> explicit Held(T& object) : own(object.weak_from_this().lock()) {
		if constexpr (requires { object.Object().weak_from_this(); })
			above = object.Object().weak_from_this().lock();
	}

private:
	std::shared_ptr<const void> above, own;
};

struct Coroutine::promise_type {
	// Keeps the object of a member sequence readable until the sequence ends, whoever runs it.
	template <class Self, class... Args> explicit promise_type(Self& self, Args&...) : type(&typeid(Self)) {
		if constexpr (std::is_convertible_v<decltype(&self), const CoroutineHost*>) own = &self;
		if constexpr (requires { self.weak_from_this(); }) kept = Held(self);
	}
	promise_type() = default;

	Coroutine get_return_object() { return Coroutine(Handle::from_promise(*this)); }
	std::suspend_always initial_suspend() noexcept { return {}; }
	std::suspend_always final_suspend() noexcept { return {}; }
	void return_void() {}
	void unhandled_exception() { error = std::current_exception(); }

	const std::type_info* type = nullptr;
	const CoroutineHost* own = nullptr;
	Held kept;
	Scheduler::Task* task = nullptr;
	Handle outer;
	std::exception_ptr error;
};

namespace coroutine_rules {

template <class T>
constexpr bool outlives = !std::is_rvalue_reference_v<T> &&
						  !(std::is_lvalue_reference_v<T> && std::is_const_v<std::remove_reference_t<T>>);

template <class... Args> constexpr bool isLambda = false;
template <class Self, class... Args> constexpr bool isLambda<Self&, Args...> = requires {
	&Self::operator();
};

} // namespace coroutine_rules

template <class... Args> struct std::coroutine_traits<Coroutine, Args...> {
	static_assert(!coroutine_rules::isLambda<Args...>,
		"a lambda's captures die before the sequence does: use a member function");
	static_assert((coroutine_rules::outlives<Args> && ...),
		"a sequence outlives its caller: take arguments by value, and don't make it const");
	using promise_type = Coroutine::promise_type;
};
