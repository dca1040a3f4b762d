#pragma once

#include <cassert>

// A service of which one lives at a time: made where the program (or a test) starts, found by its class.
template <class T> class Service {
public:
	Service(const Service&) = delete;
	Service& operator=(const Service&) = delete;

	static T& Instance() {
		assert(instance);
		return *instance;
	}
	static bool Exists() { return instance != nullptr; }

protected:
	Service() { instance = static_cast<T*>(this); }
	~Service() {
		if (instance == this) instance = nullptr;
	}

private:
	static inline T* instance = nullptr;
};
