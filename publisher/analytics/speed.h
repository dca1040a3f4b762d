#pragma once

#include "publisher/analytics/model.h"
#include "publisher/analytics/store.h"

#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace analytics {

struct IpTarget {
	std::string address;
	int port = 0;
	int protocol = 0;          // 1: the server sends back what it gets
	std::uint32_t command = 0; // of what it gets; 0 is the usual one

	void Fields(auto& field) {
		field(0, address);
		field(1, port);
		field.Optional(2, protocol);
	}
};

struct DomainTarget {
	std::string url;
	int protocol = 0;

	void Fields(auto& field) {
		field(0, url);
		field.Optional(1, protocol);
	}
};

// A page behind a given address, whatever its host's name leads to.
struct HostTarget {
	std::string address;
	int port = 0;
	std::string page, host; // the host as a URL

	void Fields(auto& field) {
		field(0, address);
		field(1, port);
		field(2, page);
		field(3, host);
	}
};

using SpeedTarget = std::variant<IpTarget, DomainTarget, HostTarget>;

// As hosts write them; none when there is something wrong.
std::optional<SpeedTarget> ParseIpTarget(const std::string& text);   // "address:port"
std::optional<SpeedTarget> ParseHostTarget(const std::string& text); // "host;address;port;page", escaped

// What the server wants measured.
struct SpeedTargets : TlvStoredRecord<SpeedTargets> {
	SpeedTargets() : TlvStoredRecord(SpeedTargetsType) {}

	std::vector<IpTarget> addresses;
	std::vector<std::string> urls;
	std::vector<DomainTarget> domains;
	std::vector<HostTarget> hosts;

	void Fields(auto& field) {
		field(0, addresses);
		field(1, urls);
		field.Optional(2, domains);
		field.Optional(3, hosts);
	}
};

// What a test found out. Durations are milliseconds, -1 when it didn't come that far.
struct SpeedResult : StoredRecord {
	using StoredRecord::StoredRecord;
	virtual std::int64_t Elapse() const = 0;
	virtual Params EventParams(const Facts& facts) const;

	std::string networkName, gatewayIp;
	int protocol = 0;
	int result = -1; // 0 is success
	std::string trouble;
	int sent = 0, received = 0; // bytes
};

struct IpResult : TlvStoredRecord<IpResult, SpeedResult> {
	enum {
		NoSocket = -10001,
		NotConnected = -10002,
		NotSent = -10003,
		TimedOut = -10004,
		NotAnswered = -10005,
		WrongAnswer = -10006,
	};

	IpResult() : TlvStoredRecord(IpResultType) {}
	std::int64_t Elapse() const override { return connecting + sending + waiting + reading; }
	Params EventParams(const Facts& facts) const override;

	std::string address;
	int port = 0;
	std::int64_t connecting = -1, sending = -1, waiting = -1, reading = -1;
	Bytes wrongAnswer;

	void Fields(auto& field) {
		field(0, networkName);
		field(1, gatewayIp);
		field(2, address);
		field(3, port);
		field(4, connecting);
		field(5, time);
		field.Optional(6, sending);
		field.Optional(7, waiting);
		field.Optional(8, reading);
		field.Optional(9, protocol);
		field.Optional(10, result);
		field.Optional(11, wrongAnswer);
	}
};

// Of a domain or, with the last three fields, of a host.
struct PageResult : TlvStoredRecord<PageResult, SpeedResult> {
	explicit PageResult(RecordType type = DomainResultType) : TlvStoredRecord(type) {}
	std::int64_t Elapse() const override { return resolving + connecting + sending + waiting + reading; }
	Params EventParams(const Facts& facts) const override;

	std::string url;
	std::int64_t resolving = -1, connecting = -1, sending = -1, waiting = -1, reading = -1;
	std::string resolved, nameServer = "0.0.0.0";
	Bytes answer;
	std::string address, page;
	int port = 0;

	void Fields(auto& field) {
		field(0, networkName);
		field(1, gatewayIp);
		field(2, url);
		field(3, resolving);
		field(4, connecting);
		field(5, sending);
		field(6, waiting);
		field(7, reading);
		field.Optional(8, resolved);
		field.Optional(9, nameServer);
		field(10, time);
		field.Optional(11, protocol);
		field.Optional(12, result);
		field.Optional(13, answer);
		if (type != HostResultType) return;
		field.Optional(14, address);
		field.Optional(15, page);
		field.Optional(16, port);
	}
};

struct SpeedResultList {
	SpeedResultList() = default;
	explicit SpeedResultList(const Records& records);

	std::vector<IpResult> addresses;
	std::vector<PageResult> domains; // and hosts, as far as they are alike
	std::vector<PageResult> hosts;

	void Fields(auto& field) {
		field(0, addresses);
		field(1, domains);
		field(2, hosts);
	}
};

} // namespace analytics
