#pragma once

#include "publisher/analytics/analytics.h"
#include "publisher/analytics/crash_module.h"
#include "publisher/analytics/event_module.h"
#include "publisher/analytics/speed_module.h"
#include "publisher/analytics/traffic_meter.h"

#include <filesystem>
#include <functional>
#include <string>

namespace analytics {

// All that a host needs of the SDK: it starts it once, tells it who the user is and what he does. It lives
// and dies on the main thread; any thread may call, and no call waits for disk or network. Answers and
// notices come on the main loop.
class AnalyticsInterface {
public:
	explicit AnalyticsInterface(Platform& platform) : core(platform) {}
	~AnalyticsInterface() { core.Stop(); }

	// These count before the start.
	void SetSynchServerTimerDelay(int seconds); // until the server is first asked, if its strategy is known
	void EnableModuleFunctionBeforeServerStrategy(bool enable);
	void EnableNetFlowRecord(bool enable);
	void SetAnalyticsServer(std::string url);

	// The start; false when there was one. An empty text is unknown.
	bool EnableAnalytics(std::string userId = {}, std::string gatewayIp = {});
	bool EnableAnalyticsWithoutNetwork(std::string userId = {}, std::string gatewayIp = {});
	Status GetSDKStatus() const { return core.GetStatus(); }
	void SetMeasuring(bool on) { core.SetMeasuring(on); } // at any time, as the player wishes

	// False before the start, and when nothing changes.
	bool EnableCrashReport(bool enable) { return Switch(crashes, enable); }
	bool EnableEventRecord(bool enable) { return Switch(events, enable); }
	bool EnableSpeedTrack(bool enable) { return Switch(speed, enable); }

	// Moves the records' store to another folder.
	void SetDBPath(std::filesystem::path folder, std::function<void(std::optional<Error>)> done = {});

	// Who reports. An empty text makes it unknown.
	void SetAppKey(std::string key) { Set(&Facts::appId, std::move(key), "unknown"); }
	void SetGUID(std::string guid) { Set(&Facts::guid, std::move(guid), "unknown"); }
	void SetUserId(std::string id) { Set(&Facts::userId, std::move(id), "10000"); }
	void SetGameCPAppId(std::string id) { Set(&Facts::gameAppId, std::move(id), "unknown"); }
	void SetUserDefinedId(std::string id) { Set(&Facts::userDefinedId, std::move(id), "unknown"); }
	void SetDRALT(std::string id) { Set(&Facts::deviceId, std::move(id), "unknown"); }
	void SetChannelId(std::string id) { Set(&Facts::channel, std::move(id), "unknown"); }

	// The same; an empty text changes nothing.
	void SetAppId(std::string id) { Set(&Facts::hostAppId, std::move(id)); }
	void SetContact(std::string contact) { Set(&Facts::contact, std::move(contact)); }
	void SetBundleId(const std::string& id);
	void SetBundleVersion(std::string version) { Set(&Facts::appVersion, std::move(version)); }
	void SetGatewayIp(std::string address) { Set(&Facts::gatewayIp, std::move(address)); }

	// What the user does. The second way is faster; merged events of one name are sent as one. False while
	// events are off, and when there is no room for another.
	bool OnUserAction(Action action) { return events.Record(std::move(action), Delivery::Stored); }
	bool OnDirectUserAction(Action action) { return events.Record(std::move(action), Delivery::RealTime); }
	bool OnMergeUserAction(Action action) {
		return events.Record(std::move(action), Delivery::Stored, Folding::ByName);
	}
	bool OnMergeRealTimeUserAction(Action action) {
		return events.Record(std::move(action), Delivery::RealTime, Folding::ByName);
	}
	bool OnLogin(Action action = {}) { return OnDirectUserAction(Named("login", std::move(action))); }
	bool OnUploadPicture(Action action = {}) {
		return OnDirectUserAction(Named("uploadpicture", std::move(action)));
	}
	bool OnWriteBlog(Action action = {}) { return OnDirectUserAction(Named("writeblog", std::move(action))); }
	bool OnStart(Action action = {}) { return OnUserAction(Named("start", std::move(action))); }
	bool OnWrite(Action action = {}) { return OnUserAction(Named("write", std::move(action))); }
	bool OnRefresh(Action action = {}) { return OnUserAction(Named("refresh", std::move(action))); }
	bool OnRender(Action action = {}) { return OnUserAction(Named("render", std::move(action))); }

	// When real-time events leave. Values out of range are ignored.
	void SetRealTimeEventUploadMaxCount(int events) { this->events.realTime.SetHostCount(events); }
	void SetRealTimeEventUploadDuration(int minutes);
	void SetUserRealEventDurationSecond(int seconds) { events.realTime.SetHostInterval(seconds); }

	// Packets for a host that sends them itself; null, or false, where the SDK has a network of its own.
	HostUploader* GetMixDataUploader() { return ForHost(core.uploader); }
	HostUploader* GetRealTimeEventDataUploader() { return ForHost(events.realTime); }
	HostUploader* GetCrashDataUploader() { return ForHost(crashes.reporter); }
	bool RegisterMixDataUploadNotifier(Fn reachMaxsize);
	bool RegisterRealTimeEventDataUploadNotifier(Fn reachMaxsize);
	bool SetStrategyForMaxPkgSize(int packageSize, int storeLimit);
	void SetCleanBeforeMixUpload(bool clean);
	// Where it has one: asked before every request, on the SDK's thread.
	bool RegisterUploadConfirmer(std::function<bool()> confirmUpload);

	// Measures how fast these answer. False without any that can be read.
	bool TestSpeedIp(const std::vector<std::string>& addresses); // "address:port"
	bool TestSpeedDomain(const std::vector<std::string>& urls);
	bool TestSpeedHost(const std::vector<std::string>& pages); // "host;address;port;page", escaped
	void SetDayMaxSpeedTrackCount(int runs);

	// Bytes that the SDK sent without Wi-Fi.
	std::int64_t GetCurrentMonthTotalNetFlow() const { return traffic.Sent(Period::Month); }
	std::int64_t GetTodayUsedNetFlow() const { return traffic.Sent(Period::Day); }
	void CleanNetFlowData() { traffic.Clear(); }
	void SetDayMaxUpFlow(int bytes) { traffic.SetDayLimit(bytes); }

	CrashReporter& Crashes() { return crashes.reporter; } // how they are reported
	const CrashReporter& Crashes() const { return crashes.reporter; }

private:
	bool Enable(WorkType type, std::string userId, std::string gatewayIp, std::vector<Module*> modules);
	bool Switch(Module& module, bool enable);
	void Set(std::string Facts::*fact, std::string value, const char* otherwise = "");
	static Action Named(const char* name, Action action);
	bool Test(const std::vector<std::string>& texts, std::optional<SpeedTarget> (*parse)(const std::string&));
	bool IsHostUploading() const { return core.GetWorkType() == WorkType::HostUploads; }
	HostUploader* ForHost(HostUploader& uploader) { return IsHostUploading() ? &uploader : nullptr; }

	Analytics core;
	CrashModule crashes{core};
	EventModule events{core};
	TrafficMeter traffic{core, events};
	SpeedModule speed{core, events};
};

} // namespace analytics
