#pragma once

#include "game/data/fields.h"

// The client's view of the player, r01 to r35, which goes with every cleared floor.
Json BuildClientReport();
Params ToFigures(const Json& report);
