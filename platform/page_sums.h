#pragma once

#include <filesystem>

// The name of a way to open SQLite files in which each page ends with a sum of its content: a page that has
// changed by itself reads as damage, never as something else. Files without sums can be read, too.
const char* WithPageSums();
inline constexpr int pageSumSize = 8;           // bytes that a new file reserves on each page
bool HasPageSums(const std::filesystem::path&); // of a file that is there
