#pragma once

#include "game/data/requests/account.h"
#include "game/net/game_server.h"

struct LoginDataRecord;

namespace GameServer {

// Start and login
void RequestEntry(Done done, Failed failed); // addresses and settings; before anything else
void ReplayCachedAnswers();                  // the last run's state, until the server answers
request::AccountRecord RememberedAccount();  // the login of this device, which every request names
void RememberAccount(const request::AccountRecord&);
request::AccountRecord AccountOf(const LoginDataRecord&); // of one who came in through the publisher
std::string FormerPlayer(); // who played here until somebody new began, and can come back; empty: nobody
void KeepFormer(const request::AccountRecord&); // while the new one has no player yet
void RememberFormer();                          // as the login of this device
void VerifyAccount(Done done, Failed failed);   // with the remembered login; 7: wrong secret
void VerifyAccountQuiet(Done done, Failed failed);
void RegisterAccount(request::AccountRecord account, Done done, Failed failed);
void SubmitAccountKind(std::string name, int starter, Done done, Failed failed);
// After both, LocalSettings::boundAccount is the address by which he finds his player again.
void VerifyBinding(Done done, Failed failed); // 12: none
void BindAccount(std::string account, std::string secret, Done done, Failed failed);
void NewLogin(Done done, Failed failed);
void Login(Done done, Failed failed, bool quietly = false);
void ReloginThenRefresh(Done done, Failed failed);

// What the server has to say
using Message = std::function<void(const GameJSON::MessageData&)>;
using Notice = std::function<void(std::optional<GameJSON::Notice>)>;
// None when there is nothing to say, or no longer, or what he has read.
void GetEmergencyNotice(Notice done, Failed failed, int waitMode = request::Visible);
void NoteRead(const GameJSON::Notice&); // each login tells them anew
bool IsGateOpen(); // one has begun that he wasn't told at login, and he may read it
void RequestServerMessage(int mode, Message done, Failed failed);
std::string NewsAddress(const std::string& page); // a page by its number, or "line": what this player is told
void SendTextRequest(std::string text, Text done, Failed failed);

// What it is told of this device
void RegisterPushToken(std::string token, bool alert, bool badge, bool sound);
void ReportClientError(std::string a, std::string b, std::string c, std::string d, Done = {}, Failed = {});

} // namespace GameServer
