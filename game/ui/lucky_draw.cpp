#include "game/ui/lucky_draw.h"

#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"

void SendDraw(GameServer::DrawKind kind, int count, int element) {
	const auto draw = [kind, count, element](auto done, auto failed) {
		if (count == 1)
			GameServer::LuckyDrawA(kind, done, failed, element);
		else
			GameServer::LuckyDrawB(kind, count, done, failed);
	};
	SendThenChangeScreen(draw, "draw_refused", [] { ScreenManager::ChangeScreen(ScreenId::DrawMachine); });
}
