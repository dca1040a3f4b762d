#pragma once

#include "platform/json.h"

#include <string>
#include <string_view>
#include <variant>

// Settings that the server may change, by number; without it the defaults hold.
class GameConstants {
public:
	using Value = std::variant<bool, int, double, std::string>;

	static void Reset();
	// Members "c<number>"; one of another type is ignored.
	static void Apply(const Json& constants);

	static bool Flag(int number);
	static int Int(int number);
	static double Number(int number);
	static const std::string& Text(int number);

	// Ways to log in that the server has closed: an address, ZQ, Pixtal, as a guest.
	enum class Login { Mail, ZQ, Pixtal, Guest };
	static bool IsClosed(Login login) { return Flag(5 + int(login)); }
	static bool MayPayAgain() { return Flag(11); } // at once, after a refused payment
	static int RankingRefreshMinutes() { return Int(15); }
	static int HeartbeatIntervalMinutes() { return Int(16); }
	static double FileFreshLimit() { return Number(17); } // seconds
	static const std::string& GuestName() { return Text(22); }
	static const std::string& WebPage(int number) { return Text(25 + number); } // 1 and 2, on the menu
	static int NewCardSeconds() { return Int(39); }
	static int MinFreeDiskMb() { return Int(43); }
	static float SameAttributeBonus() { return static_cast<float>(Number(44)); }
	static float SameGroupBonus() { return static_cast<float>(Number(45)); }
	static const std::string& ServerText() { return Text(49); }
	static void SetServerText(std::string text);
	static bool HasServerText() { return !ServerText().empty(); }
	static const std::string& PatchBaseUrl() { return Text(51); } // without a slash at its end
	static void SetPatchBaseUrl(std::string url);
	static const std::string& BuildVariant() { return Text(57); }
	static const std::string& NewsUrl() { return Text(59); } // without a slash at its end
	static const std::string& HelpUrl() { return Text(60); } // the same
	static int BuildNumber() { return Int(74); }
	static double ClientVersion() { return Number(75); }

	// Two features that the server can switch off.
	static inline bool modeFeatureEnabled = true;   // unfinished battles can be resumed
	static inline bool noticeFeatureEnabled = true; // the gated notices

	static inline int resourceNumber = 0; // bundles of the last patch list

	static constexpr int minPasswordLength = 6;
	static constexpr int rarityToWarnAbout = 4; // before such a card is used up

	// Also true for what is no number.
	static bool IsVersionAtLeastClient(std::string_view version);
	// The patch list's address, which is new each second.
	static std::string BuildVersionQuery();
};
