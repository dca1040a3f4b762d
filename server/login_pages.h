#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace httplib {
class Server;
}

// A stand-in for the publisher's servers: the page on which players log in and what the game then asks. An
// account is there as soon as somebody names it; its password is part of its token, so that a wrong one leads
// to no player.
class LoginPages {
public:
	explicit LoginPages(const std::filesystem::path& data); // where the key of the tokens is kept

	// Whether that is the proof of that account's player.
	using Knows = std::function<bool(const std::string& openId, const std::string& token)>;
	// All who have logged in here are friends of each other; `accounts` names them.
	using Accounts = std::function<std::vector<std::string>()>;
	void Serve(httplib::Server&, Knows, Accounts) const;

private:
	std::filesystem::path Face(const std::string& openId) const;
	std::string Token(const std::string& openId, const std::string& password) const;

	const std::filesystem::path faces; // the players' pictures
	std::string key;
};
