#include "publisher/analytics/strategies.h"

#include "platform/json.h"
#include "platform/log.h"
#include "publisher/analytics/analytics.h"

#include <algorithm>
#include <fmt/format.h>

namespace analytics {

namespace {

constexpr std::size_t shortestKey = 8;

struct SecurityAnswer {
	std::string requestKey, answerKey;
	int cipher = 0, compression = 0; // there is one of each

	void Fields(auto& field) {
		field(0, requestKey);
		field(1, answerKey);
		field(2, cipher);
		field(3, compression);
	}
};

struct CommonAnswerBody {
	std::vector<ModuleStrategy> modules;
	SecurityAnswer security;
	int uploadStrategy = 0, queryInterval = 0;
	std::string url;
	bool enforceQuery = true, useServer = true;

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

void CheckSafe(CommonStrategy& strategy) {
	for (std::string* key : {&strategy.requestKey, &strategy.answerKey}) {
		if (key->size() < shortestKey) key->clear();
	}
	if (strategy.uploadStrategy < 0 || strategy.uploadStrategy > 3) strategy.uploadStrategy = 3;
}

// Which answers belong to which query.
constexpr struct AnswersTo {
	StrategyQuery query;
	int answers[2];
} answersTo[] = {
	{StrategyQuery::Common, {CommonAnswer, MixedCommonAnswer}},
	{StrategyQuery::Events, {EventAnswer}},
	{StrategyQuery::Crashes, {CrashAnswer}},
	{StrategyQuery::Speed, {SpeedAnswer}},
	{StrategyQuery::Mixed, {MixedAnswer}},
};

} // namespace

CommonStrategy CommonStrategy::FromAnswer(ByteView body) {
	const auto answer = FromTlv<CommonAnswerBody>(body);
	CommonStrategy strategy;
	for (const ModuleStrategy& module : answer.modules) strategy.modules[module.key] = module;
	strategy.url = answer.url;
	strategy.requestKey = answer.security.requestKey;
	strategy.answerKey = answer.security.answerKey;
	strategy.uploadStrategy = answer.uploadStrategy;
	strategy.queryInterval = answer.queryInterval;
	strategy.enforceQuery = answer.enforceQuery;
	strategy.useServer = answer.useServer;
	CheckSafe(strategy);
	return strategy;
}

Bytes CommonStrategy::Encode() const {
	Json list = Json::array();
	for (const auto& [key, module] : modules)
		list.push_back({{"key", key}, {"uploadUrl", module.uploadUrl}, {"needDetail", module.needDetail}});
	return ToBytes(WriteJson({{"modules", list}, {"url", url}, {"requestKey", requestKey},
		{"answerKey", answerKey}, {"uploadStrategy", uploadStrategy}, {"queryInterval", queryInterval},
		{"enforceQuery", enforceQuery}, {"useServer", useServer}}));
}

void CommonStrategy::Decode(ByteView bytes) {
	const Json json = Json::parse(AsText(bytes));
	for (const Json& module : json.at("modules")) {
		const int key = int(JsonInteger(module, "key"));
		modules[key] = {key, JsonText(module, "uploadUrl"), JsonFlag(module, "needDetail")};
	}
	url = JsonText(json, "url");
	requestKey = JsonText(json, "requestKey");
	answerKey = JsonText(json, "answerKey");
	uploadStrategy = int(JsonInteger(json, "uploadStrategy", uploadStrategy));
	queryInterval = int(JsonInteger(json, "queryInterval", queryInterval));
	enforceQuery = JsonFlag(json, "enforceQuery");
	useServer = JsonFlag(json, "useServer");
	CheckSafe(*this);
}

Strategies::Strategies(Analytics& analytics) : analytics(analytics) {
	analytics.store.Register<CommonStrategy>(CommonStrategyType);
	On(CommonAnswer, [this](ByteView body) { AdoptCommon(CommonStrategy::FromAnswer(body)); });
}

void Strategies::On(StrategyAnswer answer, std::function<void(ByteView)> apply) {
	readers[answer] = std::move(apply);
}

bool Strategies::LoadCommon() {
	const auto stored = analytics.store.FindOnly<CommonStrategy>(CommonStrategyType);
	if (stored) analytics.strategy.Set(*stored);
	return bool(stored);
}

void Strategies::AdoptCommon(CommonStrategy next) {
	next.id = analytics.strategy->id;
	for (const int key : {SpeedModuleKey, EventModuleKey}) {
		const auto module = next.modules.find(key);
		if (module != next.modules.end() && !module->second.uploadUrl.empty())
			analytics.uploader.url = module->second.uploadUrl;
	}
	for (Module* module : analytics.modules) {
		const auto listed = next.modules.find(module->key);
		if (listed != next.modules.end() && !listed->second.uploadUrl.empty())
			module->uploadUrl = listed->second.uploadUrl;
	}
	// One that switches everything off counts until the next start.
	if (!next.modules.empty()) analytics.store.Save(next);
	analytics.strategy.Set(std::move(next));
}

void Strategies::Ask(StrategyQuery query, const std::string& url) {
	analytics.transport.Send({
		.request = analytics.model.Package(int(query)),
		.url = url.empty() ? analytics.StrategyUrl() : url,
		.priority = Priority::High,
		.onEnd =
			[this, query](Outcome outcome, const ResponsePackage& answer) {
				if (query == StrategyQuery::Common) return OnCommonAnswer(outcome, answer);
				if (outcome != Outcome::Delivered) return;
				Apply(answer, query);
				if (query == StrategyQuery::Speed || query == StrategyQuery::Mixed) analytics.RunTests();
			},
	});
}

void Strategies::AskRegularly() {
	const int hours = analytics.strategy->queryInterval;
	refresh = analytics.loop.Every(3600.0 * (hours < 1 ? 6 : hours), [this] { Ask(StrategyQuery::Common); });
}

void Strategies::Apply(const ResponsePackage& answer, StrategyQuery query) {
	const auto fitting = std::ranges::find(answersTo, query, &AnswersTo::query);
	if (std::ranges::find(fitting->answers, answer.command) == std::end(fitting->answers)) return;
	if (answer.command != MixedAnswer && answer.command != MixedCommonAnswer)
		return ApplyPart(answer.command, answer.body);
	try {
		for (const auto& [key, body] : FromTlv<MixedPackage>(answer.body).parts) {
			if (answer.command == MixedCommonAnswer || key == EventAnswer || key == SpeedAnswer)
				ApplyPart(key, body);
		}
	} catch (const TlvException& error) {
		Log(fmt::format("The analytics server's strategies can't be read: {}", error.what()));
	}
}

void Strategies::ApplyPart(int key, ByteView body) {
	const auto reader = readers.find(key);
	if (reader == readers.end()) return;
	try {
		reader->second(body);
	} catch (const TlvException& error) {
		Log(fmt::format("The analytics server's strategy {} can't be read: {}", key, error.what()));
	}
}

void Strategies::OnCommonAnswer(Outcome outcome, const ResponsePackage& answer) {
	if (outcome == Outcome::Failed) analytics.SetStatus(Status::Failed);
	if (outcome != Outcome::Delivered) return;
	analytics.SetStatus(Status::Answered);
	Apply(answer, StrategyQuery::Common);

	const double now = analytics.platform.clock.Now();
	analytics.model.facts.Update([&](Facts& facts) {
		if (!answer.gatewayIp.empty()) facts.gatewayIp = answer.gatewayIp;
		if (answer.serverTime != 0)
			facts.serverTimeDelta = std::int64_t(double(answer.serverTime / 1000) - now);
	});
	for (Module* module : analytics.modules) module->CheckAndEnable();
	for (Module* module : analytics.modules) {
		if (module->IsEnabled()) module->UploadHistory();
	}
}

} // namespace analytics
