/*
 * Talks to the Pixtal app by opening URLs. Messages travel as a record that is put into the store
 * under the application id, and the URL merely announces it; payments, and logins from iOS 7 on,
 * fit into the URL's query. What comes back enters through HandleOpenURL, which tries the login
 * and payment forms before it looks for a record, and goes on to the delegate. RegisterApp has to
 * come first, because the id is part of the outgoing URLs and of the check on incoming ones.
 */
#include "publisher/share/px_api.h"

#include "platform/text.h"
#include "publisher/share/device_info.h"

#include <charconv>
#include <fmt/format.h>
#include <map>

namespace share {

namespace {

// An absent text becomes an empty value, so its key still appears in the query.
std::string Escape(const Text& text) { return PercentEscape(text.value_or(""), "!*'();:@&=+$,/?%#[]"); }

// The texts stand as they came: nothing is decoded, and a second "=" ends a value.
class UrlParams {
public:
	explicit UrlParams(std::string_view url) {
		// The fragment goes first, or it would end up in the last value.
		url = url.substr(0, url.find('#'));
		if (const std::size_t query = url.find('?'); query != url.npos) {
			for (const std::string& piece : Split(url.substr(query + 1), '&')) {
				const auto parts = Split(piece, '=');
				// A piece without "=" is dropped, and of a repeated key the last value stays.
				if (parts.size() > 1) params[parts[0]] = parts[1];
			}
		}
	}
	Text operator[](const char* key) const {
		const auto found = params.find(key);
		return found == params.end() ? Text() : found->second;
	}

private:
	std::map<std::string, std::string> params;
};

} // namespace

bool PXApi::RegisterApp(const std::string& id, const Text& description) {
	if (id.empty()) return false;
	// Kept even if the registration below returns false, so later calls don't depend on its
	// result.
	appID = id;
	return QuorlApiRegister(platform).RegisterApp(id, description);
}

bool PXApi::IsPXAppInstalled() const { return !appID.empty() && platform.urls.CanOpen("dorvan://"); }
bool PXApi::IsPXAppSupportApi() const { return platform.urls.CanOpen("pixtal://"); }

std::string PXApi::GetPXAppInstallUrl() const { return platform.application.Setting("pixtal.storePage"); }

bool PXApi::OpenPXApp() { return Open(""); }

bool PXApi::Open(const std::string& command) {
	if (appID.empty()) return false;
	// The account serves for one answer. SendReq and SendResp copy it into their record before
	// they come here, and it is gone even if the URL can't be opened.
	conversationAccount.reset();
	return platform.urls.Open(fmt::format("dorvan://app/{}/{}", appID, command));
}

bool PXApi::SendReq(const PXRequest& request) {
	if (const auto* pay = std::get_if<PayReq>(&request)) return Pay(*pay);
	const auto* auth = std::get_if<SendAuthReq>(&request);
	if (auth && IsiOS7plus(platform.device)) return Auth(*auth);
	AppCommunicateData record;
	record.conversationAccount = conversationAccount;
	// The order matters: content that fails its checks is never stored, and the app is opened only
	// once the record is there for it.
	return record.ReqToData(request) && store.SetAppCommunicateData(record, appID) && Open("sendreq/?");
}

bool PXApi::SendResp(const PXResponse& response) {
	AppCommunicateData record;
	record.conversationAccount = conversationAccount;
	// This and the result must be set before RespToData, whose InitCommonField copies both into
	// the property list.
	record.returnFromApp = true;
	record.result = std::visit([](const BaseResp& any) { return any.errCode; }, response);
	return record.RespToData(response) && store.SetAppCommunicateData(record, appID) && Open("sendresp/?");
}

bool PXApi::Auth(const SendAuthReq& auth) {
	if (auth.scope.value_or("").empty()) return false;
	return Open(fmt::format("auth/?scope={}&state={}", Escape(auth.scope), Escape(auth.state)));
}

bool PXApi::Pay(const PayReq& pay) {
	for (const Text& text : {pay.package, pay.partnerId, pay.prepayId, pay.sign, pay.nonceStr}) {
		if (text.value_or("").empty()) return false;
	}
	return Open(
		fmt::format("pay/?nonceStr={}&package={}&partnerId={}&prepayId={}&timeStamp={}&sign={}&signType=SHA1",
			Escape(pay.nonceStr), Escape(pay.package), Escape(pay.partnerId), Escape(pay.prepayId),
			pay.timeStamp, Escape(pay.sign)));
}

// Desktops may hand a scheme over in lower case.
bool PXApi::IsAppOpenUrl(std::string_view url, std::string_view rest) const {
	if (appID.empty() || Lower(url.substr(0, appID.size())) != Lower(appID)) return false;
	// The id may differ in case, the rest may not. With an empty rest, whatever follows "://"
	// passes.
	return url.substr(appID.size()).starts_with("://" + std::string(rest));
}

bool PXApi::HandleOpenURL(std::string_view url, PXApiDelegate& delegate) {
	// These come first because the plain check below accepts their URLs too and would look for a
	// record that they don't have.
	if (HandleAuthOpenUrl(url, delegate) || HandlePayOpenUrl(url, delegate)) return true;
	if (!IsAppOpenUrl(url)) return false;
	const auto record = store.TakeAppCommunicateData(appID);
	if (!record) return false;
	// Set before the delegate is called, so that an answer sent from within OnReq already carries
	// it.
	conversationAccount = record->conversationAccount;
	const auto request = record->DataToReq();
	const auto response = record->DataToResp();
	if (request) delegate.OnReq(*request);
	if (response) delegate.OnResp(*response);
	// A message that isn't for this application; nothing else is refused.
	return request || record->command != AppCommunicateData::MediaMessageCommand;
}

bool PXApi::HandleAuthOpenUrl(std::string_view url, PXApiDelegate& delegate) const {
	if (!IsAppOpenUrl(url, "oauth")) return false;
	const UrlParams params(url);
	SendAuthResp answer;
	answer.code = params["code"];
	// Three outcomes: no code is an error, "authdeny" is a refusal and must not reach the delegate
	// as a code, and anything else is passed on with errCode at its default.
	if (!answer.code) {
		answer.errCode = -1;
	} else if (answer.code == "authdeny") {
		answer.errCode = -4;
		answer.code.reset();
	}
	answer.errStr = params["reason"];
	answer.state = params["state"];
	delegate.OnResp(answer);
	return true;
}

bool PXApi::HandlePayOpenUrl(std::string_view url, PXApiDelegate& delegate) const {
	constexpr std::string_view path = "pay/";
	// The 3 stands for "://". A URL that ends right after "pay/" is no payment answer and is left
	// to the record handling.
	if (!IsAppOpenUrl(url, path) || url.size() == appID.size() + 3 + path.size()) return false;
	const UrlParams params(url);
	PayResp answer;
	answer.returnKey = params["returnKey"];
	const std::string code = params["ret"].value_or("");
	// A missing or unreadable "ret" leaves errCode at its default.
	std::from_chars(code.data(), code.data() + code.size(), answer.errCode);
	answer.errStr = params["notifyStr"];
	delegate.OnResp(answer);
	return true;
}

} // namespace share
