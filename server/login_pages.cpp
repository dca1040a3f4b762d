/*
 * Serves the pages and calls by which the game logs a player in, without storing names or
 * passwords. An openid is the name in hexadecimal digits, and its token an HMAC of openid and
 * password, so the same login gives the same token as long as `login.key` stays. ShowForm passes
 * the game's parameters through the form to m_login, which sends openid and token back through the
 * address that Back builds. The other calls give nicknames, friends and pictures, mostly worked
 * out from the openid alone.
 */
#include "server/login_pages.h"

#include "platform/digest.h"
#include "platform/files.h"
#include "platform/image.h"
#include "platform/json.h"
#include "platform/text.h"
#include "server/html.h"

#include <cmath>
#include <fmt/format.h>
#include <httplib.h>
#include <stdexcept>

using httplib::Request;
using httplib::Response;

namespace {

// A pattern for fmt, so the braces of the style sheet are doubled. {0} goes into the head and {1}
// into the body; fmt escapes nothing, so what is filled in must already be HTML.
constexpr const char* page = R"(<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Log in</title>{0}
<style>
body {{ margin: 0; min-height: 100vh; display: grid; place-items: center; background: #1d2440;
	font: 17px/1.5 Quicksand, "Segoe UI", sans-serif; color: #2a2f45; }}
main {{ box-sizing: border-box; width: min(24rem, 100vw - 1.5rem); padding: 1.25rem 1.5rem; border-radius: 1rem;
	background: #fff; box-shadow: 0 1rem 3rem #0008; }}
h1 {{ margin: 0 0 .25rem; font-size: 1.5rem; }}
p {{ margin: 0 0 1rem; color: #5d6480; font-size: .9rem; }}
label {{ display: block; margin-bottom: .75rem; font-weight: 600; }}
input {{ box-sizing: border-box; width: 100%; margin-top: .25rem; padding: .5rem .75rem; font: inherit;
	border: 1px solid #b9bfd6; border-radius: .5rem; }}
.button {{ display: block; box-sizing: border-box; width: 100%; margin-top: .75rem; padding: .6rem;
	border: 0; border-radius: .5rem; background: #3c56c8; color: #fff; font: inherit; font-weight: 600;
	text-align: center; text-decoration: none; cursor: pointer; }}
.quiet {{ background: none; color: #3c56c8; }}
</style></head><body><main>{1}</main></body></html>
)";

// The action is relative: from /oauth2.0/m_authorize it leads to /oauth2.0/m_login, and it still
// does when m_login itself shows the form again.
constexpr const char* form = R"(<h1>Log in to play</h1>
<p>A new name makes a new account.</p>
<form method="post" action="m_login">{0}
<label>Name<input name="name" maxlength="24" required autofocus autocomplete="username"></label>
<label>Password<input name="password" type="password" maxlength="64" required autocomplete="current-password"></label>
<button class="button">Log in</button>
<a class="button quiet" href="{1}">Not now</a></form>)";

constexpr const char* farewell = R"(<h1>Welcome, {0}!</h1>
<p>The game goes on by itself. You can close this page.</p>
<a class="button" href="{1}">Back to the game</a>)";

constexpr const char* html = "text/html; charset=utf-8";
constexpr const char* json = "application/json; charset=utf-8";
constexpr std::string_view account = "web-"; // then the name in hexadecimal digits
// In seconds, 7776000, as the game is told in `expires_in`.
constexpr int lifetime = 90 * 24 * 3600;

// The scheme of the game that asked.
std::string OwnScheme(const Request& request) {
	return "vantrel" + request.get_param_value("client_id") + "://";
}

// A page inside the game is seen by nobody else.
bool IsInGame(const Request& request) {
	return request.get_param_value("redirect_uri").starts_with("auth://");
}

// Only to the game that asked, never to another page.
std::string Back(const Request& request, const std::string& answer) {
	const std::string target = request.get_param_value("redirect_uri"), own = OwnScheme(request);
	if (!IsInGame(request) && !target.starts_with(own)) return {};
	// The client_id comes from the request and is part of this scheme, so one with quotes, angle
	// brackets or spaces is turned down.
	if (own.find_first_of("\"'<> ") != own.npos) return {};
	return target + "#serial=" + PercentEscapeAll(request.get_param_value("serial")) + "&" + answer;
}

// As the game undoes it with the key that it sent; without one it stays plain.
std::string Scrambled(std::string token, const std::string& key) {
	// The key is repeated over the token, and the same step undoes it. The result may hold
	// unprintable bytes, hence the digits: token "0a" with key "A" gives 7120.
	if (key.empty()) return token;
	for (std::size_t i = 0; i < token.size(); ++i) token[i] ^= key[i % key.size()];
	return ToHex(AsBytes(token));
}

// Undoes what m_login does: web-416e6e gives Ann. Without the prefix the name is empty, by which
// the list of friends leaves such accounts out.
std::string NameIn(const std::string& openId) {
	if (!openId.starts_with(account)) return {};
	return std::string(AsText(FromHex(std::string_view(openId).substr(account.size()))));
}

// Somebody's picture: two eyes and a smile on a colour of his own.
Image DrawFace(const std::string& name) {
	constexpr int side = 100;
	Image face{side, side};
	// From the name alone, so the same name has the same colour each time.
	const std::uint32_t colour = Hash32(name);
	for (int i = 0; i < side * side; ++i) {
		// Measured from the middle, with y growing downwards.
		const float x = float(i % side) - side / 2, y = float(i / side) - side / 2;
		// The absolute value mirrors one eye to both sides: discs of radius 6 around (-16, -10)
		// and (16, -10).
		const bool isEye = std::hypot(std::abs(x) - 16, y + 10) < 6;
		// A ring of radius 24 around (0, 4), of which only the part below y = 8 is drawn, which
		// makes the smile.
		const bool isMouth = y > 8 && std::abs(std::hypot(x, y - 4) - 24) < 3;
		// Each channel takes its own byte of the hash and lands between 130 and 255, so the
		// features at 40 stand out on any colour.
		for (const int shift : {0, 8, 16})
			face.pixels.push_back(isEye || isMouth ? 40 : 130 + (colour >> shift) % 126);
		face.pixels.push_back(255);
	}
	return face;
}

// Uses the host by which the client reached this server, since that is an address it can reach
// again.
std::string FaceUrl(const Request& request, const std::string& openId) {
	return "http://" + request.get_header_value("Host") + "/face/" + openId;
}

void ShowForm(const Request& request, Response& response) {
	std::string refused = Back(request, "error=access_denied");
	// Inside the game, "Not now" leads to the game's own cancel address instead of the redirect
	// with an error.
	if (!refused.empty() && IsInGame(request)) refused = OwnScheme(request) + "cancel";
	if (refused.empty()) {
		response.status = 400;
		return response.set_content("This page belongs to a game.", "text/plain");
	}
	std::string kept;
	// The form's post knows only its own fields, so these travel along hidden. m_login needs the
	// first three for Back and the last to scramble the token.
	for (const char* name : {"client_id", "redirect_uri", "serial", "token_key"})
		kept += fmt::format(
			R"(<input type="hidden" name="{}" value="{}">)", name, EscapeHtml(request.get_param_value(name)));
	response.set_content(fmt::format(page, "", fmt::format(form, kept, EscapeHtml(refused))), html);
}

} // namespace

// Tokens depend on this key: with another one, every token given out before stops matching. So it
// is made once and read again at later starts.
LoginPages::LoginPages(const std::filesystem::path& data) : faces(data / "faces") {
	const auto file = data / "login.key";
	key = ReadTextFile(file).value_or("");
	if (!key.empty()) return;
	key = RandomHex(32);
	// A key that couldn't be kept would be gone at the next start, so this one isn't used at all.
	if (!WriteFile(file, AsBytes(key), FileMode::OwnerOnly))
		throw std::runtime_error("Cannot write " + file.string());
}

// An openid made by m_login contains no colon, so the first one marks where the password begins,
// even if the password has colons too.
std::string LoginPages::Token(const std::string& openId, const std::string& password) const {
	return HmacSha256(key, openId + ":" + password);
}

// Named in digits, whatever somebody calls himself.
std::filesystem::path LoginPages::Face(const std::string& openId) const {
	return faces / (Sha256(AsBytes(openId)) + ".png");
}

// The handlers keep `this`, so this object must outlive the server's use of them.
void LoginPages::Serve(httplib::Server& http, Knows knows, Accounts accounts) const {
	http.Get("/oauth2.0/m_authorize", ShowForm);
	http.Post("/oauth2.0/m_login", [this](const Request& request, Response& response) {
		const std::string name = request.get_param_value("name");
		const std::string openId = std::string(account) + ToHex(AsBytes(name));
		const std::string token = Token(openId, request.get_param_value("password"));
		const std::string back = Back(request,
			fmt::format("openid={}&pay_token={}&expires_in={}&access_token={}", openId, token.substr(0, 16),
				lifetime, Scrambled(token, request.get_param_value("token_key"))));
		// An empty name brings the form back. Without a valid target ShowForm answers 400 instead.
		if (back.empty() || name.empty()) return ShowForm(request, response);
		// Stands in two attributes, the refresh that returns to the game by itself and the link
		// for a browser that doesn't follow it.
		const std::string target = EscapeHtml(back);
		response.set_content(
			fmt::format(page, fmt::format(R"(<meta http-equiv="refresh" content="0;url={}">)", target),
				fmt::format(farewell, EscapeHtml(name), target)),
			html);
	});

	http.Get("/user/get_simple_userinfo", [](const Request& request, Response& response) {
		const std::string openId = request.get_param_value("openid");
		response.set_content(WriteJson({{"ret", 0}, {"nickname", PercentEscapeAll(NameIn(openId))},
								 {"figureurl", FaceUrl(request, openId)}}),
			json);
	});
	http.Post("/user/set_user_face", [this, knows](const Request& request, Response& response) {
		constexpr std::size_t largest = 1 << 20;
		constexpr int loginOver = 100015, badPicture = 1;
		const auto field = [&](const char* name) { return request.get_file_value(name).content; };
		const std::string openId = field("openid"), picture = field("picture");
		// The size is tested first, so nothing above 1048576 bytes is decoded.
		const auto image = picture.size() <= largest ? DecodeImage(AsBytes(picture)) : std::nullopt;
		// The order matters: the file is written only for a known login and a picture that could
		// be decoded. It is encoded anew because faces are served as PNG, whatever was sent.
		const int ret = !knows(openId, field("access_token"))                   ? loginOver
						: !image || !WriteFile(Face(openId), EncodePng(*image)) ? badPicture
																				: 0;
		response.set_content(WriteJson({{"ret", ret}}), json);
	});
	http.Post("/auth/getlogin_info/", [](const Request& request, Response& response) {
		// Derived from the token, so the same token gets the same `pfKey`.
		const std::string session = Md5(request.get_param_value("accessToken"));
		response.set_content(WriteJson({{"ret", 0}, {"pf", "web"}, {"pfKey", session}, {"channelID", "web"},
								 {"sessionID", "web"}, {"sessionType", "token"}}),
			json);
	});
	// For calls that get the same success whatever they send.
	const auto agree = [](const Request&, Response& response) { response.set_content("{\"ret\":0}", json); };
	http.Get("/friends/get_intimate_friends_mikro",
		[accounts = std::move(accounts)](const Request& request, Response& response) {
			Json friends = Json::array();
			// The accounts are asked for at every request, so new ones appear without a restart.
			// The asker himself is left out.
			for (const std::string& openId : accounts())
				if (openId != request.get_param_value("openid") && !NameIn(openId).empty())
					friends.push_back({{"openid", openId}, {"nickname", PercentEscapeAll(NameIn(openId))},
						{"figureurl", FaceUrl(request, openId)}});
			response.set_content(WriteJson({{"ret", 0}, {"items", friends}}), json);
		});
	// The pattern admits lower-case letters, digits and hyphens, enough for a prefix and
	// hexadecimal digits.
	http.Get("/face/([-a-z0-9]+)", [this](const Request& request, Response& response) {
		const std::string openId = request.matches[1];
		const auto chosen = ReadFile(Face(openId));
		// Without a chosen picture one is drawn from the openid. It isn't stored, but comes out
		// the same each time.
		const Bytes picture = chosen ? *chosen : EncodePng(DrawFace(openId));
		response.set_content(std::string(AsText(picture)), "image/png");
	});
	http.Get("/zqconnectopen/openapi/policy_conf", agree);
	http.Get("/report/report", agree);
}
