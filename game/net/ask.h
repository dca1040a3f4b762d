#pragma once

#include "game/core/local_settings.h"
#include "game/data/requests/request.h"
#include "game/net/game_server.h"
#include "game/net/server_call.h"

// For the requests only: how they are sent, and what their answers change.
namespace GameServer {

void ReadCommonPart(const Json& answer, int code); // clock, and what a refusal tells of the player
// Changes the player as the answer says, and keeps that for the next start.
void ApplyUserRecord(const GameJSON::BaseJson& answer);
void ChangePlayer(const GameJSON::BaseJson& answer); // without keeping it
void ApplyWorld(const GameJSON::World& world);       // what he sees, and the notices of events there

// With the publisher's token; without one when there is none to be had.
void WithPayment(std::function<void(request::Payment)> then);

template <class Content> Content DataOf(const GameJSON::Answer<Content>& answer) {
	return answer.data.value_or(Content());
}

// The request's record becomes parameters, the answer's text its record.
template <class Request>
void AskRaw(Request request, std::type_identity_t<std::function<void(const typename Request::Answer&)>> then,
	Failed failed, request::EndPoint endPoint = Request::endPoint) {
	if constexpr (requires { request.action; }) request.action = LocalSettings::Instance().loginType;
	std::string path(endPoint.path);
	if constexpr (requires { request.Path(); }) path = request.Path();
	ServerCall::Send(std::move(path), ToParams(request),
		[then = std::move(then)](const Json& answer) { then(FromJson<typename Request::Answer>(answer)); },
		std::move(failed), {.waitMode = endPoint.waitMode, .awaited = endPoint.awaited});
}

// The same for requests that may change the player: that is applied before `then` sees the answer.
template <class Request>
void Ask(Request request, std::type_identity_t<std::function<void(const typename Request::Answer&)>> then,
	Failed failed, request::EndPoint endPoint = Request::endPoint) {
	AskRaw(
		std::move(request),
		[then = std::move(then)](const typename Request::Answer& answer) {
			ApplyUserRecord(answer);
			then(answer);
		},
		std::move(failed), endPoint);
}

// Most requests: nothing to read but what changed the player.
template <class Request> void Ask(Request request, Done done, Failed failed) {
	Ask(
		std::move(request), [done = std::move(done)](const auto&) { InvokeCallback(done); },
		std::move(failed));
}

} // namespace GameServer
