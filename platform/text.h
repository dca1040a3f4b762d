#pragma once

#include "platform/basics.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

std::string ToBase64(ByteView);
std::optional<Bytes> FromBase64(std::string_view); // skips foreign characters, wants whole groups of four
std::string ToHex(ByteView);                       // lower case
Bytes FromHex(std::string_view); // foreign characters count as 0, a last single digit is the high half

// Escapes controls, blanks, non-ASCII and "#%<>[\]^{|}`, besides the characters given.
std::string PercentEscape(std::string_view text, std::string_view also = {});
std::string PercentEscapeAll(std::string_view text); // all but letters, digits and -_.~
std::string PercentUnescape(std::string_view text);  // leaves what is no escape as it is

bool IsUtf8(std::string_view);
std::optional<std::string> FromGb18030(ByteView);

// What can't be converted becomes U+FFFD.
std::u32string ToUtf32(std::string_view utf8);
std::string ToUtf8(std::u32string_view);
std::u16string ToUtf16(std::string_view utf8);
std::string FromUtf16(std::u16string_view);

// Lengths as phones count them, in UTF-16 units. A cut never splits a character.
std::size_t Utf16Length(std::string_view utf8);
std::string Utf16Prefix(std::string_view utf8, std::size_t units);

std::vector<std::string> Split(std::string_view, char separator); // at least one part
std::string Lower(std::string_view);                              // ASCII letters only
std::string Upper(std::string_view);

// The same in every run and on every machine.
std::uint32_t Hash32(std::string_view);
std::uint64_t Hash64(std::string_view);
