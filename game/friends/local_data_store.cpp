/*
 * Joins the user ids the game server knows with the names and pictures their publisher keeps.
 * Records sit in one map under channel plus user id, and a second index by open id points into
 * that map, because profiles arrive under open ids alone. A stored friend list starts the chain:
 * friends are registered, their profiles are applied, then the player's own, and last the stale
 * pictures are downloaded as files named by the record's key.
 */
#include "game/friends/local_data_store.h"

#include "engine/engine.h"
#include "engine/texture.h"
#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/local_settings.h"
#include "game/net/game_server.h"
#include "game/net/game_session.h"
#include "platform/platform.h"

namespace {

// Empty: a login without friends of its own.
std::string LoginChannel() {
	// Other login types yield an empty channel, for which the ForLoginChannel methods return null.
	const std::string type = LocalSettings::Instance().loginType;
	return type == "ZQ" || type == "Pixtal" ? type : std::string();
}

// User 42 on channel ZQ becomes "ZQ42". The same text is the map key and the picture's file name,
// so a new format would no longer find the files already stored.
std::string MakeKey(int userId, const std::string& channel) { return channel + std::to_string(userId); }

} // namespace

std::string PictureRecord::Key() const { return MakeKey(userId, channel); }

std::filesystem::path PictureRecord::LocalPath() const { return LocalDataStore::PictureFolder() / Key(); }

std::shared_ptr<Texture> PictureRecord::LoadTexture() const {
	const auto file = ReadFile(LocalPath());
	return file ? Engine::Get().resources.Decode<Texture>(*file) : nullptr;
}

std::filesystem::path LocalDataStore::PictureFolder() {
	return GameSession::Instance().platform.folders.documents / "faces";
}

LocalDataStore::LocalDataStore()
	: friendsStored(EventHub::friendListStored.Connect([this](bool) { RegisterFriends(); })),
	  pictureArrived(PublisherService::Instance().imageDownloaded.Connect(
		  [](const std::string& folder, const std::string& file) {
			  EventHub::pictureDownloaded.Raise(folder, (std::filesystem::path(folder) / file).string());
		  })) {}

PictureRecord* LocalDataStore::Register(int userId, const std::string& channel, const std::string& openId) {
	if (openId.empty()) return nullptr;
	// A known key leaves its record as it was. Map nodes never move, so the pointers handed out
	// and those in byOpenId stay valid while other records are added.
	const auto [place, isNew] = records.try_emplace(MakeKey(userId, channel));
	PictureRecord& record = place->second;
	if (isNew) {
		record.userId = userId;
		record.channel = channel;
		record.openId = openId;
		byOpenId[openId].push_back(&record);
	}
	return &record;
}

PictureRecord* LocalDataStore::RegisterForLoginChannel(int userId, const std::string& openId) {
	const std::string channel = LoginChannel();
	return channel.empty() ? nullptr : Register(userId, channel, openId);
}

PictureRecord* LocalDataStore::Find(int userId, const std::string& channel) {
	const auto found = records.find(MakeKey(userId, channel));
	return found == records.end() ? nullptr : &found->second;
}

PictureRecord* LocalDataStore::FindForLoginChannel(int userId) {
	const std::string channel = LoginChannel();
	return channel.empty() ? nullptr : Find(userId, channel);
}

PictureRecord* LocalDataStore::FindByFileName(const std::string& path) {
	// The file name is the key itself, without an extension, so a path ending in "faces/ZQ42"
	// finds "ZQ42".
	const auto found = records.find(std::filesystem::path(path).filename());
	return found == records.end() ? nullptr : &found->second;
}

std::vector<PictureRecord*> LocalDataStore::FindAllByOpenId(const std::string& openId) {
	const auto found = byOpenId.find(openId);
	return found == byOpenId.end() ? std::vector<PictureRecord*>() : found->second;
}

std::string LocalDataStore::NameOf(int userId, const std::string& serverName) {
	const PictureRecord* record = Instance().FindForLoginChannel(userId);
	// The server's name also serves when a profile name consisted only of '<' and became empty in
	// Apply.
	return record && !record->profileName.empty() ? record->profileName : serverName;
}

// First the friends' profiles, then the player's own, then the pictures that are missing.
void LocalDataStore::RegisterFriends() {
	for (const RemotePlayerPtr& player : GameServer::Player().friends) {
		RegisterForLoginChannel(player->userId, player->record.openId);
	}
	if (LoginChannel().empty()) return;
	// The requests are nested so that the download starts after both answers and covers friends
	// and player in one batch.
	PublisherService::Instance().RequestFriendProfiles([](const std::vector<PublisherProfile>& profiles) {
		for (const PublisherProfile& profile : profiles) Instance().Apply(profile);
		PublisherService::Instance().RequestOwnProfile([](const PublisherProfile& own) {
			// Apply touches only registered records, so the player has to be registered before his
			// profile is applied.
			Instance().RegisterForLoginChannel(GameServer::UserId(), own.openId);
			Instance().Apply(own);
			Instance().DownloadStalePictures();
		});
	});
}

void LocalDataStore::Apply(const PublisherProfile& profile) {
	for (PictureRecord* record : FindAllByOpenId(profile.openId)) {
		record->profileName = profile.name;
		std::erase(record->profileName, '<'); // labels would take it for a colour
		record->pictureUrl = profile.pictureUrl;
		record->hasProfile = true;
	}
}

void LocalDataStore::DownloadStalePictures() {
	std::vector<std::string> urls, paths;
	for (const auto& [key, record] : records) {
		if (record.pictureUrl.empty() || Common::IsFileFresh(record.LocalPath())) continue;
		// Both lists grow together: the same index gives a picture's address and its destination.
		urls.push_back(record.pictureUrl);
		paths.push_back(record.LocalPath());
	}
	PublisherService::Instance().DownloadImages(std::move(urls), std::move(paths));
}
