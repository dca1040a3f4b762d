#pragma once

#include <cstdint>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <string_view>

using Json = nlohmann::json;

std::optional<Json> ParseJson(std::string_view text); // none when it isn't JSON, or deeper than 64 levels
std::string WriteJson(const Json&);                   // never throws; bad UTF-8 is replaced

// Members of an object. Numbers are taken from numeric texts too, texts from numbers; anything else, an
// absent member or an object that is none reads as the fallback.
std::int64_t JsonInteger(const Json& object, const char* key, std::int64_t fallback = 0);
double JsonNumber(const Json& object, const char* key, double fallback = 0);
bool JsonFlag(const Json& object, const char* key, bool fallback = false);
std::string JsonText(const Json& object, const char* key, std::string_view fallback = {});
