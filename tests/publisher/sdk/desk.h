#pragma once

#include "platform/files.h"
#include "platform/json.h"
#include "tests/temporary_folder.h"

#include <cstdlib>
#include <unistd.h>
#include <vector>

template <class Done> bool Until(const Done& isDone) {
	for (int i = 0; i < 1000 && !isDone(); ++i) usleep(10'000);
	return isDone();
}

// A desktop on which a script answers to all that the game opens: it notes the URL. There is only one: GLib
// asks for its folders once.
struct Desk {
	static Desk& Only() {
		static Desk desk;
		return desk;
	}
	const TemporaryFolder folder;
	const std::filesystem::path data = folder.path / "data", asked = folder.path / "asked";

	Desk() {
		for (const char* name : {"XDG_DATA_HOME", "XDG_CONFIG_HOME"}) setenv(name, folder.path.c_str(), 1);
		const std::string note = asked.string(), script = folder.path / "note.sh";
		WriteFile(script, AsBytes("printf %s \"$1\" > " + note + ".new && mv " + note + ".new " + note));
		WriteFile(folder.path / "applications/peer.desktop",
			AsBytes("[Desktop Entry]\nType=Application\nName=Peer\nExec=/bin/sh " + script + " %u\n"));
	}
	void Answers(const std::vector<std::string>& schemes) {
		std::string list = "[Default Applications]\n";
		for (const std::string& scheme : schemes) list += "x-scheme-handler/" + scheme + "=peer.desktop\n";
		WriteFile(folder.path / "mimeapps.list", AsBytes(list));
		std::filesystem::remove(asked);
		std::filesystem::remove_all(data);
	}
	void Configure(const Json& application) {
		WriteFile(folder.path / "settings.json", AsBytes(WriteJson(application)));
		setenv("VANTREL_SETTINGS", (folder.path / "settings.json").c_str(), 1);
	}
	std::string Asked() const {
		Until([&] { return std::filesystem::exists(asked); });
		return ReadTextFile(asked).value_or("");
	}
};
