#pragma once

// Why a floor that is seen is still closed: `locks` of master::Floor.
namespace FloorLock {

inline constexpr int waitsForGuard = 2; // else for the floors before it

} // namespace FloorLock
