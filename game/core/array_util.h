#pragma once

#include "game/core/watchdog.h"

#include <functional>
#include <stdexcept>
#include <vector>

namespace ArrayUtil {

template <class T> std::vector<T> RemoveAll(std::vector<T> values, const T& value) {
	std::erase(values, value);
	return values;
}

template <class T> std::vector<T> Append(std::vector<T> values, T value) {
	values.push_back(std::move(value));
	return values;
}

// The length stays: the last element falls out.
template <class T> void InsertAt(std::vector<T>& values, T value, std::size_t index) {
	if (index >= values.size()) throw std::out_of_range("InsertAt");
	values.pop_back();
	values.insert(values.begin() + index, std::move(value));
}

template <class T>
std::vector<T> SubArray(const std::vector<T>& values, std::size_t start, std::size_t count) {
	if (start > values.size() || count > values.size() - start) throw std::out_of_range("SubArray");
	return {values.begin() + start, values.begin() + start + count};
}

// Distinct elements out of the first poolSize ones. nextInt(end) gives a number from 0 up to, but never, end:
// a battle passes its own table, so that a repeated battle picks the same.
template <class T>
std::vector<T> PickRandom(
	std::vector<T> pool, int poolSize, int count, const std::function<int(int end)>& nextInt) {
	if (poolSize > static_cast<int>(pool.size()) || count > poolSize) throw std::out_of_range("PickRandom");
	std::vector<T> picked;
	for (int i = 0; i < count; ++i) {
		const int place = nextInt(poolSize - i);
		picked.push_back(pool.at(place));
		pool[place] = pool[poolSize - i - 1];
	}
	return picked;
}

} // namespace ArrayUtil

namespace CallbackUtil {

template <class... Args> void InvokeTraced(const std::function<void(Args...)>& callback, Args... args) {
	Watchdog::Log("callback");
	if (callback) callback(std::move(args)...);
}

} // namespace CallbackUtil
