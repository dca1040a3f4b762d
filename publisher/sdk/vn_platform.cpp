/*
 * Joins login, sharing, purchases and reports for one game and answers through signals. Login goes
 * by a timer to BeginLogin, which asks the messenger or, where the game isn't set up for it, makes
 * a local login. Either way the record passes through Remember, which stores it, reports it and
 * wakes the payments, and then through EndLogin, which raises the signal. RefreshToken shares
 * these steps except EndLogin. The login timer marks a login under way and isRefreshing a refresh;
 * the cancelling methods rely on both.
 */
#include "publisher/sdk/vn_platform.h"

#include "platform/digest.h"
#include "platform/log.h"

#include <fmt/format.h>

namespace {

constexpr const char* loginKey = "login";
constexpr const char *localTokenKey = "localAccessToken", *localIdKey = "localOpenId",
					 *localDigestKey = "localDigest";
constexpr const char* openIdKey = "current_openid";
constexpr const char* reportedOpenIdKey = "currentReportOpenId";
constexpr const char* unmeasuredKey = "unmeasured";

// None for players who logged in elsewhere, or locally.
std::optional<std::string> OpenIdAt(ShareTarget target, const std::optional<LoginDataRecord>& login) {
	// The cast works because ShareTarget is numbered like LoginKind. Someone logged in at ZQ who
	// shares to Pixtal yields none, as his id means nothing there.
	const bool isKnown = login && login->loginType == NameOf(LoginKind(target)) && login->pf != "local";
	return isKnown ? std::optional(login->openID) : std::nullopt;
}

// What reports tell of a login.
analytics::Params LoginParams(Platform& platform, const std::string& openId, LoginKind kind) {
	analytics::Params params = analytics::CreateAppLaunchEventParam(platform, openId);
	// Whatever is not one of the two messengers, a guest included, is reported as "None".
	params["loginType"] = kind == LoginKind::ZQ ? "ZQ" : kind == LoginKind::Pixtal ? "Dorvan" : "None";
	return params;
}

} // namespace

VNPlatform::VNPlatform(Platform& platform)
	: platform(platform),
	  opened(platform.urls.opened.Connect([this](const std::string& url) { HandleOpenURL(url); })),
	  reports(platform), payment(platform, [this] { return Payer(); },
							 {purchaseSucceeded, purchaseFailed, purchaseDeliveredLate, purchaseRefusedLate,
								 purchaseRestored, presentsTold}) {
	const std::string user = platform.sdkPreferences.Text(openIdKey).value_or("");
	// The player's stored choice is set before analytics are enabled, so that it holds from their
	// start.
	reports.SetMeasuring(IsMeasuring());
	if (!platform.application.Setting("analytics.host").empty()) {
		reports.EnableAnalytics(user);
	} else if (reports.EnableAnalyticsWithoutNetwork(user)) {
		reports.EnableEventRecord(false); // nobody would ever fetch them
	}
	// This has to come before the messengers are made: they get a pointer to the statistics, or
	// null if none were started.
	StartStatistics();
	messengers.emplace(
		platform, sharing, statistics ? &*statistics : nullptr, [this] { return Payer(); },
		MessengerLogin::Signals{notice, headImageScreen});
}

// They know the game by its id at one of the messengers.
void VNPlatform::StartStatistics() {
	const std::string zq = platform.application.Info("ZQAppID"),
					  pixtal = platform.application.Info("PXAppID");
	// Statistics need a host and at least one of the two ids.
	if (platform.application.Setting("stats.host").empty() || (zq.empty() && pixtal.empty())) return;
	statistics.emplace(platform);
	statistics->Configure([isAllowed = IsMeasuring()](stats::Config& config) {
		config.autoExceptionCaught = false;
		config.isAllowed = isAllowed;
	});
	// The ZQ id wins if both are there. An id "123" gives "Iqc123" for ZQ and "Ipx123" for Pixtal.
	statistics->StartWithAppkey(zq.empty() ? "Ipx" + pixtal : "Iqc" + zq, "1.1.0");
}

bool VNPlatform::CanMeasure() const {
	return statistics || !platform.application.Setting("analytics.host").empty();
}

// What is stored is the refusal, so SetMeasuring writes the opposite of its argument.
bool VNPlatform::IsMeasuring() const { return !platform.sdkPreferences.Flag(unmeasuredKey); }

void VNPlatform::SetMeasuring(bool on) {
	platform.sdkPreferences.SetFlag(unmeasuredKey, !on);
	platform.sdkPreferences.Save();
	reports.SetMeasuring(on);
	if (statistics) statistics->Configure([on](stats::Config& config) { config.isAllowed = on; });
}

bool VNPlatform::ReportEvent(const std::string& name, const std::string& text, analytics::Delivery delivery) {
	analytics::Action action{.name = name, .params = {{"evtBody", text}, {"loginType", loginType}}};
	return delivery == analytics::Delivery::RealTime ? reports.OnDirectUserAction(std::move(action))
													 : reports.OnUserAction(std::move(action));
}

std::string VNPlatform::LastCrash() const {
	const double time = reports.Crashes().GetLastCrashTime();
	// Without a crash time the text is empty. Otherwise the first line is the time, rounded to a
	// whole number, and the stack follows: 1234.6 becomes "1235".
	if (time <= 0) return {};
	return fmt::format("{:.0f}\n{}", time, reports.Crashes().GetCrashStack());
}

void VNPlatform::Later(Fn fn) {
	// The weak pointer tells whether this object still exists when the loop gets to the function;
	// if not, the function is dropped.
	platform.loop.Post([fn = std::move(fn), alive = std::weak_ptr(alive)] {
		if (!alive.expired()) fn();
	});
}

void VNPlatform::Login(LoginKind kind) {
	// Only one login or refresh may run, so whatever is open ends as cancelled before the new
	// login is planned.
	CancelLogin();
	CancelRefresh();
	// Even with no delay the timer counts as set, so CancelLogin can stop a login that has not yet
	// begun.
	login = platform.loop.After(0, [this, kind] { BeginLogin(kind); });
}

void VNPlatform::BeginLogin(LoginKind kind) {
	if (kind == LoginKind::None || !messengers->HasRoad(kind)) {
		// Cleared before the signals, so that a listener who calls Login doesn't cancel a login
		// that is already over.
		login = {};
		if (kind == LoginKind::None)
			loginFailed.Raise(LoginFailure::Failed);
		else
			EndLogin(LogInLocally(kind), kind);
		return;
	}
	const double patience = platform.application.NumberSetting("login.timeout", 300);
	// This takes the place of the starting timer and keeps the login marked as under way. When the
	// time is up, 300 seconds unless set otherwise, the player's login ends as cancelled.
	login = platform.loop.After(patience, [this] { CancelLogin(); });
	messengers->Login(kind, [this, kind](const LoginOutcome& outcome) {
		// The answer stops the timeout, which would otherwise cancel a login that is done.
		login = {};
		if (const auto* failure = std::get_if<LoginFailure>(&outcome)) {
			loginFailed.Raise(*failure);
			return;
		}
		const auto& record = std::get<LoginDataRecord>(outcome);
		// Stored before it is announced, so a listener that asks for LoginData gets the new
		// record.
		Remember(record, kind);
		EndLogin(record, kind);
	});
}

// Reached by real logins only. A refresh doesn't come here, so the statistics don't count it as a
// login.
void VNPlatform::EndLogin(const LoginDataRecord& record, LoginKind kind) {
	if (statistics) {
		stats::KPQ::Properties properties;
		for (const auto& [key, value] : LoginParams(platform, record.openID, kind))
			properties[key] = analytics::TextOf(value);
		statistics->ReportZQ(record.openID);
		statistics->TrackCustomKeyValueEvent("login", std::move(properties));
	}
	loginSucceeded.Raise(record);
}

void VNPlatform::CancelLogin() {
	// With no login under way there is nothing to answer, so no signal is raised and callers
	// needn't check first.
	if (!login.IsSet()) return;
	login = {};
	messengers->CancelLogin();
	// Raised from the loop, so that listeners don't run in the middle of Login or Logout.
	Later([this] { loginFailed.Raise(LoginFailure::Cancelled); });
}

// Its answer would take the place of the login that follows.
void VNPlatform::CancelRefresh() {
	// The flag is cleared while it is read, so a second call finds nothing to cancel and one
	// refresh gets one cancellation.
	if (!std::exchange(isRefreshing, false)) return;
	messengers->Cancel();
	Later([this] { loginDataFailed.Raise(LoginFailure::Cancelled); });
}

std::string VNPlatform::LocalAccount::Digest() const { return Md5(id + "|" + token); }

// The account and its token belong to the installation: the server knows the player by them for good. They
// lie in two files, each with a digest, so that damage to one of them costs nothing.
VNPlatform::LocalAccount VNPlatform::FindLocalAccount() const {
	const std::string usualId = "local-" + platform.device.installationId;
	const auto read = [&](const Preferences& file) {
		return LocalAccount{file.Text(localIdKey).value_or(usualId), file.Text(localTokenKey).value_or("")};
	};
	for (const Preferences* file : {&platform.identity, &platform.credentials}) {
		// A file without a digest doesn't match either, as an empty optional equals no text. The
		// id and the token are taken from the same file, not mixed from both.
		if (const LocalAccount account = read(*file); file->Text(localDigestKey) == account.Digest())
			return account;
	}
	// Files of earlier versions have no digest.
	if (const LocalAccount account = read(platform.identity); !account.token.empty()) return account;
	// The last stored login, if it was a local one, holds the same id and token and can stand in
	// for the files.
	const auto last = LoginData();
	if (last && last->pf == "local") return {last->openID, last->accessToken};
	// Nothing was found, so a new token is made. LogInLocally writes it to both files, where the
	// next call finds it.
	return {usualId, RandomHex(16)};
}

LoginDataRecord VNPlatform::LogInLocally(LoginKind kind) {
	const LocalAccount account = FindLocalAccount();
	// Both files are written each time, which also mends the one that was damaged or had no
	// digest.
	for (Preferences* file : {&platform.identity, &platform.credentials}) {
		file->SetText(localIdKey, account.id);
		file->SetText(localTokenKey, account.token);
		file->SetText(localDigestKey, account.Digest());
	}
	LoginDataRecord record;
	record.loginType = NameOf(kind);
	record.openID = account.id;
	record.accessToken = account.token;
	// The mark "local" in pf is what OpenIdAt and FindLocalAccount recognise such a login by.
	record.pf = record.pfKey = record.channelID = "local";
	record.sessionID = record.sessionType = "local";
	// Only the identity file is saved here; Remember saves the credentials together with the
	// login.
	platform.identity.Save();
	Remember(record, kind);
	return record;
}

void VNPlatform::Remember(const LoginDataRecord& record, LoginKind kind) {
	// With no id stored yet, the record is compared with itself, so a first login doesn't count as
	// a change of player.
	const bool isAnother = platform.sdkPreferences.Text(openIdKey).value_or(record.openID) != record.openID;
	if (isAnother && platform.web) platform.web->Forget(); // what pages know of the one before
	platform.credentials.SetText(loginKey, record.ToText());
	platform.sdkPreferences.SetText(openIdKey, record.openID);
	// Before the preferences are saved, because it may note the reported id in them.
	ReportLogin(record.openID, kind);
	platform.credentials.Save();
	platform.sdkPreferences.Save();
	payment.Welcome();
}

// Once for each player who follows another.
void VNPlatform::ReportLogin(const std::string& openId, LoginKind kind) {
	// Logins by A, A, B and A give three reports: the second is skipped because A is still the one
	// noted, the last isn't because B came between.
	if (platform.sdkPreferences.Text(reportedOpenIdKey) == openId) return;
	reports.SetUserId(openId);
	const analytics::Params params = LoginParams(platform, openId, kind);
	if (!reports.OnDirectUserAction({.name = "vnLogin", .params = params})) return; // then at the next login
	reports.OnLogin({.params = params});
	platform.sdkPreferences.SetText(reportedOpenIdKey, openId);
}

// The kind doesn't matter: whoever is logged in is logged out. The current open id stays, so
// Remember can tell whether another player follows, and so does the local account, which the next
// local login finds again.
void VNPlatform::Logout(LoginKind) {
	CancelLogin();
	CancelRefresh();
	messengers->Logout();
	platform.credentials.Remove(loginKey);
	platform.credentials.Save();
	if (platform.web) platform.web->Forget(); // or the login's page would know him at once
}

void VNPlatform::RequestLoginData() {
	const auto record = LoginData();
	// The stored name is turned back into a kind. A name other than the two messengers' is treated
	// as a guest.
	RefreshToken(!record                         ? LoginKind::None
				 : record->loginType == "ZQ"     ? LoginKind::ZQ
				 : record->loginType == "Pixtal" ? LoginKind::Pixtal
												 : LoginKind::Guest);
}

void VNPlatform::RefreshToken(LoginKind kind) {
	Later([this, kind] {
		// Checked when the loop gets here, not at the call, since a login may have started in
		// between. A refresh beside it could overwrite the new login.
		if (kind == LoginKind::None || login.IsSet()) {
			loginDataFailed.Raise(LoginFailure::Failed);
			return;
		}
		if (!messengers->HasRoad(kind)) {
			// A local account has no server to ask; logging in again stores it and gives back the
			// same id and token.
			loginDataReceived.Raise(LogInLocally(kind));
			return;
		}
		isRefreshing = true;
		messengers->Refresh(kind, [this, kind](const LoginOutcome& outcome) {
			// Cleared before the signals, or a listener that starts a login would have this
			// finished refresh cancelled and answered twice.
			isRefreshing = false;
			if (const auto* failure = std::get_if<LoginFailure>(&outcome)) {
				loginDataFailed.Raise(*failure);
				return;
			}
			const auto& record = std::get<LoginDataRecord>(outcome);
			// The refreshed record replaces the stored one, so payments and later calls of Token
			// use its values.
			Remember(record, kind);
			loginDataReceived.Raise(record);
		});
	});
}

std::optional<LoginDataRecord> VNPlatform::LoginData() const {
	const auto text = platform.credentials.Text(loginKey);
	return text ? std::optional(LoginDataRecord(*text)) : std::nullopt;
}

void VNPlatform::SetPayer(std::optional<LoginDataRecord> login) {
	// Taking away a payer who isn't there changes nothing, so the payments aren't woken for it.
	if (!payer && !login) return;
	payer = std::move(login);
	payment.Welcome();
}

std::optional<PaymentInfo> VNPlatform::GetPaymentInfo() const {
	const auto record = LoginData();
	if (!record) return {};
	return PaymentInfo{record->openID, record->accessToken, record->pf, record->pfKey, record->payToken,
		record->channelID, record->sessionID, record->sessionType};
}

std::optional<std::string> VNPlatform::Token() const {
	const auto record = LoginData();
	return record ? std::optional(record->accessToken) : std::nullopt;
}

bool VNPlatform::IsAppInstalled(LoginKind kind) const {
	// The cast below is meant for these two kinds only; the others have no ShareTarget.
	if (kind != LoginKind::ZQ && kind != LoginKind::Pixtal) return false;
	return sharing.IsInstalled(ShareTarget(kind));
}

void VNPlatform::ShareLink(
	ShareTarget target, const SharedTexts& texts, const std::string& url, ByteView picture) {
	// Set anew for each share, also to none, so that the id of an earlier player or target doesn't
	// linger.
	sharing.openId = OpenIdAt(target, Payer());
	sharing.ShareLink(target, texts, url, picture);
}

void VNPlatform::ShareImage(ShareTarget target, const SharedTexts& texts, ByteView picture) {
	sharing.openId = OpenIdAt(target, Payer());
	sharing.ShareImage(target, texts, picture);
}

bool VNPlatform::HandleOpenURL(const std::string& url) {
	// Sharing is asked first; the login gets only what neither app's parser has taken.
	return sharing.HandleOpenURL(url) || messengers->HandleOpenURL(url);
}

void VNPlatform::RequestFriendProfiles(std::function<void(std::vector<PublisherProfile>)> done) {
	// The request starts from the loop, so done isn't called before this method has returned.
	Later([this, done = std::move(done)] { messengers->RequestFriendProfiles(done); });
}

void VNPlatform::RequestOwnProfile(std::function<void(PublisherProfile)> done) {
	Later([this, done = std::move(done)] { messengers->RequestOwnProfile(done); });
}

void VNPlatform::DownloadImages(std::vector<std::string> urls, std::vector<std::string> paths) {
	downloads.clear(); // a new list replaces an unfinished one
	// Addresses and paths belong together by position. With three addresses and two paths, the
	// third address is ignored.
	for (std::size_t i = 0; i < std::min(urls.size(), paths.size()); ++i) {
		HttpRequest request{.url = urls[i], .saveTo = paths[i]};
		downloads.push_back(
			platform.http.Fetch(std::move(request), [this, path = paths[i]](HttpAnswer answer) {
				// A failed picture is only logged and raises no signal; the other downloads go on.
				if (answer.error || answer.head.status != 200)
					return Log("A friend's picture could not be loaded");
				const std::filesystem::path file = path;
				// Folder and name are told apart: "/friends/7.png" gives "/friends" and "7.png".
				imageDownloaded.Raise(file.parent_path(), file.filename());
			}));
	}
}
