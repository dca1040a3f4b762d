#pragma once

class Engine;

// Logs in, unless that is done, and opens one screen, with a floor, a helper and a card chosen as on the way
// there. The steps
// follow each other as fast as the server answers. False: it can't be shown, and the log says why.
bool ShowScreen(Engine&, int id);
