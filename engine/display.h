#pragma once

#include "engine/input.h"

#include <cstddef>
#include <memory>
#include <vector>

struct Platform;
struct Fog;
struct World;

enum class Display { Window, Offscreen, None };

// A message in a window of its own, for what must be said before the game has one.
void TellAtOnce(const std::string& text);

// The window, or what stands for it, with its graphics context and the sound device. Without either it says
// so in one line, and the game goes on unseen or unheard.
class DisplayDriver {
public:
	DisplayDriver(Display, Platform&);
	~DisplayDriver();

	bool IsOpen() const;
	// Hands over what came in since the last frame; false once the player closes the window.
	bool Pump(Input&);
	// Draws what enabled cameras see, lowest order first.
	void Draw(const World&, const Fog&);
	// What the cameras see now, as PNG; empty without a graphics context.
	std::vector<std::byte> Screenshot(const World&, const Fog&);

private:
	struct Parts;
	std::unique_ptr<Parts> parts;
};
