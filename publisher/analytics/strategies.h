#pragma once

#include "platform/loop.h"
#include "publisher/analytics/store.h"

#include <functional>
#include <map>
#include <string>

namespace analytics {

class Analytics;
struct ResponsePackage;
enum class Outcome;

// What the server wants of one module. Only listed modules run.
struct ModuleStrategy {
	int key = 0;
	std::string uploadUrl;
	bool needDetail = false; // it should ask for its own strategy

	void Fields(auto& field) {
		field(0, key);
		field(1, uploadUrl);
		field.Optional(2, needDetail, true);
	}
};

// How the server wants all of the SDK to work. Empty texts leave it at the settings.
struct CommonStrategy : TlvStoredRecord<CommonStrategy> {
	CommonStrategy() : TlvStoredRecord(CommonStrategyType) {}
	const ModuleStrategy* Find(int module) const;
	void CheckSafe(); // drops what would break every upload

	struct {
		std::string requestKey, answerKey;
		int cipher = 1, compression = 2; // there is one of each

		void Fields(auto& field) {
			field(0, requestKey);
			field(1, answerKey);
			field(2, cipher);
			field(3, compression);
		}
	} security;

	std::vector<ModuleStrategy> modules;
	int uploadStrategy = 3; // of MixUploader
	int queryInterval = 6;  // hours
	std::string url;
	bool enforceQuery = false; // modules ask again although they have a strategy
	bool useServer = false;    // before what the host set

	void Fields(auto& field) {
		field(0, modules);
		field(1, security);
		field(2, uploadStrategy);
		field(3, queryInterval);
		field(4, url);
		field.Optional(5, enforceQuery, true);
		field.Optional(6, useServer, true);
	}
};

enum class StrategyQuery { Common = 200, Events = 201, Crashes = 202, Speed = 203, Mixed = 204 };
enum StrategyAnswer {
	CommonAnswer = 300,
	EventAnswer = 301,
	CrashAnswer = 302,
	SpeedAnswer = 303,
	MixedAnswer = 304,
	MixedCommonAnswer = 305,
};

// Asks the server for its strategies and applies the answers.
class Strategies {
public:
	explicit Strategies(Analytics& analytics);

	// How a kind of answer is read and applied. What can't be read throws, and changes nothing.
	void On(StrategyAnswer answer, std::function<void(ByteView)> apply);

	void Ask(StrategyQuery query, const std::string& url); // without one, the usual server
	void AskForCommon();
	bool CanAskForAll() const; // those of events and speed tests at once
	void AskRegularly();
	void CleanStrategyQuery() { refresh = {}; }                     // until it is asked for again
	void Apply(const ResponsePackage& answer, StrategyQuery query); // what answers the query

	bool LoadCommon(); // the stored one; false without one

private:
	void ApplyPart(int key, ByteView body);
	void OnCommonAnswer(Outcome outcome, const ResponsePackage& answer);
	void AdoptCommon(CommonStrategy next);

	Analytics& analytics;
	std::map<int, std::function<void(ByteView)>> readers;
	Timer refresh;
};

} // namespace analytics
