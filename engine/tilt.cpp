/*
 * Reads the accelerometer's three axes and divides them by standard gravity; the sensor is looked
 * for once, on the first call, and that result, even an empty one, is kept.
 */
#include "engine/tilt.h"

#include <SDL.h>

#include <memory>

static std::shared_ptr<SDL_Sensor> OpenAccelerometer() {
	if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return {};
	for (int i = 0; i < SDL_NumSensors(); ++i) {
		if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL) return {SDL_SensorOpen(i), SDL_SensorClose};
	}
	return {};
}

std::optional<Vec3> ReadTilt() {
	static const auto accelerometer = OpenAccelerometer();
	if (!accelerometer) return {};
	SDL_SensorUpdate();
	Vec3 reading{0};
	if (SDL_SensorGetData(accelerometer.get(), &reading.x, 3) != 0) return {};
	return reading / SDL_STANDARD_GRAVITY;
}
