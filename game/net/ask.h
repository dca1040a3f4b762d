#pragma once

#include "game/core/local_settings.h"
#include "game/net/game_server.h"

// How GameServer sends: the request's record becomes parameters, the answer's text its record.
template <class Request>
void AskRaw(Request request, std::type_identity_t<std::function<void(const typename Request::Answer&)>> then,
	GameServer::Failed failed, request::EndPoint endPoint = Request::endPoint) {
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
	GameServer::Failed failed, request::EndPoint endPoint = Request::endPoint) {
	AskRaw(
		std::move(request),
		[then = std::move(then)](const typename Request::Answer& answer) {
			GameServer::ApplyUserRecord(answer);
			then(answer);
		},
		std::move(failed), endPoint);
}

// Most requests: nothing to read but what changed the player.
template <class Request> void Ask(Request request, GameServer::Done done, GameServer::Failed failed) {
	Ask(
		std::move(request), [done = std::move(done)](const auto&) { GameServer::InvokeCallback(done); },
		std::move(failed));
}
