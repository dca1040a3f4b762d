#include "publisher/analytics/mix_uploader.h"

#include "publisher/analytics/analytics.h"

#include <algorithm>

namespace analytics {

namespace {

constexpr int uploadCommand = 207;
constexpr int failuresUntilSmaller = 4;

// When stored records are sent.
enum UploadStrategy { Always, WhenEnough, AtStart, AtStartAndWhenEnough };

} // namespace

MixUploader::MixUploader(Analytics& analytics) : HostUploader(analytics), url(analytics.settings.url) {}

void MixUploader::SetPackageSize(int records) {
	if (records > 20 && records < 100) packageSize = records;
}

std::vector<Module*> MixUploader::Uploading() const {
	std::vector<Module*> uploading;
	std::ranges::copy_if(analytics.modules, std::back_inserter(uploading),
		[](const Module* module) { return module->IsEnabled() && !module->UploadedTypes().empty(); });
	return uploading;
}

std::vector<int> MixUploader::UploadedTypes() const {
	std::vector<int> types;
	for (const Module* module : Uploading())
		std::ranges::copy(module->UploadedTypes(), std::back_inserter(types));
	return types;
}

int MixUploader::CountRecords() const {
	const auto types = UploadedTypes();
	return types.empty() ? 0 : analytics.store.Count({.types = types});
}

bool MixUploader::WantsUploadAtStart() const {
	return analytics.strategy->uploadStrategy != WhenEnough && CountRecords() > 0;
}

void MixUploader::OnPersist() {
	const int strategy = analytics.strategy->uploadStrategy;
	if (isUploading || strategy == AtStart) return;
	if (strategy != Always) {
		const bool isWiFi = analytics.platform.network.Kind() == NetworkKind::WiFi;
		if (CountRecords() < (isWiFi ? packageSize / 2 : packageSize)) return;
	}
	if (notifyHost)
		analytics.platform.loop.Post(notifyHost);
	else if (analytics.GetWorkType() == WorkType::Uploads)
		Upload();
}

std::optional<Package> MixUploader::TakePackage(bool clean) {
	int count = packageSize, bytes = largestPackage;
	if (analytics.platform.network.Kind() == NetworkKind::WiFi) {
		count *= 2;
		bytes *= 2;
	} else if (failures >= failuresUntilSmaller) {
		count /= 2;
		bytes /= 2;
	}
	const auto types = UploadedTypes();
	if (types.empty()) return {};
	auto records = analytics.store.Find({.types = types, .limit = count}).value_or(Records());
	records.resize(CountWithin(records, bytes));
	if (records.empty()) return {};
	// What goes on growing in its row would be sent again, or deleted unsent.
	for (const auto& record : records) {
		if (record->id < 0) analytics.store.MoveToNewRow(*record);
	}

	MixedPackage body;
	for (const Module* module : analytics.modules) {
		if (!module->UploadedTypes().empty()) body.parts[module->key] = module->PackageOf(records);
	}
	if (clean) analytics.store.Delete(records);
	return Package{analytics.model.Package(uploadCommand, ToTlv(body)), std::move(records), clean};
}

bool MixUploader::Upload() {
	if (isUploading || analytics.transport.IsStopped()) return false;
	const auto package = TakePackage(isCleanFirst);
	if (!package) return false;
	const auto uploading = Uploading();
	const bool hasOwnUrl = uploading.size() == 1 && !uploading.front()->uploadUrl.empty();
	isUploading = true;
	analytics.transport.Send({
		.request = package->request,
		.url = hasOwnUrl ? uploading.front()->uploadUrl : url,
		.onEnd = [this, package = *package](
					 Outcome outcome, const ResponsePackage& answer) { OnEnd(package, outcome, answer); },
	});
	return true;
}

void MixUploader::OnEnd(const Package& package, Outcome outcome, const ResponsePackage& answer) {
	isUploading = false;
	if (outcome == Outcome::Declined) return;
	failures = outcome == Outcome::Delivered ? 0 : failures + 1;
	if (outcome != Outcome::Delivered) return;
	Settle(package, true);
	analytics.strategies.Apply(answer, StrategyQuery::Mixed);
	analytics.RunTests();
}

} // namespace analytics
