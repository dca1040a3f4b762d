#pragma once

#include <string>

// Facts about the device, as requests and screens want them.
namespace Native::SystemInformation {

std::string GetLocale();
std::string GetDeviceInfo();             // all facts as one text
std::string GetDeviceUniqueIdentifier(); // outlives every wipe
std::string GetSystemVersion();
std::string GetModel();
std::string GetApplicationVersion();
int GetDeviceNumber();         // of the phone generation; 0 for others
std::string GetAppConfigURL(); // overrides the entry address; usually empty
bool CheckDeviceGeneration();  // a low-end device, by its setting
double DiskFreeSpaces();       // megabytes
void OnApplicationIsReady();

} // namespace Native::SystemInformation

namespace DeviceTime {

int GetUtcOffsetHours(); // as it was when first asked

}
