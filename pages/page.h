#pragma once

#include "platform/page_channel.h"

#include <webkit2/webkit2.h>

#include <deque>
#include <functional>
#include <string>
#include <vector>

// What all pages share.
struct PageHost {
	const PageChannel& game;
	WebKitWebContext* context;
	WebKitUserContentFilterStore* filters;
	std::function<void(int number)> remove; // a page that has nothing more to do
};

// One page, drawn off the screen into memory that it shares with the game.
class Page {
public:
	Page(const PageHost&, int number);
	~Page();
	Page(const Page&) = delete;

	void Do(const std::string& order, const Json& details, int file);
	void Close(); // once its scripts have run

private:
	struct Handlers; // of the engine's signals

	void Tell(const char* what, Json details = Json::object()) const;
	void Fail(const char* domain, int code, const char* text);
	void Load(const Json&);
	void Focus(GtkWidget*);
	void StartLoad();
	void RunScript(const std::string&, void (Page::*then)(const std::string& value));
	void OnScriptRun(const std::string&);
	void OnFinished(const std::string& title);
	void Resize(const Json&, int file);
	void Answer(const Json&);

	void Send(GdkEvent*, GdkDevice*);
	void SendNext(const std::string&);
	void Click(double x, double y);
	void Scroll(const Json&);
	void Type(const std::string&);
	void Press(unsigned key, unsigned modifiers);

	void Damage(int top, int bottom);
	void Draw();

	const PageHost host;
	const int number;
	GtkWidget *window, *view;
	WebKitUserContentManager* content;
	GCancellable* ending;                         // whatever is still under way for this page
	std::vector<WebKitPolicyDecision*> decisions; // until the game has answered; by their order
	std::string address, html, guarded;
	bool hasFailed = false; // so that the end of this load is no success
	int scripts = 0;        // of the game, under way
	bool isClosing = false; // when they have run, …
	guint closing = 0;      // … or after this time

	std::deque<GdkEvent*> events; // that the page hasn't been told
	bool isBusy = false;          // with the one before, …
	guint waiting = 0;            // … for so long that it hangs

	double right = 0, down = 0; // that it has yet to scroll

	unsigned char* pixels = nullptr;
	int width = 0, height = 0, picture = 0; // the game's number of this memory
	int top = 0, bottom = 0;                // rows that the game hasn't got yet
	bool isTaken = true;                    // the game has read the last ones
	guint drawing = 0;                      // soon
};
