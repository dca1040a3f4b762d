/*
 * Feeds the input to one of five readers of shared content, chosen by its first byte. The kinds
 * table pairs each reader with a writer of a valid sample, and the mutator now and then replaces
 * the input with such a sample, headed by the index of its entry. Reader and writer of an entry
 * must therefore use the same format, and the mutator must place the index where the entry point
 * looks for it.
 */
#include "platform/plist.h"
#include "publisher/share/px_exchange.h"
#include "publisher/share/zq_content.h"

#include <algorithm>

using namespace share;

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t limit);

namespace {

// Whatever can be read is written again, and must then read as the same.
template <class Item> void ReadArchived(ByteView bytes) {
	const auto item = Item::Unarchive(bytes);
	if (!item) return;
	const Bytes written = item->Archive();
	// The input itself isn't compared; only the second writing has to match the first.
	if (Item::Unarchive(written)->Archive() != written) __builtin_trap();
}

void ReadRecord(ByteView bytes) {
	const auto list = ReadPlist(bytes);
	if (!list) return;
	AppCommunicateData record(*list);
	if (const Bytes* data = list->Find<Bytes>("fileData")) record.fileData = *data;
	record.DataToResp();
	record.TextMessage();
	record.AuthRequest();
	record.AuthResp();
	record.MediaInternalMessage();
	// A request that could be read is also written, into a fresh record, so that nothing left in
	// the first one takes part.
	if (const auto request = record.DataToReq()) AppCommunicateData().ReqToData(*request);
	if (auto message = record.MediaMessage()) {
		// A message is wrapped in a request because ReqToData takes it in that form.
		SendMessageToPXReq sent;
		sent.message = *std::move(message);
		AppCommunicateData().ReqToData(sent);
	}
}

void ReadContent(ByteView bytes) {
	const auto dictionary = ReadArchive(bytes);
	if (dictionary) ZQApiCommonContentObject::ObjectWithDictionary(*dictionary);
}

Bytes WriteMessage() {
	ZQApiNewsObject news;
	news.title = news.url = "http://game";
	return ZQApiMessage{news}.Archive();
}
Bytes WritePlugin() {
	ZQPluginMetadata plugin;
	plugin.displayName = "Gems";
	plugin.iconFiles = {{"icon.png", Bytes(3)}};
	return plugin.Archive();
}
Bytes WriteRecord() {
	SendMessageToPXReq sent;
	sent.message.mediaObject = PXAppExtendObject{"level", {}, "http://game"};
	AppCommunicateData record;
	record.ReqToData(sent);
	return WritePlist({record.propertList});
}
Bytes WriteContent() {
	ZQApiCommonContentObject content;
	content.textArray = {"text"};
	content.pictureDataArray = {Bytes(3)};
	return WriteArchive(content.ToDictionary());
}

constexpr struct {
	void (*read)(ByteView);
	Bytes (*write)();
} kinds[] = {{ReadArchived<ZQApiMessage>, WriteMessage}, {ReadArchived<ZQPluginMetadata>, WritePlugin},
	{ReadArchived<ZQApiAdItem>, [] { return ZQApiAdItem{.title = "Ad", .target = "http://game"}.Archive(); }},
	{ReadRecord, WriteRecord}, {ReadContent, WriteContent}};

} // namespace

// What other applications leave on the boards.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	if (size > 0) kinds[data[0] % std::size(kinds)].read(std::as_bytes(std::span(data, size)).subspan(1));
	return 0;
}

// Now and then it begins anew with something that is right.
extern "C" std::size_t LLVMFuzzerCustomMutator(
	std::uint8_t* data, std::size_t size, std::size_t limit, unsigned seed) {
	if (seed % 100 != 0) return LLVMFuzzerMutate(data, size, limit);
	// Divided before the remainder is taken, since a multiple of 100 always leaves 0 modulo 5.
	// Seed 700 gives 7 % 5 = 2, the ZQApiAdItem entry.
	const auto kind = std::uint8_t(seed / 100 % std::size(kinds));
	const Bytes right = kinds[kind].write();
	// One byte more than the sample is needed for the index; without room the input stays as it
	// was.
	if (right.size() >= limit) return size;
	data[0] = kind;
	std::ranges::transform(right, data + 1, [](std::byte byte) { return std::uint8_t(byte); });
	return right.size() + 1;
}
