// Plays a piece from its recipe into a Vorbis file that loops without a seam.
//
//   music RECIPE FILE
//
// "tempo N" gives the beats a minute, "track INSTRUMENT VOLUME PAN ROOM" begins a part. Its lines hold notes:
// "E4/1.5" for a beat and a half, "C3+E3+G3/4" for a chord, "-/2" for a rest, "x/1" for a drum; without "/"
// the last length goes on. A line that begins with "4x" is played four times.

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iostream>
#include <map>
#include <numbers>
#include <random>
#include <sstream>
#include <string>
#include <vector>

// A recipe becomes sound in three steps: ReadPiece turns its lines into tracks of notes, Play
// mixes them, and Write encodes the mix. PlayTrack renders a track into buffers of its own through
// PlayNote or PlayDrum, then adds it to two shared mixes, one dry and one that feeds Reverberate.
// Both mixes are longer than the piece, and Play folds the surplus back onto the beginning. Notes
// are counted in beats until PlayTrack turns them into sample positions. Errors are thrown and end
// in main.
constexpr int rate = 44100;
constexpr float fullTurn = 2 * std::numbers::pi_v<float>;

struct Instrument {
	std::vector<float> overtones;          // loudness of the first, second ... multiple of the pitch
	float attack, decay, sustain, release; // seconds; share that stays while the note is held
	float detune = 0;                      // share of the pitch by which both ears differ
	float vibrato = 0;
};

// Values go by position, in the order of the fields; detune and vibrato stay 0 where a row ends
// early.
const std::map<std::string, Instrument> instruments = {
	{"bell", {{1, 0.32f, 0.06f, 0.14f, 0, 0.04f}, 0.004f, 1.3f, 0, 0.9f}},
	{"pluck", {{1, 0.5f, 0.33f, 0.2f, 0.12f, 0.08f, 0.05f}, 0.004f, 0.4f, 0, 0.2f, 0.0015f}},
	{"pad", {{1, 0.42f, 0.22f, 0.1f, 0.05f}, 0.55f, 2, 0.8f, 1.2f, 0.004f}},
	{"strings",
		{{1, 0.6f, 0.45f, 0.3f, 0.2f, 0.14f, 0.1f, 0.07f, 0.05f}, 0.09f, 1.5f, 0.8f, 0.3f, 0.003f, 0.003f}},
	{"flute", {{1, 0.22f, 0.1f, 0.03f}, 0.06f, 1, 0.85f, 0.18f, 0.001f, 0.006f}},
	{"brass", {{0.8f, 1, 0.8f, 0.55f, 0.38f, 0.24f, 0.15f, 0.09f, 0.05f}, 0.04f, 0.5f, 0.7f, 0.15f, 0.002f,
				  0.002f}},
	{"bass", {{1, 0.55f, 0.28f, 0.12f, 0.05f}, 0.006f, 0.6f, 0.45f, 0.08f}},
	{"growl", {{1, 0.8f, 0.7f, 0.5f, 0.4f, 0.3f, 0.22f, 0.15f, 0.1f}, 0.008f, 0.35f, 0.35f, 0.07f, 0.003f}},
};

struct Drum {
	float from, to, fall;  // pitch and the seconds in which it falls
	float tone, noise;     // loudness
	float seconds, bright; // of the noise: 0 dull, 1 hissing
};

// With a tone of 0 the pitch is not heard, but its fall must still not be 0, as PlayDrum divides
// by it.
const std::map<std::string, Drum> drums = {
	{"kick", {150, 46, 0.05f, 1, 0.12f, 0.3f, 0.2f}},
	{"snare", {230, 180, 0.03f, 0.35f, 0.6f, 0.2f, 0.6f}},
	{"hat", {1, 1, 1, 0, 0.5f, 0.05f, 1}},
	{"shaker", {1, 1, 1, 0, 0.35f, 0.09f, 0.85f}},
	{"tom", {140, 85, 0.1f, 0.9f, 0.08f, 0.35f, 0.2f}},
	{"drum", {95, 58, 0.12f, 1, 0.15f, 0.8f, 0.1f}},
	{"crash", {1, 1, 1, 0, 0.5f, 1.6f, 0.9f}},
};

struct Note {
	std::vector<float> pitches; // none: a rest; 0: a drum
	double beats = 1;
};

struct Track {
	std::string instrument;
	float volume = 0.2f, pan = 0, room = 0.2f;
	std::vector<Note> notes;
};

struct Piece {
	double tempo = 100;
	std::vector<Track> tracks;
};

// Both ears start as silence of equal length, so that the players can simply add to them.
struct Stereo {
	std::vector<float> left, right;
	explicit Stereo(std::size_t length) : left(length), right(length) {}
};

[[noreturn]] void Fail(const std::string& why) { throw std::runtime_error(why); }

// "F#4"; 0 for "x".
float PitchOf(const std::string& name) {
	if (name == "x") return 0;
	// The place in this string is the number of semitones above C, and the blanks stand for the
	// black keys: E is 4, F is 5, A is 9.
	const auto step = std::string("C D EF G A B").find(name[0]);
	const bool isSharp = name.size() == 3 && name[1] == '#', isFlat = name.size() == 3 && name[1] == 'b';
	if (step == std::string::npos || name[0] == ' ' || !std::isdigit(name.back()) || name.size() > 3) {
		Fail("'" + name + "' is no note");
	}
	// A4 gives 9 + 48 = 57, the key tuned to 440 Hz; F#4 gives 5 + 1 + 48 = 54 and so about 370
	// Hz.
	const int key = int(step) + isSharp - isFlat + 12 * (name.back() - '0');
	return 440 * std::pow(2.0f, float(key - 57) / 12);
}

// A rest comes back without pitches but with its beats, so it still moves the time on. A length
// that is no number makes std::stod throw.
Note ReadNote(const std::string& word, double lastBeats) {
	const auto slash = word.find('/');
	Note note{{}, slash == word.npos ? lastBeats : std::stod(word.substr(slash + 1))};
	std::istringstream names(word.substr(0, slash));
	for (std::string name; std::getline(names, name, '+');) {
		if (name != "-") note.pitches.push_back(PitchOf(name));
	}
	return note;
}

Piece ReadPiece(std::istream& lines) {
	Piece piece;
	for (std::string line; std::getline(lines, line);) {
		std::istringstream words(line);
		std::string first;
		// Only a first word that begins with "#" makes a remark; "F#4" remains a note.
		if (!(words >> first) || first[0] == '#') continue;
		if (first == "tempo") {
			words >> piece.tempo;
			continue;
		}
		if (first == "track") {
			Track track;
			words >> track.instrument >> track.volume >> track.pan >> track.room;
			if (!words || !(instruments.contains(track.instrument) || drums.contains(track.instrument))) {
				Fail("'" + line + "' is no track");
			}
			piece.tracks.push_back(track);
			continue;
		}
		if (piece.tracks.empty()) Fail("notes before the first track");
		int times = 1;
		// The size tells a repeat such as "4x" from a lone "x", which is a drum beat.
		if (first.ends_with('x') && first.size() > 1)
			times = std::stoi(first);
		else
			words.seekg(0);
		std::vector<Note> played;
		for (std::string word; words >> word;)
			played.push_back(ReadNote(word, played.empty() ? 1 : played.back().beats));
		auto& notes = piece.tracks.back().notes;
		for (; times > 0; --times) notes.insert(notes.end(), played.begin(), played.end());
	}
	return piece;
}

double Beats(const Track& track) {
	double beats = 0;
	for (const Note& note : track.notes) beats += note.beats;
	return beats;
}

// Loudness at `time` seconds for a key let go after `held`. A decay time leaves about 5% of what
// lies above the sustain level (e^-3), a release time about 2% (e^-4).
float Envelope(const Instrument& instrument, float time, float held) {
	const auto sounding = [&](float t) {
		const float rise = std::min(t / instrument.attack, 1.0f);
		const float fall = std::exp(-std::max(t - instrument.attack, 0.0f) * 3 / instrument.decay);
		return rise * (instrument.sustain + (1 - instrument.sustain) * fall);
	};
	if (time < held) return sounding(time);
	// The release starts from the level reached at `held`, even in the middle of the attack, so
	// the sound does not jump.
	return sounding(held) * std::exp(-(time - held) * 4 / instrument.release);
}

// One ear's share of a note.
void PlayNote(const Instrument& instrument, float pitch, float held, float volume, std::size_t start,
	std::vector<float>& ear) {
	// After 1.6 releases only e^-6.4, less than 0.2%, is left, so the cut is not heard. `start`
	// must not lie beyond the end of `ear`, for the subtraction is unsigned.
	const auto length = std::min(std::size_t((held + instrument.release * 1.6f) * rate), ear.size() - start);
	std::vector<float> loudness(length), turn(length);
	for (std::size_t i = 0; i < length; ++i) {
		const float time = float(i) / rate;
		// Vibrato grows to its full depth over the first half second.
		const float swing = instrument.vibrato * std::min(time * 2, 1.0f);
		loudness[i] = Envelope(instrument, time, held) * volume;
		// The step of the fundamental's phase per sample; each overtone multiplies it, so all
		// follow the same vibrato.
		turn[i] = fullTurn * pitch / rate * (swing > 0 ? 1 + swing * std::sin(fullTurn * 5.2f * time) : 1);
	}
	for (std::size_t n = 0; n < instrument.overtones.size(); ++n) {
		const float multiple = float(n + 1);
		// Leaves out what would come too near half the sample rate and fold back as a false tone:
		// the limit is 17640 Hz.
		if (instrument.overtones[n] == 0 || pitch * multiple > rate * 0.4f) continue;
		// Of a plucked note, high overtones die first.
		const float dying = instrument.sustain > 0 ? 1 : std::exp(-float(n) * 1.2f / instrument.decay / rate);
		float phase = float(n) * 0.7f, level = instrument.overtones[n];
		for (std::size_t i = 0; i < length; ++i) {
			phase += turn[i] * multiple;
			// One subtraction is enough, as the limit above keeps a step well below a full turn.
			// Small phases also keep the float precise.
			if (phase > fullTurn) phase -= fullTurn;
			ear[start + i] += std::sin(phase) * level * loudness[i];
			level *= dying;
		}
	}
}

void PlayDrum(
	const Drum& drum, float volume, std::size_t start, std::vector<float>& ear, std::minstd_rand& dice) {
	std::uniform_real_distribution<float> noise(-1, 1);
	float phase = 0, low = 0;
	for (std::size_t i = 0; i < std::size_t(drum.seconds * rate) && start + i < ear.size(); ++i) {
		const float time = float(i) / rate;
		// The pitch nears `to` exponentially: a kick starts at 150 Hz and after 0.05 seconds is at
		// 46 + 104 * 0.37, about 84 Hz. Adding up steps keeps the wave unbroken while it falls.
		phase += fullTurn * (drum.to + (drum.from - drum.to) * std::exp(-time / drum.fall)) / rate;
		const float raw = noise(dice);
		// `low` trails the noise and so holds its dull part; what remains of `raw` without it is
		// the hiss. `bright` blends the two.
		low += (raw - low) * (0.08f + 0.5f * (1 - drum.bright));
		const float hiss = drum.bright * (raw - low) + (1 - drum.bright) * low;
		const float fading = std::exp(-time * 5 / drum.seconds);
		ear[start + i] += (std::sin(phase) * drum.tone + hiss * drum.noise) * fading * volume;
	}
}

void PlayTrack(const Track& track, double tempo, Stereo& dry, Stereo& room) {
	Stereo own(dry.left.size());
	// The fixed seed makes every run play alike. Drums draw their noise from the same dice, so
	// that successive hits differ.
	std::minstd_rand dice(7);
	std::uniform_real_distribution<float> touch(0.88f, 1.0f);
	const auto drum = drums.find(track.instrument);
	double beat = 0;
	for (const Note& note : track.notes) {
		// Counted from the sum of beats, not from the last start, so that rounding does not pile
		// up. At tempo 100, beat 1.5 starts at 0.9 seconds, sample 39690.
		const auto start = std::size_t(beat * 60 / tempo * rate);
		// A note is let go a little early, which parts it from the next, and its loudness varies
		// by up to 12%.
		const float held = float(note.beats * 60 / tempo) * 0.96f, volume = touch(dice);
		beat += note.beats;
		for (const float pitch : note.pitches) {
			if (drum != drums.end()) {
				PlayDrum(drum->second, volume, start, own.left, dice);
				continue;
			}
			const Instrument& instrument = instruments.at(track.instrument);
			PlayNote(instrument, pitch * (1 - instrument.detune), held, volume, start, own.left);
			if (instrument.detune > 0) {
				PlayNote(instrument, pitch * (1 + instrument.detune), held, volume, start, own.right);
			}
		}
	}
	// These leave own.right silent, so the left ear serves both sides. The drum is tested first
	// because `at` would throw for its name.
	const bool isMono = drum != drums.end() || instruments.at(track.instrument).detune == 0;
	const auto& right = isMono ? own.left : own.right;
	// Panning only lowers the far side: volume 0.2 with pan 0.5 gives 0.1 left and 0.2 right. Pan
	// should stay from -1 to 1, beyond which a side turns negative.
	const float toLeft = track.volume * std::min(1 - track.pan, 1.0f),
				toRight = track.volume * std::min(1 + track.pan, 1.0f);
	for (std::size_t i = 0; i < own.left.size(); ++i) {
		dry.left[i] += own.left[i] * toLeft;
		dry.right[i] += right[i] * toRight;
		room.left[i] += own.left[i] * toLeft * track.room;
		room.right[i] += right[i] * toRight * track.room;
	}
}

// Combs for the tail, then all-pass filters that blur it.
void Reverberate(std::vector<float>& ear, int spread) {
	std::vector<float> sum(ear.size());
	for (const int delay : {1687, 1801, 2053, 2251, 2399, 2617}) {
		std::vector<float> line(delay + spread);
		float dull = 0;
		for (std::size_t i = 0; i < ear.size(); ++i) {
			// The line is a ring, so this cell still holds what was stored one delay ago; it must
			// be read before it is overwritten.
			float& cell = line[i % line.size()];
			sum[i] += cell;
			dull += (cell - dull) * 0.55f;
			// The feedback has to stay below 1 or the tail would never fade; `dull` takes more
			// treble from it with each round.
			cell = ear[i] + dull * 0.84f;
		}
	}
	for (const int delay : {556, 441, 225}) {
		std::vector<float> line(delay + spread);
		for (std::size_t i = 0; i < sum.size(); ++i) {
			float& cell = line[i % line.size()];
			// Taking half the input off here and feeding half the output back below keeps all
			// frequencies equally loud; the two factors must match.
			const float out = cell - 0.5f * sum[i];
			cell = sum[i] + 0.5f * out;
			sum[i] = out;
		}
	}
	std::ranges::transform(sum, ear.begin(), [](float sample) { return sample * 0.22f; });
}

Stereo Play(const Piece& piece) {
	double beats = 0;
	for (const Track& track : piece.tracks) beats = std::max(beats, Beats(track));
	for (const Track& track : piece.tracks) {
		// Tracks of unequal length would drift apart in the loop. The tolerance allows for rounded
		// lengths such as 0.333.
		if (std::abs(Beats(track) - beats) > 0.01) {
			Fail(track.instrument + " has " + std::to_string(Beats(track)) + " beats, others " +
				 std::to_string(beats));
		}
	}
	const auto length = std::size_t(beats * 60 / piece.tempo * rate);
	// Room for the last releases and the echo to die away before they are folded back.
	constexpr std::size_t tail = 5 * rate;
	Stereo dry(length + tail), room(length + tail);
	for (const Track& track : piece.tracks) PlayTrack(track, piece.tempo, dry, room);
	Reverberate(room.left, 0);
	Reverberate(room.right, 23);

	// What rings on after the end belongs to the beginning.
	Stereo loop(length);
	for (std::size_t i = 0; i < length + tail; ++i) {
		// The remainder also serves a piece shorter than the tail, which then wraps round several
		// times.
		loop.left[i % length] += dry.left[i] + room.left[i];
		loop.right[i % length] += dry.right[i] + room.right[i];
	}
	float peak = 0;
	for (std::size_t i = 0; i < length; ++i)
		peak = std::max({peak, std::abs(loop.left[i]), std::abs(loop.right[i])});
	for (auto* ear : {&loop.left, &loop.right}) {
		// The loudest sample lands at 0.8, while softer ones are lifted: half the peak becomes
		// about 0.52 instead of 0.4.
		for (float& sample : *ear) sample = 0.8f * std::tanh(1.2f * sample / peak) / std::tanh(1.2f);
	}
	return loop;
}

void Write(const Stereo& sound, const std::string& file) {
	std::ofstream out(file, std::ios::binary);
	vorbis_info info;
	vorbis_info_init(&info);
	if (vorbis_encode_init_vbr(&info, 2, rate, 0.35f) != 0) Fail("the encoder refuses");
	vorbis_comment comment;
	vorbis_comment_init(&comment);
	vorbis_dsp_state state;
	vorbis_block block;
	vorbis_analysis_init(&state, &info);
	vorbis_block_init(&state, &block);
	ogg_stream_state stream;
	ogg_stream_init(&stream, 1);

	const auto put = [&](const ogg_page& page) {
		out.write(reinterpret_cast<const char*>(page.header), page.header_len);
		out.write(reinterpret_cast<const char*>(page.body), page.body_len);
	};
	ogg_packet packets[3];
	vorbis_analysis_headerout(&state, &comment, &packets[0], &packets[1], &packets[2]);
	for (auto& packet : packets) ogg_stream_packetin(&stream, &packet);
	ogg_page page;
	while (ogg_stream_flush(&stream, &page)) put(page);

	constexpr std::size_t piece = 4096;
	// `count` starts at 1 only to enter the loop. 10000 samples go as 4096, 4096, 1808 and 0, and
	// that last 0 tells the encoder that the sound is over, so it hands out its remaining blocks.
	for (std::size_t at = 0, count = 1; count > 0; at += count) {
		count = std::min(piece, sound.left.size() - at);
		if (count > 0) {
			float** buffer = vorbis_analysis_buffer(&state, int(count));
			std::copy_n(&sound.left[at], count, buffer[0]);
			std::copy_n(&sound.right[at], count, buffer[1]);
		}
		vorbis_analysis_wrote(&state, int(count));
		while (vorbis_analysis_blockout(&state, &block) == 1) {
			vorbis_analysis(&block, nullptr);
			vorbis_bitrate_addblock(&block);
			for (ogg_packet packet; vorbis_bitrate_flushpacket(&state, &packet);) {
				ogg_stream_packetin(&stream, &packet);
				while (ogg_stream_pageout(&stream, &page)) put(page);
			}
		}
	}
	while (ogg_stream_flush(&stream, &page)) put(page);
	ogg_stream_clear(&stream);
	vorbis_block_clear(&block);
	vorbis_dsp_clear(&state);
	vorbis_comment_clear(&comment);
	vorbis_info_clear(&info);
	// The stream keeps earlier errors, so this also catches a file that could not be opened.
	if (!out.flush()) Fail(file + " could not be written");
}

int main(int count, char** arguments) {
	try {
		if (count != 3) Fail("usage: music RECIPE FILE");
		std::ifstream recipe(arguments[1]);
		if (!recipe) Fail("no such recipe");
		// The file is opened only once the whole piece is mixed, so a faulty recipe leaves an
		// existing one untouched.
		Write(Play(ReadPiece(recipe)), arguments[2]);
	} catch (const std::exception& error) {
		std::cerr << "music: " << (count > 1 ? arguments[1] : "") << ": " << error.what() << '\n';
		return 1;
	}
}
