#pragma once

#include <algorithm>
#include <stdexcept>
#include <vector>

// Lists that are replaced rather than changed.
namespace Arrays {

template <class T> std::vector<T> Without(std::vector<T> list, const T& value) {
	std::erase(list, value);
	return list;
}

template <class T> std::vector<T> With(std::vector<T> list, T last) {
	list.push_back(std::move(last));
	return list;
}

// The list stays as long as it is: the last one drops out.
template <class T> void Squeeze(std::vector<T>& list, T value, std::size_t index) {
	list.at(index);
	std::shift_right(list.begin() + std::ptrdiff_t(index), list.end(), 1);
	list[index] = std::move(value);
}

template <class T> std::vector<T> Part(const std::vector<T>& list, std::size_t start, std::size_t count) {
	if (start > list.size() || count > list.size() - start) throw std::out_of_range("part of a list");
	const auto first = list.begin() + std::ptrdiff_t(start);
	return {first, first + std::ptrdiff_t(count)};
}

} // namespace Arrays
