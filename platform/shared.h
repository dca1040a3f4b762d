#pragma once

#include <memory>
#include <mutex>

// A value that any thread reads whole. A change replaces it by a changed copy.
template <class T> class Shared {
public:
	explicit Shared(T value = {}) : value(std::make_shared<T>(std::move(value))) {}

	std::shared_ptr<const T> Get() const {
		std::scoped_lock lock(mutex);
		return value;
	}
	std::shared_ptr<const T> operator->() const { return Get(); }

	void Set(T next) {
		Update([&](T& current) { current = std::move(next); });
	}
	template <class Change> void Update(const Change& change) {
		std::scoped_lock lock(mutex);
		auto copy = std::make_shared<T>(*value);
		change(*copy);
		value = std::move(copy);
	}

private:
	mutable std::mutex mutex;
	std::shared_ptr<const T> value;
};
