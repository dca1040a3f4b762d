/*
 * Basic vocabulary for callbacks, raw bytes and failures, with conversions between text and bytes
 * that either view or copy.
 */
#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

using Fn = std::function<void()>;
using Bytes = std::vector<std::byte>;
using ByteView = std::span<const std::byte>;

inline ByteView AsBytes(std::string_view text) { return std::as_bytes(std::span(text.data(), text.size())); }

// Only a view: it is valid as long as the bytes are, and no zero follows its end.
inline std::string_view AsText(ByteView bytes) {
	return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Copies, so the result may outlive the text.
inline Bytes ToBytes(std::string_view text) {
	const ByteView view = AsBytes(text);
	return {view.begin(), view.end()};
}

struct Error {
	std::string domain;
	int code = 0;
	std::string text;
};

// A value, an error, or a partial value together with the error that ended it.
template <class T> struct Result {
	std::optional<T> value;
	std::optional<Error> error;
};
