#pragma once

// The scene "showcase": gems that fall and burst under a monster, with everything the engine can do.
void RegisterShowcase();
