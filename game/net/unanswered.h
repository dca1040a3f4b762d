#pragma once

#include <string>
#include <string_view>
#include <vector>

// A request that changes something and was sent: until the server is heard, it may have carried it out.
struct UnansweredRequest {
	std::string path, digest; // the digest is that of its parameters, which may hold secrets
	std::string nonce;        // what the server knows it by
	bool isDone = false;      // the server has said so, but the player has yet to hear of it

	static void Fields(auto& r, auto& field) {
		field("path", r.path)("digest", r.digest)("nonce", r.nonce)("done", r.isDone);
	}
	bool IsSameWish(const UnansweredRequest& other) const {
		return path == other.path && digest == other.digest;
	}
	// What the player reads once it turns out to be done, a text key. Empty: he sees it anyway.
	std::string_view News() const;
	// He who paid to go on in a battle doesn't go on before he asks for it again.
	bool StaysWithBattle() const;
};

// All of the remembered login that are open, also over a restart.
namespace Unanswered {

bool Changes(std::string_view path); // anything at all; a list never does
std::vector<UnansweredRequest> All();
void Store(const std::vector<UnansweredRequest>&); // on disk when the group Run is flushed
void Keep(const UnansweredRequest&);               // in place of the one with its number
void Forget(std::string_view nonce);

} // namespace Unanswered
