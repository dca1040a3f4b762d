#pragma once

#include "platform/basics.h"

#include <optional>
#include <string>
#include <string_view>

std::string Md5(ByteView); // 32 upper-case digits
std::string Md5(std::string_view);
std::string Sha256(ByteView);                                        // 64 lower-case digits
std::string HmacSha256(std::string_view key, std::string_view text); // 64 lower-case digits
Bytes HmacSha1(std::string_view key, std::string_view text);

// The old ciphers that peers and stored files still use; none when they refuse key or data.
std::optional<Bytes> AesEncrypt(ByteView data, ByteView key); // 128 bits, block by block, no padding
std::optional<Bytes> AesDecrypt(ByteView data, ByteView key);
std::optional<Bytes> DesEncrypt(
	ByteView data, ByteView key); // chained, padded; the key is the first block too
std::optional<Bytes> DesDecrypt(ByteView data, ByteView key);
Bytes Rc4(ByteView data, ByteView key); // both ways

// For keys, tokens and identifiers.
Bytes RandomBytes(std::size_t count);
std::string RandomHex(std::size_t bytes);
std::string RandomUuid(); // "8B1F0C4E-..."
