/*
 * Asks the server for strategies and puts the answers in force. Ask sends a query, Apply checks
 * that the answer fits it and splits a mixed one, and ApplyPart hands each part to the reader that
 * On registered for its number. The common strategy is read here: AdoptCommon stores it, passes
 * its addresses on and sets it in analytics.strategy, after which OnCommonAnswer lets the modules
 * start. LoadCommon sets the one kept from earlier.
 */
#include "publisher/analytics/strategies.h"

#include "platform/log.h"
#include "publisher/analytics/analytics.h"

#include <algorithm>
#include <fmt/format.h>

namespace analytics {

namespace {

constexpr std::size_t shortestKey = 8;

// Which answers belong to which query.
constexpr struct AnswersTo {
	StrategyQuery query;
	// A query with one answer leaves the second place 0, which is no StrategyAnswer.
	int answers[2];
} answersTo[] = {
	{StrategyQuery::Common, {CommonAnswer, MixedCommonAnswer}},
	{StrategyQuery::Events, {EventAnswer}},
	{StrategyQuery::Crashes, {CrashAnswer}},
	{StrategyQuery::Speed, {SpeedAnswer}},
	{StrategyQuery::Mixed, {MixedAnswer}},
};

} // namespace

const ModuleStrategy* CommonStrategy::Find(int module) const {
	// Searched from the back, so of two entries with the same key the last one counts. The result
	// points into modules and lasts only as long as that list is unchanged.
	const auto found = std::find_if(modules.rbegin(), modules.rend(),
		[&](const ModuleStrategy& strategy) { return strategy.key == module; });
	return found == modules.rend() ? nullptr : &*found;
}

void CommonStrategy::CheckSafe() {
	for (std::string* key : {&security.requestKey, &security.answerKey}) {
		if (key->size() < shortestKey) key->clear();
	}
	// Only 0 to 3 are kept; a 4 or a -1 becomes 3, the default.
	if (uploadStrategy < 0 || uploadStrategy > 3) uploadStrategy = 3;
}

Strategies::Strategies(Analytics& analytics) : analytics(analytics) {
	// The store neither writes nor reads a type before it is registered, so this has to precede
	// LoadCommon and AdoptCommon.
	analytics.store.Register<CommonStrategy>(CommonStrategyType);
	On(CommonAnswer, [this](ByteView body) { AdoptCommon(FromTlv<CommonStrategy>(body)); });
}

void Strategies::On(StrategyAnswer answer, std::function<void(ByteView)> apply) {
	readers[answer] = std::move(apply);
}

bool Strategies::LoadCommon() {
	const auto stored = analytics.store.FindOnly<CommonStrategy>(CommonStrategyType);
	if (!stored) return false;
	stored->CheckSafe();
	// The copy keeps the id of its row, by which AdoptCommon later replaces that row instead of
	// adding a second one.
	analytics.strategy.Set(*stored);
	return true;
}

void Strategies::AdoptCommon(CommonStrategy next) {
	next.CheckSafe();
	next.id = analytics.strategy->id;
	const auto use = [&](int key, std::string& url) {
		const ModuleStrategy* module = next.Find(key);
		if (module && !module->uploadUrl.empty()) url = module->uploadUrl;
	};
	use(SpeedModuleKey, analytics.uploader.url);
	// Both write the same address, so the event module's wins over the speed module's when both
	// have one.
	use(EventModuleKey, analytics.uploader.url);
	for (Module* module : analytics.modules) use(module->key, module->uploadUrl);

	// One that switches everything off counts until the next start.
	if (!next.modules.empty()) analytics.store.Save(next);
	// Comes after Save, since next is moved from here and should carry the id that its row got.
	analytics.strategy.Set(std::move(next));
}

void Strategies::Ask(StrategyQuery query, const std::string& url) {
	analytics.transport.Send({
		.request = analytics.model.Package(int(query)),
		.url = url,
		.priority = Priority::High,
		.onEnd =
			[this, query](Outcome outcome, const ResponsePackage& answer) {
				if (query == StrategyQuery::Common) return OnCommonAnswer(outcome, answer);
				if (outcome != Outcome::Delivered) return;
				Apply(answer, query);
				// The tests come after Apply so that they run with the strategy just received.
				if (query == StrategyQuery::Speed || query == StrategyQuery::Mixed) analytics.RunTests();
			},
	});
}

void Strategies::AskForCommon() { Ask(StrategyQuery::Common, analytics.options.testUrl); }

bool Strategies::CanAskForAll() const {
	return std::ranges::count_if(analytics.modules, [](const Module* module) {
		return module->IsEnabled() && (module->key == EventModuleKey || module->key == SpeedModuleKey);
	}) == 2;
}

void Strategies::AskRegularly() {
	const int hours = analytics.strategy->queryInterval;
	// An interval below one hour counts as 6, so 0 gives a query every 21600 seconds.
	refresh = analytics.loop.Every(3600.0 * (hours < 1 ? 6 : hours), [this] { AskForCommon(); });
}

void Strategies::Apply(const ResponsePackage& answer, StrategyQuery query) {
	const auto fitting = std::ranges::find(answersTo, query, &AnswersTo::query);
	if (std::ranges::find(fitting->answers, answer.command) == std::end(fitting->answers)) return;
	if (answer.command != MixedAnswer && answer.command != MixedCommonAnswer)
		return ApplyPart(answer.command, answer.body);
	try {
		// Everything is decoded before the first part is applied, so a broken package changes
		// nothing. ApplyPart catches its own errors, so one unreadable part doesn't keep the
		// others from being applied.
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
	if (outcome != Outcome::Delivered || !analytics.IsMeasuring()) return;
	analytics.SetStatus(Status::Answered);
	// Has to precede CheckAndEnable below, so that the modules are checked against the new
	// strategy and already have their upload addresses.
	Apply(answer, StrategyQuery::Common);

	const double now = analytics.platform.clock.Now();
	analytics.model.facts.Update([&](Facts& facts) {
		if (!answer.gatewayIp.empty()) facts.gatewayIp = answer.gatewayIp;
		// The server's time is in milliseconds, the clock's in seconds: 5000900 against 4990.5
		// gives 5000 - 4990.5, cut to 9. A 0 leaves the earlier difference.
		if (answer.serverTime != 0)
			facts.serverTimeDelta = std::int64_t(double(answer.serverTime / 1000) - now);
	});
	for (Module* module : analytics.modules) module->CheckAndEnable();
	for (Module* module : analytics.modules) {
		if (module->IsEnabled()) module->UploadHistory();
	}
}

} // namespace analytics
