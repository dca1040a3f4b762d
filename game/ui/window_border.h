#pragma once

class GameObject;

// What a window of another shape shows around the game: the elements, hardly seen, and a line at its edge.
void AddWindowBorder(GameObject& parent);
