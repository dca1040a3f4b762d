#pragma once

#include <string>
#include <string_view>

std::string EscapeHtml(std::string_view text); // for texts and attributes
