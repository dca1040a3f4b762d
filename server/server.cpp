/*
 * Serves the game over HTTP on this machine: game requests, patches, news and help, payments and,
 * if the settings ask for them, login and control of faults. Each connection becomes a Line with
 * time limits, carries one request and runs on a thread of Callers. Most handlers go through
 * Serve, which asks the shared faults whether this path is to go wrong, then makes the answer and
 * sends it. The constructor sets up the handlers, binds, listens and starts the server thread; it
 * returns once the server runs.
 */
#include "server/server.h"

#include "platform/digest.h"
#include "platform/files.h"
#include "platform/log.h"
#include "platform/text.h"

#include <arpa/inet.h>
#include <array>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <fmt/format.h>
#include <httplib.h>
#include <mutex>
#include <poll.h>
#include <stdexcept>

using httplib::Request;
using httplib::Response;

static constexpr const char* json = "application/json; charset=utf-8";
static constexpr int callersAtOnce = 128;

// A thread for each caller, so that slow ones hold up nobody. Those that are free serve the next.
class Callers : public httplib::TaskQueue {
public:
	void enqueue(Fn job) override {
		const std::lock_guard lock(mutex);
		jobs.push_back(std::move(job));
		// A thread is added only when more jobs wait than threads are free: with one free and two
		// jobs, a second starts. At the limit, jobs stay in the queue until a thread is done.
		if (jobs.size() > free && threads.size() < callersAtOnce)
			threads.emplace_back("caller", [this] { Work(); });
		wake.notify_one();
	}
	void shutdown() override {
		{
			// The lock must be released before the threads are joined below, since they need the
			// mutex to finish.
			const std::lock_guard lock(mutex);
			isOver = true;
		}
		wake.notify_all();
		threads.clear();
	}

private:
	void Work() {
		std::unique_lock lock(mutex);
		while (true) {
			++free;
			// The mutex is held except while waiting here and while a job runs, so free and jobs
			// agree whenever enqueue compares them.
			wake.wait(lock, [this] { return isOver || !jobs.empty(); });
			--free;
			// Woken without a job means the end. As long as jobs are queued they are still served,
			// even after shutdown.
			if (jobs.empty()) return;
			const Fn job = std::move(jobs.front());
			jobs.pop_front();
			// The job runs unlocked, or the callers would be served one after another.
			lock.unlock();
			job();
			lock.lock();
		}
	}

	std::mutex mutex;
	std::condition_variable wake;
	std::deque<Fn> jobs;
	std::size_t free = 0;
	bool isOver = false;
	// Declared last and so destroyed first: the threads still use the members above until they are
	// joined.
	std::vector<Thread> threads; // join when they die
};

// A request and its answer, each with a limit as a whole: whoever sends a byte now and then, or reads so,
// holds up nobody for long.
class Line : public httplib::Stream {
public:
	// The time for reading starts with the connection, that for writing only with the first write,
	// so the work in between uses up neither.
	Line(int handle, double patience) : handle(handle), readUntil(In(patience)) {}

	bool is_readable() const override { return Wait(POLLIN, readUntil); }
	bool is_writable() const override { return Wait(POLLOUT, writeUntil); }
	ssize_t read(char* target, std::size_t size) override {
		// Receives only when everything before has been handed out, so small reads don't each cost
		// a system call.
		if (start == end) {
			start = 0;
			const ssize_t count = is_readable() ? recv(handle, buffer.data(), buffer.size(), 0) : -1;
			// Failure, timeout and the caller's end all leave the buffer empty, so the next read
			// tries the socket again.
			end = count > 0 ? std::size_t(count) : 0;
			if (count <= 0) return count;
		}
		// May give less than was asked for; the rest takes another read.
		const std::size_t count = std::min(size, end - start);
		std::copy_n(buffer.data() + start, count, target);
		start += count;
		return ssize_t(count);
	}
	ssize_t write(const char* data, std::size_t size) override {
		constexpr double patience = 60;
		// A default time marks that nothing was written yet. Later writes share the limit of the
		// first.
		if (writeUntil == Time()) writeUntil = In(patience);
		for (std::size_t sent = 0; sent < size;) {
			if (!is_writable()) return -1;
			// Without MSG_DONTWAIT a large piece could block beyond the limit, and without
			// MSG_NOSIGNAL a caller who has gone would end the process with a signal.
			const ssize_t count = send(handle, data + sent, size - sent, MSG_NOSIGNAL | MSG_DONTWAIT);
			if (count < 0 && errno != EAGAIN && errno != EINTR) return -1;
			// An interrupted or full send counts as 0 bytes and is tried again until the time is
			// over.
			sent += std::size_t(std::max<ssize_t>(count, 0));
		}
		return ssize_t(size);
	}
	void get_remote_ip_and_port(std::string& ip, int& port) const override { Tell(getpeername, ip, port); }
	void get_local_ip_and_port(std::string& ip, int& port) const override { Tell(getsockname, ip, port); }
	int socket() const override { return handle; }

private:
	using Clock = std::chrono::steady_clock;
	using Time = Clock::time_point;

	static Time In(double seconds) {
		return Clock::now() +
			   std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
	}
	bool Wait(short event, Time until) const {
		// The end is fixed, so each wait gets only what earlier ones left. A negative time must
		// not reach poll, which would take it as no limit.
		const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(until - Clock::now()).count();
		pollfd one{handle, event, 0};
		return left > 0 && poll(&one, 1, int(left)) > 0;
	}
	// Both getpeername and getsockname fit here. If the call fails, ip and port stay as they were.
	void Tell(decltype(getpeername)* ask, std::string& ip, int& port) const {
		sockaddr_in address{};
		socklen_t size = sizeof address;
		if (ask(handle, reinterpret_cast<sockaddr*>(&address), &size) != 0) return;
		char text[INET_ADDRSTRLEN] = "";
		ip = inet_ntop(AF_INET, &address.sin_addr, text, sizeof text);
		port = ntohs(address.sin_port);
	}

	const int handle;
	const Time readUntil;
	Time writeUntil;
	std::array<char, 4096> buffer;
	std::size_t start = 0, end = 0; // of what was received and not read
};

// One request on each connection: on one in use, clients resend by themselves what goes wrong.
class PatientServer : public httplib::Server {
public:
	double patience = 0;

private:
	bool process_and_close_socket(int handle) override {
		Line line(handle, patience);
		bool isClosed = false;
		// The true tells the library to close after this answer, and the caller learns it from the
		// headers.
		const bool served = process_request(line, true, isClosed, {});
		shutdown(handle, SHUT_RDWR);
		close(handle);
		return served;
	}
};

struct Server::Wire {
	PatientServer http;
	int listener = -1; // socket
	std::string controlKey;
};

// Ends the connection of a request without an answer.
static void HangUp(const Request& request) {
	// The library does not tell the socket: it is the one whose other end is the caller's port.
	for (int socket = 3; socket < 4096; ++socket) {
		// The search starts at 3 because 0 to 2 are the standard streams.
		sockaddr_in peer{};
		socklen_t size = sizeof peer;
		// Fails for handles that are unused, files or not connected, which passes them over. The
		// match is only shut down; process_and_close_socket still closes it.
		if (getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) == 0 &&
			peer.sin_family == AF_INET && ntohs(peer.sin_port) == request.remote_port)
			shutdown(socket, SHUT_RDWR);
	}
}

static void SendHalf(std::string body, const std::string& type, Response& response) {
	// Read before the body is moved into the provider. The full size is announced although half of
	// it is sent.
	const std::size_t size = body.size();
	response.set_content_provider(
		size, type, [body = std::move(body)](std::size_t offset, std::size_t, httplib::DataSink& sink) {
			// Of 100 bytes, 50 go out at offset 0; the next call comes with offset 50 and returns
			// false, which ends the connection early.
			if (offset == 0) sink.write(body.data(), body.size() / 2);
			return offset == 0 && body.size() / 2 > 0; // then it breaks off
		});
}

// Sends what `make` gives, unless the request was chosen to go wrong.
static void Serve(Faults& faults, std::string_view path, const Request& request, Response& response,
	const char* type, const std::function<std::optional<std::string>()>& make) {
	// The kind decides whether the request still takes effect. Code, and Lose without seconds,
	// return before make runs, so nothing is done. The others let make do its work and disturb
	// only the answer.
	const auto fault = faults.Take(path);
	if (fault && fault->kind == Fault::Code)
		return response.set_content(fmt::format(R"({{"code":{0},"ret":{0}}})", fault->code), type);
	// With seconds, the caller is cut off first and the request is carried out later, as if only
	// the answer had been lost on the way.
	if (fault && fault->kind == Fault::Lose) {
		HangUp(request);
		if (fault->seconds == 0) return;
		faults.Wait(fault->seconds);
	}

	auto body = make();
	// Comes before the remaining faults, so a missing page is a 404 even when one was chosen.
	if (!body) {
		response.status = 404;
		return;
	}
	if (fault) {
		switch (fault->kind) {
		case Fault::Delay: faults.Wait(fault->seconds); break;
		case Fault::Drop: return HangUp(request);
		case Fault::Half: return SendHalf(std::move(*body), type, response);
		case Fault::Status: response.status = fault->code; break;
		// Changes one byte in the middle; the length stays right.
		case Fault::Corrupt: (*body)[body->size() / 2] ^= 0x55; break;
		// Code has returned above, and Lose has already hung up and waited.
		case Fault::Code:
		case Fault::Lose: break;
		}
	}
	response.set_content(std::move(*body), type);
}

// Parameters of address and body alike. Only those of the address are signed.
static bool IsSigned(std::string_view path, const httplib::Params& given, std::string_view key) {
	const auto sent = given.find("sig");
	if (sent == given.end()) return false;
	Params query;
	// Form names are left out because they came with the body, which the POST handler puts among
	// the same parameters.
	for (const auto& [name, value] : given)
		if (!signing::IsFormName(name)) query.emplace_back(name, value);
	return signing::Sign(path, std::move(query), key) == sent->second;
}

static std::string AnswerGame(
	GameService& game, std::string_view key, const std::string& path, const Request& request) {
	// One end point is answered without a signature; for the others it is checked before the game
	// sees the request.
	if (path != request::ConfigEntry::endPoint.path && !IsSigned(path, request.params, key))
		return WriteJson({{"code", ResultCode::BadSignature}, {"error", "bad signature"}});
	return game.Answer(path, {request.params.begin(), request.params.end()});
}

static std::optional<Fault> ReadFault(const Request& request) {
	// The position in this list is cast to Fault::Kind, so both must keep the same order: "half"
	// stands at index 3 and becomes the kind of value 3.
	static constexpr std::string_view kinds[] = {
		"delay", "code", "drop", "half", "status", "corrupt", "lose"};
	const auto kind = std::find(std::begin(kinds), std::end(kinds), request.get_param_value("kind"));
	// An unknown kind gives no fault, which the control handler answers with 400.
	if (kind == std::end(kinds)) return {};
	Fault fault;
	fault.kind = static_cast<Fault::Kind>(kind - std::begin(kinds));
	fault.path = request.get_param_value("path");
	ParseNumber(request.get_param_value("times"), fault.times);
	ParseNumber(request.get_param_value("seconds"), fault.seconds);
	ParseNumber(request.get_param_value("code"), fault.code);
	return fault;
}

Server::Server(const Settings& settings, const Clock& clock)
	: game(settings, clock), patches(settings.bundles), payments(game, settings.application),
	  wire(std::make_unique<Wire>()) {
	httplib::Server& http = wire->http;
	wire->http.patience = settings.patience;
	http.new_task_queue = [] { return new Callers; };
	// At most 1 MiB of body.
	http.set_payload_max_length(1 << 20);
	// The library limits neither what comes in pieces nor what comes packed.
	http.set_pre_routing_handler([](const Request& request, Response& response) {
		// Other requests get 415 before a handler runs, so the limit above holds for what is left.
		const bool isPlain =
			!request.has_header("Transfer-Encoding") && !request.has_header("Content-Encoding");
		if (isPlain) return httplib::Server::HandlerResponse::Unhandled;
		response.status = 415;
		return httplib::Server::HandlerResponse::Handled;
	});
	http.set_tcp_nodelay(true);
	http.set_socket_options([this](int socket) { // by itself it would share its port with another server
		const int yes = 1;
		// Lets a new server take the port while old connections on it are still winding down.
		setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
		// The library calls this while it binds, so the socket is known before listen is called
		// below.
		wire->listener = socket;
	});

	// The key is copied, since the handlers live longer than the settings passed in.
	const auto answerGame = [this, key = settings.key](const Request& request, Response& response) {
		const std::string path = request.matches[1];
		Serve(faults, path, request, response, json, [&] { return AnswerGame(game, key, path, request); });
	};
	// Must come before the general pattern, because the library takes the first that matches. It
	// needs no signature and takes no faults.
	http.Get(
		"/game/result", [this](const Request&, Response& response) { // the game takes it from its own pages
			response.set_content(game.news.HelpPage("code").value_or(""), "text/html; charset=utf-8");
		});
	http.Get("/game/(.*)", answerGame);
	// The library itself reads forms of 8 KB at most.
	http.Post("/game/(.*)",
		[answerGame](const Request& request, Response& response, const httplib::ContentReader& read) {
			std::string form;
			const auto take = [&form](const char* piece, std::size_t size) {
				form.append(piece, size);
				return true;
			};
			// The library stops reading on failure or when the body is too long; then nothing
			// reaches the game.
			if (!read(take)) return;
			// The request is constant, so the fields of the body join those of the address in a
			// copy. ReadForm leaves escapes alone, so names and values are unescaped here.
			Request whole = request;
			for (const auto& [name, value] : PaymentService::ReadForm(form))
				whole.params.emplace(PercentUnescape(name), PercentUnescape(value));
			answerGame(whole, response);
		});
	http.Get(
		"/alt/.*", [](const Request&, Response& response) { response.set_content("{\"code\":1}", json); });

	http.Get("/patch/(.*)", [this](const Request& request, Response& response) {
		const std::string path = request.matches[1];
		const bool isJson = path == "list" || path == "map";
		Serve(faults, "patch/" + path, request, response, isJson ? json : "application/zip",
			[&]() -> std::optional<std::string> {
				if (path == "list") return WriteJson(patches.List());
				if (path == "map") return WriteJson(patches.BackgroundMap());
				// "ui.zip" asks for the archive "ui"; a path without the ending gives nothing, and
				// Serve makes that a 404.
				if (!path.ends_with(".zip")) return {};
				return patches.Archive(std::string_view(path).substr(0, path.size() - 4));
			});
	});

	http.Get("/(news|help)/([a-z0-9]+)", [this, &clock](const Request& request, Response& response) {
		const std::string kind = request.matches[1], name = request.matches[2];
		if (kind == "help")
			return Serve(faults, "help/" + name, request, response, "text/html; charset=utf-8",
				[&] { return game.news.HelpPage(name); });
		int uid = 0;
		ParseNumber(request.get_param_value("player"), uid);
		// A copy, so that the page and the number of pages are worked out from the same state.
		const Player player = game.FindPlayer(uid);
		const int now = int(clock.Now());
		Serve(faults, "news/" + name, request, response, "text/plain; charset=utf-8",
			[&] { return game.news.Page(name, player, now); });
		// Setting the header after Serve is early enough: the answer goes out only when the
		// handler returns.
		const std::size_t pages = game.news.Sheet()->CurrentPages(player, now).size();
		response.set_header("Pages", std::to_string(pages));
	});

	if (settings.login)
		login.emplace(settings.data)
			.Serve(
				http,
				[this](const std::string& openId, const std::string& token) {
					return game.HasLogin(openId, token);
				},
				[this] { return game.PublisherAccounts("ZQ"); });
	http.Post("/v1/r/[^/]+/(.*)", [this](const Request& request, Response& response) {
		const auto fields = PaymentService::ReadForm(request.body);
		const std::string operation = request.matches[1];
		const auto command = fields.find("cmd");
		// Faults go by the command if there is one: iap_proc with cmd=order is chosen as
		// "pay/order". The operation itself still goes to Answer.
		Serve(faults, "pay/" + (command == fields.end() ? operation : command->second), request, response,
			json, [&] { return payments.Answer(operation, fields); });
	});

	if (settings.control) {
		// New at each start, so a key from an earlier run no longer works.
		wire->controlKey = RandomHex(16);
		// Written before the port opens, so the key can be read as soon as the server answers.
		// Whoever can read the file can control the faults.
		if (!WriteFile(settings.data / "control.key", AsBytes(wire->controlKey), FileMode::OwnerOnly))
			throw std::runtime_error("Cannot write " + (settings.data / "control.key").string());
		http.Post("/control/(fault|clear)", [this](const Request& request, Response& response) {
			// Reading changes nothing, so it may come before the key is checked.
			const auto fault = ReadFault(request);
			if (request.get_param_value("key") != wire->controlKey)
				response.status = 403;
			else if (request.matches[1] == "clear")
				faults.Clear();
			else if (fault)
				faults.Add(*fault);
			else
				response.status = 400;
		});
	}

	// Only programs on this machine can connect.
	const char* host = "127.0.0.1";
	// Port 0 takes any free one. A failure gives -1 in both cases and ends in the exception below.
	port = settings.port == 0 ? http.bind_to_any_port(host)
							  : (http.bind_to_port(host, settings.port) ? settings.port : -1);
	if (port <= 0) throw std::runtime_error("Port " + std::to_string(settings.port) + " is taken.");
	// The socket has been listening since it was bound; calling listen again only lengthens its
	// queue.
	listen(wire->listener, callersAtOnce); // the library lets five wait, and others try again after a second
	// Set before the thread starts, so no request finds the address missing.
	game.address = "http://127.0.0.1:" + std::to_string(port);
	// The constructor then waits until the server runs, because the library ignores a stop that
	// comes earlier.
	thread = Thread("server", [this] { wire->http.listen_after_bind(); });
	while (!http.is_running()) std::this_thread::yield();
}

Server::~Server() {
	// The server ends only when Callers has joined its threads, and one of them may be in
	// faults.Wait, so the faults are cleared first.
	faults.Clear();
	wire->http.stop();
}
