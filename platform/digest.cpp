/*
 * Hashes, enciphers and deciphers bytes and draws random ones, with nettle doing the arithmetic
 * and the kernel giving the randomness. The templates take nettle's context type and functions as
 * arguments, so the public functions mostly choose an algorithm and the form of the result. Each
 * call builds its own context on the stack, so no state passes from one call to the next and they
 * may come in any order. Block ciphers answer none when the data or key doesn't fit.
 */
#include "platform/digest.h"

#include "platform/text.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdint>
#include <cstring>
#include <fmt/format.h>
#include <nettle/aes.h>
#include <nettle/arcfour.h>
#include <nettle/cbc.h>
#include <nettle/des.h>
#include <nettle/hmac.h>
#include <nettle/md5.h>
#include <nettle/sha1.h>
#include <nettle/sha2.h>
#include <stdexcept>
#include <sys/random.h>

namespace {

const std::uint8_t* Raw(ByteView bytes) { return reinterpret_cast<const std::uint8_t*>(bytes.data()); }
std::uint8_t* Raw(Bytes& bytes) { return reinterpret_cast<std::uint8_t*>(bytes.data()); }

// The three functions and the size must belong to the same algorithm as Context, for nettle takes
// the context by pointer. The result has its full size before the digest is written into it.
template <class Context> Bytes Digest(ByteView data, auto init, auto update, auto digest, std::size_t size) {
	Context context;
	init(&context);
	update(&context, data.size(), Raw(data));
	Bytes result(size);
	digest(&context, size, Raw(result));
	return result;
}

template <class Context>
Bytes Hmac(
	std::string_view key, std::string_view text, auto setKey, auto update, auto digest, std::size_t size) {
	Context context;
	setKey(&context, key.size(), Raw(AsBytes(key)));
	update(&context, text.size(), Raw(AsBytes(text)));
	Bytes result(size);
	digest(&context, size, Raw(result));
	return result;
}

// Serves both directions, for only the key setup and the cipher differ. Each 16-byte block is
// handled by itself: 32 bytes give 32, 20 are refused, and empty data gives an empty result.
template <class Context> std::optional<Bytes> Aes(ByteView data, ByteView key, auto setKey, auto cipher) {
	if (data.size() % AES_BLOCK_SIZE != 0) return {};
	// The key always becomes 16 bytes: a key of 10 is followed by six zeros, and one of 20 loses
	// its last four. Both directions do the same, so they still fit each other.
	std::array<std::uint8_t, AES128_KEY_SIZE> filled{};
	std::copy_n(Raw(key), std::min(key.size(), filled.size()), filled.begin());
	Context context;
	setKey(&context, filled.data());
	Bytes result(data.size());
	cipher(&context, data.size(), Raw(result), Raw(data));
	return result;
}

} // namespace

std::string Md5(ByteView data) {
	return Upper(
		ToHex(Digest<md5_ctx>(data, nettle_md5_init, nettle_md5_update, nettle_md5_digest, MD5_DIGEST_SIZE)));
}

std::string Md5(std::string_view text) { return Md5(AsBytes(text)); }

std::string Sha256(ByteView data) {
	return ToHex(Digest<sha256_ctx>(
		data, nettle_sha256_init, nettle_sha256_update, nettle_sha256_digest, SHA256_DIGEST_SIZE));
}

std::string HmacSha256(std::string_view key, std::string_view text) {
	return ToHex(Hmac<hmac_sha256_ctx>(key, text, nettle_hmac_sha256_set_key, nettle_hmac_sha256_update,
		nettle_hmac_sha256_digest, SHA256_DIGEST_SIZE));
}

Bytes HmacSha1(std::string_view key, std::string_view text) {
	return Hmac<hmac_sha1_ctx>(key, text, nettle_hmac_sha1_set_key, nettle_hmac_sha1_update,
		nettle_hmac_sha1_digest, SHA1_DIGEST_SIZE);
}

std::optional<Bytes> AesEncrypt(ByteView data, ByteView key) {
	return Aes<aes128_ctx>(data, key, nettle_aes128_set_encrypt_key, nettle_aes128_encrypt);
}

std::optional<Bytes> AesDecrypt(ByteView data, ByteView key) {
	return Aes<aes128_ctx>(data, key, nettle_aes128_set_decrypt_key, nettle_aes128_decrypt);
}

std::optional<Bytes> DesEncrypt(ByteView data, ByteView key) {
	if (key.size() < DES_KEY_SIZE) return {};
	// Between 1 and 8, never 0, so that decryption always finds padding to remove. 13 bytes get
	// three bytes of value 3; 16 bytes get a whole block of eight bytes of value 8.
	const std::size_t padding = DES_BLOCK_SIZE - data.size() % DES_BLOCK_SIZE;
	Bytes result(data.begin(), data.end());
	result.resize(data.size() + padding, std::byte(padding));

	struct CBC_CTX(des_ctx, DES_BLOCK_SIZE) context;
	nettle_des_set_key(&context.ctx, Raw(key)); // weak keys work too
	// The chain starts from the first eight bytes of the key, so DesDecrypt can start it without
	// anything stored beside the data.
	CBC_SET_IV(&context, Raw(key));
	CBC_ENCRYPT(&context, nettle_des_encrypt, result.size(), Raw(result), Raw(result));
	return result;
}

std::optional<Bytes> DesDecrypt(ByteView data, ByteView key) {
	// Encryption gives at least one block, so empty data can't come from it; it would also leave
	// no last byte to read below.
	if (key.size() < DES_KEY_SIZE || data.empty() || data.size() % DES_BLOCK_SIZE != 0) return {};
	struct CBC_CTX(des_ctx, DES_BLOCK_SIZE) context;
	nettle_des_set_key(&context.ctx, Raw(key));
	CBC_SET_IV(&context, Raw(key));
	Bytes result(data.size());
	CBC_DECRYPT(&context, nettle_des_decrypt, result.size(), Raw(result), Raw(data));

	// The last byte tells how many to drop, and all of those must hold the same value: an ending
	// of 3 3 3 is cut by three, while 1 3 3 refuses the whole result.
	const auto padding = std::size_t(result.back());
	if (padding == 0 || padding > DES_BLOCK_SIZE) return {};
	if (std::any_of(result.end() - std::ptrdiff_t(padding), result.end(),
			[&](std::byte byte) { return std::size_t(byte) != padding; }))
		return {};
	result.resize(result.size() - padding);
	return result;
}

Bytes Rc4(ByteView data, ByteView key) {
	// The key stream starts anew with each call, which is why a second call with the same key
	// restores the data.
	arcfour_ctx context;
	nettle_arcfour_set_key(&context, key.size(), Raw(key));
	Bytes result(data.size());
	nettle_arcfour_crypt(&context, data.size(), Raw(result), Raw(data));
	return result;
}

Bytes RandomBytes(std::size_t count) {
	Bytes bytes(count);
	// The kernel may give fewer bytes than asked for, or be interrupted by a signal; the loop goes
	// on until the buffer is full.
	for (std::size_t filled = 0; filled < count;) {
		const ssize_t got = getrandom(bytes.data() + filled, count - filled, 0);
		if (got > 0)
			filled += std::size_t(got);
		else if (errno != EINTR)
			throw std::runtime_error("The system gives no random numbers");
	}
	return bytes;
}

std::string RandomHex(std::size_t bytes) { return ToHex(RandomBytes(bytes)); }

std::string RandomUuid() {
	Bytes bytes = RandomBytes(16);
	// Marks the UUID as version 4 and, in the next line, as the standard variant: 0xAB becomes
	// 0x4B here, and 0xFF becomes 0xBF there. The other 122 bits stay random.
	bytes[6] = (bytes[6] & std::byte{0x0f}) | std::byte{0x40};
	bytes[8] = (bytes[8] & std::byte{0x3f}) | std::byte{0x80};
	const std::string digits = Upper(ToHex(bytes));
	return fmt::format("{}-{}-{}-{}-{}", digits.substr(0, 8), digits.substr(8, 4), digits.substr(12, 4),
		digits.substr(16, 4), digits.substr(20));
}
