/*
 * Turns the command line into an Options value, or into one line that says why it can't.
 * ReadOptions goes through the arguments once, from left to right: switches stand alone, an
 * argument fit to open becomes the URL, and the rest take the next argument as their value. A
 * later argument overwrites an earlier one of the same kind, and the first mistake ends the
 * reading.
 */
#include "app/options.h"

#include "game/data/fields.h"
#include "platform/url_opens.h"

#include <cstdlib>
#include <map>

const char* const Options::help_text =
	R"(usage: game [OPTION ...] [URL]
  --battle            a battle at once, without login
  --screen ID         this screen at once, with a player who owns much; --screenshot then takes its
                      picture without a window and ends
  --screen effects    all effects, by name, without a game around them
  --cards N           how many cards he has, if not 100
  --headless          without window and sound; 1 second if --seconds is not given
  --seconds N         end after N seconds
  --screenshot FILE   write the last picture as PNG
  --data DIR          keep the player's files there
  --server URL        talk to this game server instead of one of its own
  --remind            tell on the desktop what is due while the game is closed, and end
  --help              show this
  URL                 goes to the game that is running already, if there is one
)";

std::optional<Options> ReadOptions(std::span<char*> arguments, std::string& why) {
	Options options;
	const std::map<std::string, bool*> switches{
		{"--headless", &options.headless}, {"--help", &options.help}, {"--remind", &options.remind}};
	// The program's own name comes first, so the reading starts at 1.
	for (std::size_t i = 1; i < arguments.size(); ++i) {
		const std::string name = arguments[i];
		if (const auto found = switches.find(name); found != switches.end()) {
			*found->second = true;
			continue;
		}
		if (name == "--battle") {
			options.scene = "trial";
			continue;
		}
		if (IsFitToOpen(name) && !name.starts_with("-")) {
			options.url = name;
			continue;
		}
		const std::map<std::string, int*> numbers{{"--screen", &options.screen}, {"--cards", &options.cards}};
		const auto number = numbers.find(name);
		const bool isKnown = number != numbers.end() || name == "--seconds" || name == "--screenshot" ||
							 name == "--data" || name == "--server";
		// Checked before the index moves on, so that `++i` below stays inside the span: `--cards`
		// at the very end gets "needs a value".
		if (!isKnown || i + 1 == arguments.size()) {
			why = isKnown ? name + " needs a value" : "there is no option " + name;
			return {};
		}
		const std::string value = arguments[++i];
		// A word where a number belongs; it has to be caught before the number check below.
		if (name == "--screen" && value == "effects") {
			options.scene = value;
			continue;
		}
		if (number != numbers.end() && (!ParseNumber(value, *number->second) || *number->second <= 0)) {
			why = name + " needs a whole number above 0";
			return {};
		}
		if (name == "--screenshot") options.screenshot = value;
		if (name == "--data") options.data = value;
		if (name == "--server") options.server = value;
		if (name == "--seconds") {
			char* end = nullptr;
			options.seconds = std::strtod(value.c_str(), &end);
			// strtod stops at the first character it can't use, so `5s` leaves `end` at the `s`.
			// The negated comparison also turns away NaN, which `<= 0` would let through.
			if (*end || value.empty() || !(options.seconds > 0) || options.seconds > 1e6) {
				why = "--seconds needs a number above 0";
				return {};
			}
		}
	}
	if ((options.screen || options.scene == "effects") && !options.screenshot.empty())
		options.headless = true;
	return options;
}
