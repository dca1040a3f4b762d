/*
 * Turns two records about an application into keyed archives and back. One template per record
 * pairs the stored keys with the members, and both directions run through it: writing passes an
 * ArchiveWriter on the map of a new object, reading an ArchiveReader on the parsed archive. A
 * field added to the template is therefore written and read alike. Bytes that give no archive with
 * a map at its root come back as none.
 */
#include "publisher/share/px_register_info.h"

#include "publisher/share/archive.h"

namespace share {

namespace {

// The keys are the stored format and often differ from the members, such as added for
// appAddedByUser. Renaming a member is free, but a changed key no longer finds what existing
// archives hold. Info is const when Archive calls and mutable when Unarchive does.
template <class Visitor, class Info> void RegisterFields(Visitor visit, Info& info) {
	visit("added", info.appAddedByUser);
	visit("appID", info.appID);
	visit("appIdentifier", info.appIdentifier);
	visit("appName", info.appName);
	visit("appName4ZhTw", info.appName4ZhTw);
	visit("appName4EnUs", info.appName4EnUs);
	visit("description", info.appDescription);
	visit("description4EnUs", info.appDescription4EnUs);
	visit("description4ZhTw", info.appDescription4ZhTw);
	visit("appurl", info.appInstallUrl);
	visit("needUpdateInfo", info.needUpdateInfo);
	visit("needUpdateIcon", info.needUpdateIcon);
	visit("needUpdateWaterMark", info.needUpdateWatermark);
	visit("appInfoVer", info.appInfoVer);
	visit("appiconurl", info.appIconUrl);
	visit("appwatermarkurl", info.appWatermarkUrl);
	visit("lastUpdateInfoTime", info.lastUpdateInfoTime);
	visit("lastUpdateWatermarkTime", info.lastUpdateWatermarkTime);
	visit("lastUpdateIconTime", info.lastUpdateIconTime);
	visit("apptypelist", info.appTypeList);
	visit("appdevinfo", info.appDevInfo);
	visit("appinfoflag", info.appInfoFlag);
	visit("appupdateversion", info.appUpdateVersion);
	visit("appcanshownew", info.appCanShowNew);
	visit("isnewapp", info.isNewApp);
}

// The flag that RegisterFields stores as added is stored as appAddedByUser here, so the two lists
// can't share keys.
template <class Visitor, class Item> void SettingFields(Visitor visit, Item& item) {
	visit("appID", item.appID);
	visit("openID", item.openID);
	visit("flag", item.flag);
	visit("appAddedByUser", item.appAddedByUser);
}

} // namespace

Bytes AppRegisterInfo::Archive() const {
	Plist object = KeyedObject("AppRegisterInfo");
	RegisterFields(ArchiveWriter{std::get<Plist::Map>(object.value)}, *this);
	return WriteArchive(object);
}

std::optional<AppRegisterInfo> AppRegisterInfo::Unarchive(ByteView bytes) {
	const auto archive = ReadArchive(bytes, {"AppRegisterInfo"});
	if (!archive || !archive->As<Plist::Map>()) return {};
	AppRegisterInfo info;
	RegisterFields(ArchiveReader{*archive}, info);
	return info;
}

Bytes AppSettingItem::Archive() const {
	Plist object = KeyedObject("AppSettingItem");
	SettingFields(ArchiveWriter{std::get<Plist::Map>(object.value)}, *this);
	return WriteArchive(object);
}

std::optional<AppSettingItem> AppSettingItem::Unarchive(ByteView bytes) {
	const auto archive = ReadArchive(bytes, {"AppSettingItem"});
	if (!archive || !archive->As<Plist::Map>()) return {};
	AppSettingItem item;
	SettingFields(ArchiveReader{*archive}, item);
	return item;
}

} // namespace share
