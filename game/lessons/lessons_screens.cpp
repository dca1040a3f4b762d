#include "game/lessons/lessons_screens.h"

void RegisterLessonsScreens() {}
