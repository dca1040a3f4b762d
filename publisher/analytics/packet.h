#pragma once

#include "publisher/analytics/tlv.h"

namespace analytics {

// What carries every request and answer: an envelope around named records.
class UniPacket {
public:
	int requestId = 0;
	std::string servant, function;

	template <class Record> void Put(const std::string& name, const Record& record) {
		TlvWriter writer;
		writer(0, record);
		attributes[name][Record::typeName] = std::move(writer.bytes);
	}
	template <class Record> Record Get(const std::string& name) const {
		Record record;
		TlvReader reader(Find(name, Record::typeName));
		reader(0, record);
		return record;
	}

	Bytes Encode() const;        // std::runtime_error without servant or function
	void Decode(ByteView bytes); // std::runtime_error when it isn't a packet

private:
	const Bytes& Find(const std::string& name, const std::string& type) const;

	std::map<std::string, std::map<std::string, Bytes>> attributes; // by name, then by type
};

// One request; its body is a record of the module that asks.
struct RequestPackage {
	static constexpr const char* typeName = "common.RequestPackage";

	std::int8_t platform = 2;
	std::string productId, productVersion, sdkId, sdkVersion;
	int command = 0;
	Bytes body;
	std::string hardwareOs, userId;
	std::int8_t cipher = 0, compression = 0;
	std::string build, hostAppId, bundleId;

	void Fields(auto& field) {
		field(0, platform);
		field(1, productId);
		field(2, productVersion);
		field(3, sdkId);
		field(4, sdkVersion);
		field(5, command);
		field(6, body);
		field(7, hardwareOs);
		field(8, userId);
		field(9, cipher);
		field(10, compression);
		field(11, build);
		field(12, hostAppId);
		field(13, bundleId);
	}
};

struct ResponsePackage {
	static constexpr const char* typeName = "common.ResponsePackage";

	std::int8_t result = 0; // 0 is success
	int command = 0;        // tells what the body is
	Bytes body;
	std::string gatewayIp; // the client's address as the server sees it
	std::int8_t cipher = 0, compression = 0;
	std::int64_t serverTime = 0; // milliseconds since 1970

	void Fields(auto& field) {
		field(0, result);
		field(1, command);
		field(2, body);
		field(3, gatewayIp);
		field.Optional(4, cipher);
		field.Optional(5, compression);
		field.Optional(6, serverTime);
	}
};

// A body of several bodies, by what they are.
struct MixedPackage {
	std::map<int, Bytes> parts;

	void Fields(auto& field) { field(0, parts); }
};

inline constexpr const char* errorDomain = "AnalyticsErrorDomain";
namespace ErrorCode {
enum {
	Unreadable = 2, // a stored body; its row is deleted
	NoDatabase = 3,
	BadStatement = 4, // the database refused it
	NotStorable = 5,  // a record without type or key
	BadBody = 5,      // neither compressed nor enciphered as agreed
	BadPacket = 7,
	NotConfirmed = 8, // the package handed out before is still open
	NoNetwork = 11,
	NoAnswer = 13,
	NoServer = 15,
};
}

// The bytes that travel. The body is compressed and enciphered on the way.
Result<Bytes> Pack(RequestPackage package, int requestId, std::string_view key);
Result<ResponsePackage> Unpack(ByteView packet, std::string_view key);

} // namespace analytics
