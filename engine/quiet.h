#pragma once

#include <fcntl.h>
#include <unistd.h>

// While it lives, libraries that write a page about a missing device write nowhere.
class Quiet {
public:
	Quiet() : errors(dup(STDERR_FILENO)) {
		const int nowhere = open("/dev/null", O_WRONLY);
		if (errors >= 0 && nowhere >= 0) dup2(nowhere, STDERR_FILENO);
		if (nowhere >= 0) close(nowhere);
	}
	~Quiet() {
		if (errors < 0) return;
		dup2(errors, STDERR_FILENO);
		close(errors);
	}
	Quiet(const Quiet&) = delete;
	Quiet& operator=(const Quiet&) = delete;

private:
	const int errors;
};
