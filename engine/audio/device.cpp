#include "engine/audio/device.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/work.h"
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <dlfcn.h>
#include <mutex>
#include <sndfile.h>
#include <thread>

namespace engine {

namespace {

constexpr std::size_t Outputs = 32;

// Seconds between two looks for a device.
constexpr double NextLook = 5;
constexpr double FadeTime = 0.05;
constexpr ALCenum Connected = 0x313;

// Closed by whoever lets go of it last.
struct Card {
    ALCdevice* device = nullptr;
    ~Card() {
        if (device) alcCloseDevice(device);
    }
};

// A sound on its way from its file to the device. The main thread makes and changes it, another one reads a second of it
// ahead, in parts, and begins it.
class Stream {
public:
    Stream(const Sound& sound, double begin, double position)
        : _file(sound.SamplesFile()), _begin(begin), _from(sf_count_t(position * Sound::Rate)),
          _fadesIn(_from > 0 || sound.RingsOn()) {
        alGenSources(1, &_source);
    }
    ~Stream() {
        alDeleteSources(1, &_source);
        alDeleteBuffers(ALsizei(_parts.size()), _parts.data());
        sf_close(_samples);
    }

    void Change(float volume, float pitch, bool loops) {
        alSourcef(_source, AL_GAIN, volume);
        if (pitch > 0) alSourcef(_source, AL_PITCH, pitch);
        _loops = loops;
    }
    void Silence() { alSourcef(_source, AL_GAIN, 0); }
    bool Ended() const { return _isRead && StateOf() == AL_STOPPED; }

    // Begins when it is time, and answers how many seconds that is ahead.
    double Begin(double now) {
        if (now >= _begin && StateOf() == AL_INITIAL) {
            // What doesn't begin with silence would be heard as a click. A device fades in what doesn't start at its very
            // beginning.
            if (_fadesIn) alSourcei(_source, AL_SAMPLE_OFFSET, 2);
            alSourcePlay(_source);
        }
        return _begin - now;
    }

    // Reads one part more and answers true, unless there is enough of it.
    bool ReadPart() {
        ALint state = StateOf(), heard = 0;
        alGetSourcei(_source, AL_BUFFERS_PROCESSED, &heard);
        alSourceUnqueueBuffers(_source, heard, _parts.data());
        alDeleteBuffers(heard, _parts.data());
        _parts.erase(_parts.begin(), _parts.begin() + heard);
        if (_isRead || _parts.size() == Parts) return false;
        auto part = NextPart();
        ALuint buffer = 0;
        alGenBuffers(1, &buffer);
        _parts.push_back(buffer);
        alBufferData(buffer, AL_FORMAT_STEREO16, part.data(), ALsizei(part.size() * sizeof part[0]), Sound::Rate);
        alSourceQueueBuffers(_source, 1, &buffer);
        // It had run dry.
        if (state == AL_STOPPED) alSourcePlay(_source);
        _isRead = part.size() < PartSize;
        return true;
    }

private:
    static constexpr std::size_t Parts = 4;
    static constexpr std::size_t PartSize = Sound::Rate / Parts * 2;

    // It is shorter where the sound ends.
    std::vector<std::int16_t> NextPart() {
        if (!_samples) {
            SF_INFO info{};
            _samples = sf_open(_file.c_str(), SFM_READ, &info);
            sf_seek(_samples, _from, SEEK_SET);
        }
        std::vector<std::int16_t> part(PartSize);
        std::size_t size = 0;
        while (_samples && size < PartSize) {
            auto count = sf_read_short(_samples, part.data() + size, sf_count_t(PartSize - size));
            size += std::size_t(count);
            // A file that was cut off may have nothing to repeat.
            if (!count && !sf_seek(_samples, 0, SEEK_CUR)) break;
            if (size < PartSize && (!_loops || sf_seek(_samples, 0, SEEK_SET))) break;
        }
        part.resize(size);
        return part;
    }
    ALint StateOf() const {
        ALint state = AL_INITIAL;
        alGetSourcei(_source, AL_SOURCE_STATE, &state);
        return state;
    }

    const std::string _file;
    const double _begin;
    const sf_count_t _from;
    const bool _fadesIn;
    ALuint _source = 0;
    SNDFILE* _samples = nullptr;

    // Those that wait at the device, in their order.
    std::vector<ALuint> _parts;

    std::atomic<bool> _loops = false, _isRead = false;
};

struct Output {
    std::shared_ptr<Stream> stream;
    int number = 0;

    // The time at which it has faded out. 0 when it doesn't.
    double silentAt = 0;

    bool released = false;
};
}

struct SoundDevice::State {
    std::shared_ptr<Card> card;
    ALCcontext* context = nullptr;
    bool looking = false, canVanish = false;
    double nextLook = 0;
    int lastNumber = 0;

    // Neither a long frame nor busy workers shall make a pause, so a thread of its own reads the sounds.
    std::thread reader;

    // Guards what follows. Only the main thread changes the outputs.
    std::mutex mutex;
    std::condition_variable changed;
    std::vector<Output> outputs;
    bool hasNews = false, isHeld = false, isClosing = false;

    Output* Find(int number) {
        auto found = std::ranges::find(outputs, number, &Output::number);
        return found == outputs.end() ? nullptr : &*found;
    }
    template <class F> void Tell(F change) {
        std::lock_guard lock(mutex);
        change();
        hasNews = true;
        changed.notify_all();
    }
    void Read() {
        std::unique_lock lock(mutex);
        while (!isClosing) {
            hasNews = false;
            std::vector<std::shared_ptr<Stream>> streams;
            for (auto& output : outputs) streams.push_back(output.stream);
            lock.unlock();
            bool isEnough = true;
            double wait = 0.2;
            for (auto& stream : streams) {
                if (stream->ReadPart()) isEnough = false;
                double ahead = stream->Begin(Time->AudioTime());
                if (ahead > 0) wait = std::min(wait, ahead);
            }
            streams.clear();
            lock.lock();
            auto isAsked = [this] { return hasNews; };
            if (outputs.empty() || isHeld)
                changed.wait(lock, isAsked);
            else if (isEnough)
                changed.wait_for(lock, std::chrono::duration<double>(wait), isAsked);
        }
    }

    void Open(std::shared_ptr<Card> found) {
        context = alcCreateContext(found->device, nullptr);
        if (!context || !alcMakeContextCurrent(context)) return Close();
        alListenerf(AL_GAIN, Headroom);
        card = std::move(found);
        canVanish = alcIsExtensionPresent(card->device, "ALC_EXT_disconnect");
        isClosing = false;
        reader = std::thread([this] { Read(); });
    }
    void Close() {
        Tell([this] { isClosing = true; });
        if (reader.joinable()) reader.join();
        outputs.clear();
        if (context) {
            alcMakeContextCurrent(nullptr);
            alcDestroyContext(std::exchange(context, nullptr));
        }
        card = nullptr;
    }
};

SoundDevice::SoundDevice() : _state(std::make_unique<State>()) {}
SoundDevice::~SoundDevice() { _state->Close(); }
bool SoundDevice::IsOpen() const { return _state->card != nullptr; }

// Where there is no device, the sound library and ALSA below it would write nine lines into the terminal at each look.
static void Ignore(const char*, int, const char*, int, const char*, ...) {}
static void HushLibraries() {
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    void* set = dlsym(dlopen("libasound.so.2", RTLD_LAZY), "snd_lib_error_set_handler");
    if (set) reinterpret_cast<int (*)(decltype(&Ignore))>(set)(Ignore);
}

void SoundDevice::Look() {
    if (_state->card || _state->looking || Time->RealTime() < _state->nextLook) return;
    _state->looking = true;
    HushLibraries();
    auto card = std::make_shared<Card>();
    RunOnWorker(
        this, [card] { card->device = alcOpenDevice(nullptr); },
        [this, card] {
            _state->looking = false;
            _state->nextLook = Time->RealTime() + NextLook;
            if (card->device) _state->Open(card);
        });
}

void SoundDevice::Step() {
    if (!IsOpen()) return;
    ALCint connected = 1;
    if (_state->canVanish) alcGetIntegerv(_state->card->device, Connected, 1, &connected);
    if (!connected) {
        Log->Warning("The sound device has vanished");
        return _state->Close();
    }
    auto isOver = [now = Time->RealTime()](const Output& output) {
        return output.silentAt > 0 ? now >= output.silentAt : output.released && output.stream->Ended();
    };
    if (std::ranges::any_of(_state->outputs, isOver)) _state->Tell([&] { std::erase_if(_state->outputs, isOver); });
}

int SoundDevice::Start(const Sound& sound, double begin, double position, float volume, float pitch, bool loop) {
    if (!IsOpen() || _state->outputs.size() == Outputs) return 0;
    auto stream = std::make_shared<Stream>(sound, begin, position);
    stream->Change(volume, pitch, loop);
    _state->Tell([&] { _state->outputs.push_back({std::move(stream), ++_state->lastNumber}); });
    return _state->lastNumber;
}

bool SoundDevice::Has(int number) const { return _state->Find(number); }

void SoundDevice::Change(int number, float volume, float pitch, bool loop) {
    if (Output* output = _state->Find(number)) output->stream->Change(volume, pitch, loop);
}

void SoundDevice::Stop(int number) {
    Output* output = _state->Find(number);
    if (!output) return;
    // The device takes some milliseconds for this.
    output->stream->Silence();
    output->silentAt = Time->RealTime() + FadeTime;
}

void SoundDevice::Release(int number) {
    if (Output* output = _state->Find(number)) output->released = true;
}

// While its device runs, a phone stays awake and a desktop's sound card keeps its power.
static void Rest(ALCdevice* device, bool rests) {
    if (!alcIsExtensionPresent(device, "ALC_SOFT_pause_device")) return;
    auto* name = rests ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT";
    reinterpret_cast<LPALCDEVICEPAUSESOFT>(alcGetProcAddress(device, name))(device);
}

void SoundDevice::HoldAll(bool held) {
    if (!IsOpen()) return;
    if (!held) Rest(_state->card->device, false);
    alListenerf(AL_GAIN, held ? 0 : Headroom);
    if (held) {
        // The fade is waited for, since there are no more frames to do it in.
        std::this_thread::sleep_for(std::chrono::duration<double>(FadeTime));
        Rest(_state->card->device, true);
    }
    _state->Tell([&] { _state->isHeld = held; });
}
}
