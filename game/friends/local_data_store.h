#pragma once

#include "game/bridge/publisher_service.h"
#include "game/core/manager_root.h"

#include <filesystem>
#include <map>
#include <memory>

class Texture;

// The face and the name that a player has with the publisher of his login.
struct PictureRecord {
	std::string channel, openId, profileName, pictureUrl;
	int userId = 0;
	bool hasProfile = false;

	std::string Key() const;
	std::filesystem::path LocalPath() const;
	std::shared_ptr<Texture> LoadTexture() const; // null: there is none yet
};

// Joins the friends whom the server names with what their publisher tells of them, and keeps their pictures
// as files for a day. What is known of them is asked for anew with each friend list.
class LocalDataStore : public Manager<LocalDataStore> {
public:
	LocalDataStore();

	// Without an open id nobody is registered; the first registration of a player holds.
	PictureRecord* Register(int userId, const std::string& channel, const std::string& openId);
	PictureRecord* RegisterForLoginChannel(int userId, const std::string& openId);
	PictureRecord* Find(int userId, const std::string& channel);
	PictureRecord* FindForLoginChannel(int userId);
	PictureRecord* FindByFileName(const std::string& path); // of a picture that has arrived
	std::vector<PictureRecord*> FindAllByOpenId(const std::string& openId);
	void DownloadStalePictures();

	// The name by which his friends know him.
	static std::string NameOf(int userId, const std::string& serverName);
	static std::filesystem::path PictureFolder();

private:
	void RegisterFriends();
	void Apply(const PublisherProfile&);

	std::map<std::string, PictureRecord> records; // by key
	std::map<std::string, std::vector<PictureRecord*>> byOpenId;
	const Connection friendsStored, pictureArrived;
};
