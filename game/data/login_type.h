#pragma once

// Names of logins that only the game server knows; all others are the publisher's.
namespace LoginType {
inline constexpr const char* guest = "Guest"; // this installation
inline constexpr const char* mail = "Mail";   // an e-mail address with a password
} // namespace LoginType
