/*
 * Hands out a crash's attachment data by file name; a later append may invalidate the reference.
 */
#include "publisher/analytics/crash.h"

#include <algorithm>

namespace analytics {

Bytes& Crash::File(const std::string& name) {
	auto place = std::ranges::find(attachments, name, &Attachment::fileName);
	if (place == attachments.end()) place = attachments.insert(place, {.fileName = name});
	return place->data;
}

} // namespace analytics
