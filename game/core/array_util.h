/*
 * Makes changed copies of lists, and shifts or cuts them within checked bounds.
 */
#pragma once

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
	// An empty list throws here too, so there is always an element to drop below.
	if (index >= values.size()) throw std::out_of_range("InsertAt");
	// Dropping first keeps the length: 9 put at 1 into 1, 2, 3 gives 1, 9, 2.
	values.pop_back();
	values.insert(values.begin() + index, std::move(value));
}

template <class T>
std::vector<T> SubArray(const std::vector<T>& values, std::size_t start, std::size_t count) {
	// Subtracting avoids the overflow that start + count could have.
	if (start > values.size() || count > values.size() - start) throw std::out_of_range("SubArray");
	return {values.begin() + start, values.begin() + start + count};
}

} // namespace ArrayUtil
