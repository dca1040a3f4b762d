#pragma once

#include "game/battle/rules/enemy_instance.h"
#include "game/core/behaviour.h"

// Who an enemy is, while a finger rests on it and a moment longer.
class UnitInfoPopup : public BehaviourBase {
public:
	void Open(const EnemyInstance&);
	void CloseSoon();
	bool IsOpen() const { return bool(panel); }

	void Update() override;

private:
	void Close();

	Ref<GameObject> panel;
	Routine closing;
};
