#include "platform/thread.h"

#include <csignal>
#include <pthread.h>

namespace {

constexpr std::size_t signalStackSize = 64 << 10;

}

SignalStack::SignalStack() : memory(std::make_unique<std::byte[]>(signalStackSize)) {
	const stack_t stack{memory.get(), 0, signalStackSize};
	sigaltstack(&stack, nullptr);
}

SignalStack::~SignalStack() {
	const stack_t none{nullptr, SS_DISABLE, signalStackSize};
	sigaltstack(&none, nullptr);
}

Thread::Thread(std::string name, Fn body) {
	thread = std::thread([name = std::move(name), body = std::move(body)] {
		pthread_setname_np(pthread_self(), name.substr(0, 15).c_str());
		const SignalStack stack;
		body();
	});
}

Thread& Thread::operator=(Thread&& other) noexcept {
	Join();
	thread = std::move(other.thread);
	return *this;
}

void Thread::Join() {
	if (thread.joinable()) thread.join();
}
