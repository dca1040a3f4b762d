/*
 * Declares the registration that makes the team's prefab available by name.
 */
#pragma once

void RegisterTeamPrefabs();
