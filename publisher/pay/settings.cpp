#include "publisher/pay/settings.h"

#include <expat.h>

namespace pay {

APGlobalInfoManager::APGlobalInfoManager(const Application& application)
	: fileKey(application.Setting("pay.fileKey", "vn4k8t2m6q1x9c3z")),
	  appBaseKey(application.Setting("pay.baseKey", "3f8a1c6e9b2d7045")),
	  orderSignature(application.Setting("pay.orderSignature", "order0001")),
	  appDroskVid(application.Setting("pay.vendorId", "cpay_test")) {}

namespace {

struct Search {
	std::string_view name;
	bool isInside = false;
	Text found;
};

} // namespace

Text ReadElement(std::string_view xml, std::string_view name) {
	Search search{name};
	const std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> parser(
		XML_ParserCreate(nullptr), XML_ParserFree);
	XML_SetUserData(parser.get(), &search);
	XML_SetElementHandler(
		parser.get(),
		[](void* data, const char* element, const char**) {
			auto& search = *static_cast<Search*>(data);
			search.isInside = element == search.name;
			if (search.isInside) search.found = "";
		},
		[](void* data, const char*) { static_cast<Search*>(data)->isInside = false; });
	XML_SetCharacterDataHandler(parser.get(), [](void* data, const char* text, int length) {
		auto& search = *static_cast<Search*>(data);
		if (search.isInside) search.found->append(text, std::size_t(length));
	});
	if (XML_Parse(parser.get(), xml.data(), int(xml.size()), true) != XML_STATUS_OK) return {};
	if (search.found && search.found->empty()) return {};
	return search.found;
}

void LoadConfigFile(APGlobalInfoManager& settings, std::string_view xml) {
	const Text server = ReadElement(xml, "configFile");
	settings.currentSetting = server == "test"  ? Setting::Test
							  : server == "dev" ? Setting::Development
												: Setting::Release;
	settings.offerID = ReadElement(xml, "offerId");
	const Text logs = ReadElement(xml, "outputAllLogs");
	if (logs == "1" || logs == "0") settings.isPrintLog = logs == "1";
}

} // namespace pay
