#include "publisher/analytics/host_uploader.h"

#include "publisher/analytics/analytics.h"

namespace analytics {

std::size_t CountWithin(const Records& records, int bytes) {
	std::size_t count = 0, size = 0;
	for (const auto& record : records) {
		size += record->storedSize > 0 ? std::size_t(record->storedSize) : record->Encode().size();
		if (count > 0 && size >= std::size_t(bytes)) break;
		++count;
	}
	return count;
}

bool HostUploader::Settle(const Package& package, bool succeeded) {
	return !succeeded || package.isSettled || analytics.store.Delete(package.records);
}

void HostUploader::GetUploadData(bool clean, std::function<void(Result<Bytes>)> done) {
	analytics.Post([this, clean, done = std::move(done)] {
		analytics.platform.loop.Post([done, result = NextPacket(clean)] { done(result); });
	});
}

Result<Bytes> HostUploader::NextPacket(bool clean) {
	if (open)
		return {packet, Error{errorDomain, ErrorCode::NotConfirmed,
							"The outcome of the last packet is unknown: call UploadFinishWithResult first"}};
	open = TakePackage(clean);
	if (!open) return {};
	auto packed = analytics.transport.Pack(open->request);
	if (packed.error) {
		Settle(*std::exchange(open, {}), false);
		packed.error->code = ErrorCode::NotConfirmed;
		return packed;
	}
	packet = *packed.value;
	if (open->isSettled) open.reset();
	return packed;
}

void HostUploader::UploadFinishWithResult(bool succeeded, std::function<void(bool)> done) {
	analytics.Post([this, succeeded, done = std::move(done)] {
		const bool isSettled = !open || Settle(*open, succeeded);
		if (isSettled) open.reset();
		if (done) analytics.platform.loop.Post([done, isSettled] { done(isSettled); });
	});
}

} // namespace analytics
