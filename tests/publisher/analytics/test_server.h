/*
 * Plays the analytics server for tests: ReadRequest opens what a client has sent, and Answer
 * builds the packet that it gets back.
 */
#pragma once

#include "platform/digest.h"
#include "platform/fake.h"
#include "platform/gzip.h"
#include "publisher/analytics/packet.h"
#include "publisher/analytics/strategies.h"

#include <vector>

// The server's side of the protocol.
namespace analytics {

inline const std::string testUrl = "http://server/analytics/upload";

inline Json TestSettings() { return {{"settings", {{"analytics.host", "server"}}}}; }

// With its body in the clear.
inline RequestPackage ReadRequest(ByteView packet) {
	UniPacket uni;
	uni.Decode(packet);
	auto package = uni.Get<RequestPackage>("detail");
	// Unpacked from the outside in, DES first and then gzip. An empty body stays as it is.
	if (!package.body.empty()) package.body = *Gunzip(*DesDecrypt(package.body, AsBytes("anaReq01")));
	return package;
}

inline std::string Answer(int command = 0, Bytes body = {}, std::int8_t result = 0) {
	ResponsePackage package{.result = result,
		.command = command,
		.gatewayIp = "198.51.100.7",
		.cipher = 1,
		.compression = 2,
		.serverTime = 1'380'000'100'000};
	// Zipped first and enciphered afterwards, with a key other than the one for requests.
	if (!body.empty()) package.body = *DesEncrypt(Gzip(body), AsBytes("anaRsp01"));
	UniPacket packet;
	packet.servant = "upload";
	packet.function = "access";
	packet.Put("detail", package);
	return std::string(AsText(packet.Encode()));
}

} // namespace analytics
