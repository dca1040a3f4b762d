/*
 * Keeps the platform's crash capture supplied with a description of this run, turns the crash of
 * the last run into a stored one, and sends what is stored. UpdateContext serialises the context;
 * after a crash TakeLastCrash decodes it in the next run, has MakeCrashReport write the text and
 * gives the result to the store. Upload takes its packages from that store, one at a time. The
 * setters post their changes, so the fields they set change in the analytics queue and not in the
 * caller.
 */
#include "publisher/analytics/crash_reporter.h"

#include "platform/digest.h"
#include "platform/log.h"
#include "platform/text.h"
#include "publisher/analytics/analytics.h"

#include <algorithm>
#include <fmt/format.h>
#include <fstream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace analytics {

namespace {

constexpr int uploadCommand = 206;
constexpr std::size_t longestLog = 20'480;
constexpr const char* attachedLogFile = "crash_attach.log";
constexpr const char *lastTimeKey = "last_crash_time", *lastStackKey = "last_crash_stack";
constexpr std::size_t longestStack = 4000;

struct CrashList {
	std::vector<Crash> crashes;
	void Fields(auto& field) { field(0, crashes); }
};

std::string OrNil(const std::string& text) { return text.empty() ? "nil" : text; }

std::string ProcessName(int id) {
	std::ifstream file(fmt::format("/proc/{}/comm", id));
	std::string name;
	std::getline(file, name);
	return name;
}

// The device in one line; what isn't known stays empty.
std::string Memo(const Facts& facts, const CrashContext& before, float systemVersion) {
	return fmt::format("{}_{:f}_{}__{}__{}_{}___Apple_{}_____0_{}___{}_{}___{}_{}", facts.osVersion,
		systemVersion, facts.channel, before.gatewayIp, facts.openUdid, facts.hardwareAddress, facts.model,
		facts.diskGiB, facts.resolution, before.networkName, facts.country, facts.language);
}

} // namespace

// The store keeps this function and asks it anew each time, so a change of strategy or setting
// takes effect at the next question. It must not be asked during construction, because merges is
// declared after crashes and has no value yet. url is held by reference and has to outlive the
// reporter.
CrashReporter::CrashReporter(Analytics& analytics, const std::string& url)
	: HostUploader(analytics),
	  crashes(analytics,
		  [this] {
			  const bool serverDecides = strategy && this->analytics.strategy->useServer;
			  return serverDecides ? strategy->isMerging : merges;
		  }),
	  url(url) {}

void CrashReporter::SetExpMergeUpload(bool merge) {
	analytics.Post([this, merge] { merges = merge; });
}

void CrashReporter::SetCleanBeforeUpload(bool clean) {
	analytics.Post([this, clean] { cleanBeforeUpload = clean; });
}

void CrashReporter::SetSymbols(Symbols wanted) {
	analytics.Post([this, wanted] { symbols = wanted; });
}

void CrashReporter::SetExcludeShortNames(std::vector<std::string> images, bool saveAndUpload) {
	analytics.Post([this, images = std::move(images), saveAndUpload] {
		context.excludedImages = images;
		context.keepsExcluded = saveAndUpload;
		UpdateContext();
	});
}

void CrashReporter::SetAttachLog(std::string_view log) {
	// Cut and copied before posting, since the text behind the view may be gone when the task
	// runs.
	analytics.Post([this, log = Utf16Prefix(log, longestLog)] {
		context.attachedLog = log;
		UpdateContext();
	});
}

void CrashReporter::CleanCrashRecord() {
	analytics.Post([this] { crashes.Clear(); });
}

void CrashReporter::UpdateContext() {
	const auto facts = analytics.model.facts.Get();
	const DeviceUsage usage = analytics.platform.device.Measure();
	// If the link can't be read, the path stays empty and the report finds no image that is the
	// program.
	std::error_code unknown;
	context.programPath = fs::read_symlink("/proc/self/exe", unknown);
	context.processId = getpid();
	context.parentId = getppid();
	context.processName = ProcessName(context.processId);
	context.parentName = ProcessName(context.parentId);
	context.appVersion = facts->appVersion;
	context.osVersion = facts->osVersion;
	context.userId = facts->userId;
	context.guid = facts->guid;
	context.contact = facts->contact;
	context.networkName = facts->networkName;
	context.gatewayIp = facts->gatewayIp;
	context.serverTimeDelta = facts->serverTimeDelta.value_or(0);
	context.times = analytics.times;
	context.run = {float(usage.battery), float(usage.processor), std::int64_t(usage.freeMemory),
		std::int64_t(usage.freeDisk), -1};
	analytics.platform.crash.SetContext(AsText(ToTlv(context)));
}

double CrashReporter::GetLastCrashTime() const {
	return analytics.platform.sdkPreferences.Number(lastTimeKey);
}

std::string CrashReporter::GetCrashStack() const {
	return analytics.platform.sdkPreferences.Text(lastStackKey).value_or("");
}

void CrashReporter::TakeLastCrash() {
	if (analytics.model.isVersionChanged) {
		for (const char* key : {lastTimeKey, lastStackKey}) analytics.platform.sdkPreferences.Remove(key);
	}
	const auto last = analytics.platform.crash.last.Get();
	// Without a crash the flag stays as it is, so a later call can still take one. With one, only
	// the first call gets through; otherwise the crash would be counted and stored twice.
	if (!*last || std::exchange(isLastTaken, true)) return;
	CrashRecord record = **last;
	std::ranges::sort(record.threads, {}, &CrashThread::id); // the main thread is the first
	CrashContext before;
	try {
		before = FromTlv<CrashContext>(AsBytes(record.context));
	} catch (const TlvException&) {
		before = {}; // it crashed before there was one
	}
	const CrashReport report = MakeCrashReport(record, before, *analytics.model.facts.Get(), symbols);
	WriteFile(analytics.platform.folders.sdk / "last-crash.log", AsBytes(report.text), FileMode::OwnerOnly);
	// A crash before an update leaves only the text file. MakeCrash relies on this return, since
	// it puts the appVersion of the present run into the digest.
	if (analytics.model.isVersionChanged) return; // not this version's fault

	analytics.platform.sdkPreferences.SetNumber(lastTimeKey, record.time);
	analytics.platform.sdkPreferences.SetText(lastStackKey, Utf16Prefix(report.stack, longestStack));
	crashes.Raise(CrashCounter::Crashes);
	// With 1 entry only Crashes is raised, with 2 HandlerCrashes as well, with 3 or more all
	// three.
	if (record.entries > 1) crashes.Raise(CrashCounter::HandlerCrashes);
	if (record.entries > 2) crashes.Raise(CrashCounter::HandlerFailures);
	// One short name that the stack touches is enough. Such a crash doesn't set isLastCloseByCrash
	// even if it is stored, but its time and stack are already saved above.
	const bool isExcluded = std::ranges::any_of(before.excludedImages, [&](const std::string& image) {
		return std::ranges::find(report.images, image) != report.images.end();
	});
	isLastCloseByCrash = !isExcluded;
	if (isExcluded && !before.keepsExcluded) return;
	const auto stored = crashes.Add(MakeCrash(record, before, report));
	if (before.attachedLog.empty()) return;
	// With merging Add may have returned an older crash that stands for this one. The log replaces
	// the one held there, and as Add has already saved the crash, it has to be saved again.
	stored->File(attachedLogFile) = ToBytes(before.attachedLog);
	analytics.store.Save(*stored);
}

std::shared_ptr<Crash> CrashReporter::MakeCrash(
	const CrashRecord& record, const CrashContext& before, const CrashReport& report) const {
	const auto facts = analytics.model.facts.Get();
	auto crash = std::make_shared<Crash>();
	crash->time = std::int64_t(record.time * 1000);
	crash->exceptionType = report.type;
	crash->address = report.address;
	// The store takes crashes with equal hashes for repetitions. The fault's address stays out, so
	// the same frames with another address still match.
	crash->digest = Md5(facts->appId + facts->appVersion + facts->build + report.type + report.offsets);
	crash->hash = Hash32(crash->digest);
	crash->thread = std::to_string(report.thread);
	crash->callStack = OrNil(report.stack);
	crash->cause = OrNil(report.error);
	crash->program = report.program;
	crash->libraries = report.libraries;
	crash->run = before.run;
	crash->device.identifier = !before.guid.empty()       ? before.guid
							   : !facts->vendorId.empty() ? facts->vendorId
														  : facts->openUdid;
	crash->contact.userId = PercentEscape(OrNil(before.userId));
	crash->contact.other =
		PercentEscape(OrNil(facts->deviceName) + (before.contact.empty() ? "" : "#" + before.contact));
	// The semicolon is added after the escaping, so it isn't escaped itself.
	crash->contact.all = crash->contact.userId + ";" + crash->contact.other;
	crash->memo = Memo(*facts, before, analytics.model.systemVersion);
	crash->File("crash.log") = ToBytes(report.text);
	return crash;
}

std::optional<Package> CrashReporter::TakePackage(bool clean) {
	const bool isWiFi = analytics.platform.network.Kind() == NetworkKind::WiFi;
	Records records = crashes.FindUnsent(isWiFi ? 10 : 3);
	if (records.empty()) return {};
	// This run's log follows the one the first crash already holds, after a semicolon and a line
	// break. That happens before the records are cut to the package size, so the cut comes after
	// the growth.
	if (!context.attachedLog.empty()) {
		Bytes& file = static_cast<Crash&>(*records.front()).File(attachedLogFile);
		const std::string_view before = AsText(file);
		file = ToBytes(fmt::format("{}{}{}", before, before.empty() ? "" : ";\n", context.attachedLog));
		records.front()->storedSize = 0; // it has grown
	}
	records.resize(CountWithin(records, largestPackage));
	// Crashes settled here aren't sent again, even if the package doesn't arrive. Otherwise Upload
	// settles them on delivery.
	if (clean) crashes.Settle(records);
	CrashList list;
	for (const auto& record : records) list.crashes.push_back(static_cast<const Crash&>(*record));
	return Package{analytics.model.Package(uploadCommand, ToTlv(list)), std::move(records), clean};
}

void CrashReporter::UploadCrashes(std::function<void(bool)> done) {
	analytics.Post([this, done = std::move(done)] {
		Upload([this, done](bool succeeded) {
			if (done) analytics.platform.loop.Post([done, succeeded] { done(succeeded); });
		});
	});
}

void CrashReporter::Upload(const std::function<void(bool)>& done) {
	const auto package = isUploading ? std::nullopt : TakePackage(cleanBeforeUpload);
	// There is no package for one of two reasons: an upload is under way, which answers false, or
	// nothing waits, which answers true.
	if (!package) return done(!isUploading);
	crashes.Raise(CrashCounter::Uploads);
	isUploading = true;
	analytics.transport.Send({
		.request = package->request,
		.url = url,
		.onEnd =
			[this, package = *package, done](Outcome outcome, const ResponsePackage& answer) {
				// Cleared on failure too, or no later upload could start.
				isUploading = false;
				if (outcome != Outcome::Delivered) return done(false);
				analytics.strategies.Apply(answer, StrategyQuery::Crashes);
				if (!package.isSettled) crashes.Settle(package.records);
				int count = 0;
				// A count above 1 includes one occurrence that was sent before: 1 adds 1, and 3
				// adds 2. With merging, Settle has to come first, as it turns the 0 of a crash
				// from today into 1.
				for (const auto& crash : package.records) count += crash->count - (crash->count > 1);
				crashes.Raise(CrashCounter::Uploaded, count);
				crashes.Raise(CrashCounter::SuccessfulUploads);
				done(true);
			},
	});
}

} // namespace analytics
