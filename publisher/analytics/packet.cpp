#include "publisher/analytics/packet.h"

#include "platform/digest.h"
#include "platform/gzip.h"

namespace analytics {

namespace {

constexpr const char* attributeName = "detail";
constexpr std::int8_t notApplied = -1, des = 1, gzip = 2;
constexpr std::size_t largestAnswer = 8 << 20;

struct Envelope {
	std::int16_t version = 2;
	std::int8_t packetType = 0;
	int messageType = 0, requestId = 0;
	std::string servant, function;
	Bytes attributes;
	int timeout = 0;
	std::map<std::string, std::string> context, status;

	void Fields(auto& field) {
		field(1, version);
		field.Optional(2, packetType);
		field.Optional(3, messageType);
		field(4, requestId);
		field(5, servant);
		field(6, function);
		field(7, attributes);
		field.Optional(8, timeout);
		field.Optional(9, context);
		field.Optional(10, status);
	}
};

Error BadBody(std::string text) { return {errorDomain, ErrorCode::BadBody, std::move(text)}; }

} // namespace

const Bytes& UniPacket::Find(const std::string& name, const std::string& type) const {
	const auto types = attributes.find(name);
	if (types == attributes.end())
		throw std::runtime_error("UniAttribute not found key:" + name + ",type:" + type);
	if (const auto found = types->second.find(type); found != types->second.end()) return found->second;

	std::string text = "UniAttribute type match fail,key:" + name + ",type:" + type + ",";
	if (!types->second.empty()) {
		const auto& [first, bytes] = *types->second.begin();
		if (first.find('?') != first.npos) return bytes; // any type
		text += "may be:" + first;
	}
	throw std::runtime_error(text);
}

Bytes UniPacket::Encode() const {
	if (servant.empty()) throw std::runtime_error("ServantName must not be empty");
	if (function.empty()) throw std::runtime_error("FuncName must not be empty");
	TlvWriter content;
	content(0, attributes);
	const Bytes envelope = ToTlv(Envelope{.requestId = requestId,
		.servant = servant,
		.function = function,
		.attributes = std::move(content.bytes)});

	Bytes packet;
	const std::size_t size = envelope.size() + 4; // counts itself
	for (const int shift : {24, 16, 8, 0}) packet.push_back(std::byte(size >> shift));
	packet.insert(packet.end(), envelope.begin(), envelope.end());
	return packet;
}

void UniPacket::Decode(ByteView bytes) {
	if (bytes.size() < 4) throw std::runtime_error("packet length too short");
	auto envelope = FromTlv<Envelope>(bytes.subspan(4));
	requestId = envelope.requestId;
	servant = std::move(envelope.servant);
	function = std::move(envelope.function);
	TlvReader(envelope.attributes)(0, attributes);
}

Result<Bytes> Pack(RequestPackage package, int requestId, std::string_view key) {
	if (!package.body.empty()) {
		const auto enciphered = DesEncrypt(Gzip(package.body), AsBytes(key));
		if (!enciphered) return {{}, BadBody("error encrypt or zip data")};
		package.body = *enciphered;
		package.cipher = des;
		package.compression = gzip;
	}
	UniPacket packet;
	packet.requestId = requestId;
	packet.servant = "upload";
	packet.function = "access";
	packet.Put(attributeName, package);
	return {packet.Encode(), {}};
}

Result<ResponsePackage> Unpack(ByteView bytes, std::string_view key) {
	ResponsePackage package;
	try {
		UniPacket packet;
		packet.Decode(bytes);
		package = packet.Get<ResponsePackage>(attributeName);
	} catch (const std::runtime_error& error) {
		return {{},
			Error{errorDomain, ErrorCode::BadPacket, "error decode rsp packet " + std::string(error.what())}};
	}
	std::optional<Bytes> body = std::move(package.body);
	if (!body->empty() && package.cipher != notApplied) {
		if (package.cipher != des) return {{}, BadBody("error got encrypt util")};
		body = DesDecrypt(*body, AsBytes(key));
	}
	if (body && !body->empty() && package.compression != notApplied) {
		if (package.compression != gzip) return {{}, BadBody("error got zip util")};
		body = Gunzip(*body, largestAnswer);
	}
	if (!body) return {{}, BadBody("error encrypt or zip data")};
	package.body = std::move(*body);
	return {std::move(package), {}};
}

} // namespace analytics
