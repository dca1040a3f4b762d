#include "publisher/stats/reporter.h"

#include "platform/log.h"
#include "platform/text.h"

#include <algorithm>
#include <cstring>
#include <ctime>
#include <fmt/format.h>
#include <limits>

namespace stats {

namespace {

constexpr const char* databaseVersionKey = "KPQ_SDK_DB_VER";
constexpr const char* lastSendingKey = "KPQ_SDK_DATA_SENT_TS";
constexpr double pauseAfterFailure = 60;
constexpr int mostErrorLines = 100;
constexpr int systemNumber = 2; // as the server counts them

std::string FirstLines(const std::string& text) {
	std::size_t end = 0;
	for (int lines = 0; lines < mostErrorLines && end != text.npos; ++lines)
		end = text.find('\n', end + (lines > 0));
	return text.substr(0, end);
}

// Ends by the same text as it began with.
std::string TimingKey(const std::string& id, const Json& values) {
	std::string key = id + (values.is_object() ? "{" : "[");
	for (const auto& item : values.items())
		key += (values.is_object() ? item.key() : "") + item.value().get<std::string>();
	return key;
}

int DayOfYear(Time time) {
	const std::time_t seconds = time;
	std::tm local{};
	localtime_r(&seconds, &local);
	return local.tm_yday;
}

// What happened, and the way that led there.
std::string Describe(const CrashRecord& crash) {
	const bool isException = !crash.exceptionType.empty();
	std::string text = isException ? crash.exceptionType + ": " + crash.exceptionText
								   : fmt::format("{} at {:#x}", strsignal(crash.signal), crash.address);
	const auto thread = std::ranges::find(crash.threads, crash.thread, &CrashThread::id);
	std::vector<std::uint64_t> frames = crash.exceptionFrames;
	if (!isException && thread != crash.threads.end()) frames = thread->frames;
	for (const std::uint64_t frame : frames) {
		const CrashImage* image = crash.ImageAt(frame);
		text += image ? fmt::format("\n{} + {:#x}", image->path, frame - image->start)
					  : fmt::format("\n{:#x}", frame);
	}
	return text;
}

} // namespace

Reporter::Reporter(Platform& platform, Loop& loop, Config& config, Shared<Json>& properties)
	: environment(platform), platform(platform), loop(loop), config(config), properties(properties),
	  store(platform.folders.sdk), dispatcher(platform, loop, config) {
	dispatcher.onAnswer = [this](const Json& answer) { Follow(answer); };
}

// Whatever is under way goes back to the store in one go: the player waits for it.
Reporter::~Reporter() {
	store.Together([this] { dispatcher.Interrupt(); });
}

void Reporter::Start(Time now) {
	Preferences& preferences = platform.sdkPreferences;
	if (preferences.Number(databaseVersionKey) == 0) {
		preferences.SetNumber(databaseVersionKey, 1);
		preferences.Save();
	}
	const std::vector<User> users = store.Users();
	if (users.empty()) {
		user = User{.id = environment.deviceId, .appVersion = environment.appVersion, .changed = now};
		store.Save(*user);
	} else if (users.size() == 1) {
		user = users[0];
	}
	for (const ServerConfig& wish : store.ServerConfigs()) {
		if (!Follow(wish)) ReportError("A stored configuration can't be read", Origin::Host, now);
	}
	if (config.reportStrategy == ReportStrategy::OnLaunch) SendStored(-1);
	if (config.autoExceptionCaught) ReportLastCrash(now);
}

void Reporter::ReportLastCrash(Time now) {
	platform.crash.Install();
	const auto last = platform.crash.last.Get();
	if (*last) ReportError(Describe(**last), Origin::Exception, now);
}

std::uint32_t Reporter::SessionId(Time now, Session last) {
	if (last == Session::MayBeOver && now - lastActivity >= config.sessionTimeoutSecs) BeginSession(now);
	if (session == 0 || now >= nextMidnight) BeginSession(now);
	lastActivity = now;
	return session;
}

std::uint32_t Reporter::NewSessionId() {
	reportsInSession = 0;
	nextMidnight = Time(platform.clock.NextMidnight());
	return std::uniform_int_distribution<std::uint32_t>(1, std::numeric_limits<std::int32_t>::max())(random);
}

void Reporter::BeginSession(Time now) {
	session = NewSessionId();
	if (config.reportStrategy == ReportStrategy::OnLaunch) SendStored(-1);
	Report(EventType::Session, session, now, DescribeSession(now));
	ReportAccount(now);
}

Json Reporter::DescribeSession(Time now) {
	Json device{{"pl", environment.platform}, {"tz", environment.timeZone}, {"ov", environment.osVersion},
		{"av", environment.appVersion}, {"os", systemNumber}, {"sv", sdkVersion},
		{"lg", environment.language}, {"sr", environment.resolution}, {"md", environment.model},
		{"mf", environment.model}};
	if (!config.channel.empty()) device["ch"] = config.channel;
	if (const std::string name = ConnectionName(platform.network); !name.empty()) device["cn"] = name;

	Json wishes{{"1", Json::object()}, {"2", Json::object()}};
	for (const auto& [type, version] : versions) wishes[std::to_string(type)]["v"] = version;
	return {{"ev", device}, {"ut", UserType(now)}, {"cfg", wishes}};
}

int Reporter::UserType(Time now) {
	if (!user) return User::New;
	const int before = user->type;
	if (now > user->changed && DayOfYear(now) != DayOfYear(user->changed)) user->type = User::Returning;
	if (user->appVersion != environment.appVersion) {
		user->type |= User::UpdatedApp;
		user->appVersion = environment.appVersion;
	}
	if (user->type != before) {
		user->changed = now;
		store.Save(*user);
	}
	return user->type;
}

void Reporter::ReportAccount(Time now) {
	isAccountMentioned = true;
	if (!config.zq.empty()) Report(EventType::Account, session, now, {{"zq", config.zq}});
}

void Reporter::MentionAccount(Time now) {
	if (!isAccountMentioned) ReportAccount(now);
}

bool Reporter::Begin(Times& times, const std::string& key, Time now) const {
	if (times.size() >= config.maxParallelTimingEvents) {
		Log("Too many things are being timed to begin with " + key);
		return false;
	}
	const bool isNew = times.emplace(key, now).second;
	if (!isNew) Log("It is being timed already: " + key);
	return isNew;
}

std::optional<Time> Reporter::End(Times& times, const std::string& key, Time now) {
	const auto begin = times.find(key);
	if (begin == times.end()) {
		Log("It was not being timed: " + key);
		return {};
	}
	const Time duration = now > begin->second ? now - begin->second : 1;
	times.erase(begin);
	return duration;
}

void Reporter::BeginPage(const std::string& page, Time now) {
	MentionAccount(now);
	if (Begin(pages, page, now)) SessionId(now, Session::MayBeOver);
}

void Reporter::EndPage(const std::string& page, Time now) {
	const auto duration = End(pages, page, now);
	if (!duration) return;
	Json event{{"pi", page}, {"du", *duration}};
	if (!lastPage.empty()) event["rf"] = lastPage == page ? "-" : lastPage;
	Report(EventType::PageView, SessionId(now), now, std::move(event));
	lastPage = page;
}

void Reporter::ReportCustom(const std::string& id, const Json& values, Time now) {
	MentionAccount(now);
	ReportCustom(id, values, 0, now);
}

void Reporter::BeginCustom(const std::string& id, const Json& values, Time now) {
	MentionAccount(now);
	Begin(events, TimingKey(id, values), now);
}

void Reporter::EndCustom(const std::string& id, const Json& values, Time now) {
	if (const auto duration = End(events, TimingKey(id, values), now))
		ReportCustom(id, values, *duration, now);
}

void Reporter::ReportCustom(const std::string& id, const Json& values, Time duration, Time now) {
	Json event{{"ei", id}};
	if (!values.empty()) event[values.is_object() ? "kv" : "ar"] = values;
	if (duration > 0) event["du"] = duration;
	Report(EventType::Custom, SessionId(now), now, std::move(event));
}

void Reporter::ReportError(const std::string& text, Origin origin, Time now) {
	const std::uint32_t id = origin == Origin::Host ? SessionId(now) : NewSessionId();
	Report(EventType::Error, id, now, {{"er", FirstLines(text)}, {"ea", int(origin)}});
}

void Reporter::Report(EventType type, std::uint32_t sessionId, Time now, Json event) {
	if (!config.IsOn()) return;
	const int most = config.maxSessionStatReportCount;
	if (most > 0 && reportsInSession >= most) return;
	++reportsInSession;

	event["ts"] = now;
	event["si"] = sessionId;
	event["mc"] = environment.hardwareAddress;
	event["ui"] = environment.deviceId;
	event["et"] = int(type);
	if (!environment.advertisingId.empty()) event["ifa"] = environment.advertisingId;
	if (!environment.vendorId.empty()) event["ifv"] = environment.vendorId;
	if (!config.appkey.empty()) event["ky"] = config.appkey;

	const std::string text = WriteJson(event);
	if (config.debugEnable) Log("Statistics: " + text);
	if (type != EventType::Error && Utf16Length(text) > config.maxReportEventLength)
		return Log(fmt::format("An event of {} characters is too long for the statistics", text.size()));
	Dispatch(text, now);
}

void Reporter::Dispatch(const std::string& event, Time now) {
	const bool isOnline = dispatcher.IsReachable();
	const bool hasWifi = isOnline && platform.network.Kind() == NetworkKind::WiFi;
	if (config.reportStrategy == ReportStrategy::WifiOnly) {
		if (hasWifi) dispatcher.Send({event}, [](Dispatcher::Outcome) {});
		return;
	}
	if (!isOnline) return Keep(event, now);
	if (hasWifi && config.smartReporting) return SendNow(event, now);

	switch (config.reportStrategy) {
	case ReportStrategy::Immediate: return SendNow(event, now);
	case ReportStrategy::WifiPreferred: return hasWifi ? SendNow(event, now) : Keep(event, now);
	case ReportStrategy::OnLaunch:
	case ReportStrategy::OnCommit: return Keep(event, now);
	case ReportStrategy::Batched:
		Keep(event, now);
		if (store.Waiting() >= config.minBatchReportCount) SendStored(int(config.minBatchReportCount));
		return;
	case ReportStrategy::Periodic: Keep(event, now); return SendAfterPeriod(now);
	case ReportStrategy::WifiOnly: break;
	}
	LogOnce(fmt::format("The statistics know no strategy {}", int(config.reportStrategy)));
}

// Those that wait go first.
void Reporter::SendNow(const std::string& event, Time now) {
	if (store.Waiting() > 0) {
		Keep(event, now);
		return SendStored(-1);
	}
	if (pause.IsSet()) return Keep(event, now);
	dispatcher.Send({event}, [=, this](Dispatcher::Outcome outcome) {
		if (outcome == Dispatcher::Delivered) return SendStored(-1);
		Keep(event, now);
		if (outcome != Dispatcher::Interrupted) Pause(-1);
	});
}

void Reporter::SendAfterPeriod(Time now) {
	Preferences& preferences = platform.sdkPreferences;
	const auto last = Time(preferences.Number(lastSendingKey));
	if (last != 0 && now - last < config.sendPeriodMinutes * 60) return;
	if (last != 0) SendStored(-1);
	preferences.SetNumber(lastSendingKey, now);
	preferences.Save();
}

void Reporter::Keep(const std::string& event, Time now) {
	if (store.Waiting() >= config.maxStoreEventCount) store.EraseOldest();
	store.Add(event, now);
}

void Reporter::Pause(int count) {
	SendAfterPause(count);
	pause = loop.After(pauseAfterFailure, [this] {
		pause = {};
		SendStored(std::exchange(countAfterPause, 0));
	});
}

void Reporter::SendAfterPause(int count) {
	const bool isAll = count < 0 || countAfterPause < 0;
	countAfterPause = isAll ? -1 : std::max(count, countAfterPause);
}

void Reporter::SendStored(int count) {
	if (pause.IsSet()) return SendAfterPause(count);
	if (!config.IsOn() || !dispatcher.IsReachable()) return;
	const Store::Batch batch = store.TakeBatch(config.maxLoadEventCount);
	if (batch.empty()) return;
	std::vector<std::string> texts;
	for (const Store::Event& event : batch) texts.push_back(event.content);

	dispatcher.Send(std::move(texts), [=, this](Dispatcher::Outcome outcome) {
		if (outcome == Dispatcher::Interrupted) return;
		if (outcome != Dispatcher::Delivered) {
			outcome == Dispatcher::Refused ? store.PutBack(batch, config.maxSendRetryCount)
										   : store.PutBack(batch);
			return Pause(count);
		}
		store.Delete(batch);
		const int sent = int(batch.size());
		if (count < 0)
			SendStored(count);
		else if (count > sent)
			SendStored(count - sent);
		else if (count > 0 && int(store.Waiting()) >= count)
			SendStored(count);
	});
}

void Reporter::Follow(const Json& answer) {
	const auto wishes = answer.find("cfg");
	if (wishes == answer.end() || !wishes->is_object()) return;
	for (const auto type : {ServerConfig::Sdk, ServerConfig::Application}) {
		const auto entry = wishes->find(std::to_string(type));
		if (entry == wishes->end() || !entry->is_object()) continue;
		const auto content = entry->find("c"), version = entry->find("v"), digest = entry->find("m");
		if (content == entry->end() || version == entry->end() || digest == entry->end()) continue;
		if (!content->is_object() || !version->is_number() || !digest->is_string()) {
			Log("The statistics server's configuration can't be read");
			continue;
		}
		const ServerConfig wish{type, std::uint32_t(JsonInteger(*entry, "v")), *digest, WriteJson(*content)};
		const auto held = versions.find(type);
		const bool isNewer = wish.version > (held == versions.end() ? 0 : held->second);
		if (isNewer && Follow(wish)) store.Save(wish);
	}
}

bool Reporter::Follow(const ServerConfig& wish) {
	const auto content = ParseJson(wish.content);
	if (!content || !content->is_object()) return false;
	versions[wish.type] = wish.version;
	if (wish.type == ServerConfig::Application) properties.Set(*content);
	if (wish.type != ServerConfig::Sdk) return true;

	const auto strategy = content->find("rs");
	if (strategy != content->end() && strategy->is_number() && *strategy > 0)
		config.reportStrategy = ReportStrategy(JsonInteger(*content, "rs"));
	const std::string stopped = JsonText(*content, "__HIBERNATE__"); // up to this version
	if (!stopped.empty() && !IsOlder(stopped, sdkVersion)) config.statEnable = false;
	return true;
}

} // namespace stats
