#include "publisher/share/device_info.h"

#include <charconv>

namespace share {

double SystemVersion(const Device& device) {
	double version = 0;
	const std::string& text = device.systemVersion;
	std::from_chars(text.data(), text.data() + text.size(), version);
	return version;
}

} // namespace share
