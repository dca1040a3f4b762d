#include "engine/display.h"

struct DisplayDriver::Parts {};

DisplayDriver::DisplayDriver(Display, Platform&) {}
DisplayDriver::~DisplayDriver() = default;
bool DisplayDriver::Pump(Input&) { return true; }
void DisplayDriver::Draw(const World&, const Fog&) {}
std::vector<std::byte> DisplayDriver::Screenshot(const World&, const Fog&) { return {}; }
