#include "engine/audio/sound.h"
#include "engine/base/log.h"
#include "engine/platform/files.h"
#include <filesystem>
#include <sndfile.h>
#include <unistd.h>

// Where rendered sounds lie.

namespace engine {

// Many effects may begin at once, so they are kept as FLAC, which is read in no time. What lasts longer takes a quarter of
// the place as Vorbis.
static bool Write(const Sound& sound, const std::string& file) {
    auto samples = sound.Render();
    constexpr float longest = 5;
    SF_INFO info{.samplerate = Sound::Rate, .channels = 2};
    info.format = sound.Length() > longest ? SF_FORMAT_OGG | SF_FORMAT_VORBIS : SF_FORMAT_FLAC | SF_FORMAT_PCM_16;
    SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
    if (!out) return false;
    // A single channel comes from both sides. The sound library would place it in the room, where it is 4 decibels softer
    // than music.
    auto channels = std::size_t(sound.Channels());
    std::vector<std::int16_t> both;
    both.reserve(samples.size() / channels * 2);
    for (std::size_t i = 0; i < samples.size(); i += channels) {
        both.push_back(samples[i]);
        both.push_back(samples[i + channels - 1]);
    }
    // Vorbis takes all of a part onto the stack.
    constexpr std::size_t part = 8192;
    bool isWhole = true;
    for (std::size_t i = 0; i < both.size(); i += part) {
        auto count = sf_count_t(std::min(part, both.size() - i));
        isWhole &= sf_write_short(out, both.data() + i, count) == count;
    }
    return !sf_close(out) && isWhole;
}

std::string Sound::SamplesFolder() { return Files->Content() + "/Samples"; }

std::string Sound::SamplesFile() const {
    std::string name = std::string(FileName()) + "-" + std::to_string(RenderVersion) + "-" + std::to_string(_checksum);
    std::string file = SamplesFolder() + "/" + name + ".samples";
    // A power cut soon after a build leaves empty files.
    if (Files->Size(file) > 0) return file;
    std::error_code error;
    std::filesystem::create_directories(SamplesFolder(), error);
    // Another build or a game may render it at the same time.
    std::string fresh = file + "~" + std::to_string(getpid());
    if (!Write(*this, fresh) || !Files->Move(fresh, file))
        Log->Error(file + " can't be written, so a sound is missing");
    return file;
}
}
