/*
 * Replaces the five characters special to HTML with numeric references, an ampersand becoming
 * &#38;, and copies the rest.
 */
#include "server/html.h"

#include <fmt/format.h>

std::string EscapeHtml(std::string_view text) {
	std::string escaped;
	for (const char c : text) {
		if (std::string_view("&<>\"'").find(c) != std::string_view::npos)
			escaped += fmt::format("&#{};", int(c));
		else
			escaped += c;
	}
	return escaped;
}
