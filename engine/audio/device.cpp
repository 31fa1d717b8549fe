#include "engine/audio/device.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/work.h"
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <algorithm>
#include <chrono>
#include <thread>

namespace engine {

namespace {

constexpr int Outputs = 32;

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

struct Rendered {
    std::weak_ptr<const Sound> sound;
    const Sound* address = nullptr;
    ALuint buffer = 0;
    bool rendering = false;

    // When it was last asked for.
    double asked = 0;
};

struct Output {
    ALuint source = 0, buffer = 0;

    // 0 means that it is free.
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
    std::vector<Rendered> rendered;
    std::vector<Output> outputs;
    int lastNumber = 0;

    Output* Find(int number) {
        auto found = number ? std::ranges::find(outputs, number, &Output::number) : outputs.end();
        return found == outputs.end() ? nullptr : &*found;
    }
    bool Uses(const Rendered& sound) const {
        return sound.buffer && std::ranges::find(outputs, sound.buffer, &Output::buffer) != outputs.end();
    }

    // Two pieces of music stay, which are mostly those of the world and of its levels.
    void DropOldMusic() {
        Rendered* oldest = nullptr;
        int count = 0;
        for (auto& each : rendered) {
            auto sound = each.buffer ? each.sound.lock() : nullptr;
            if (!sound || !sound->IsMusic()) continue;
            count++;
            if (!Uses(each) && (!oldest || each.asked < oldest->asked)) oldest = &each;
        }
        if (count <= 2 || !oldest) return;
        alDeleteBuffers(1, &oldest->buffer);
        rendered.erase(rendered.begin() + (oldest - rendered.data()));
    }

    static void Free(Output& output) {
        alSourceStop(output.source);
        alSourcei(output.source, AL_BUFFER, 0);
        output = {output.source};
    }

    void Open(std::shared_ptr<Card> found) {
        context = alcCreateContext(found->device, nullptr);
        if (!context || !alcMakeContextCurrent(context)) return Close();
        alListenerf(AL_GAIN, Headroom);
        card = std::move(found);
        canVanish = alcIsExtensionPresent(card->device, "ALC_EXT_disconnect");
        alGetError();
        for (int i = 0; i < Outputs; i++) {
            ALuint source = 0;
            alGenSources(1, &source);
            if (alGetError() != AL_NO_ERROR) break;
            outputs.push_back({source});
        }
    }
    void Close() {
        for (auto& output : outputs) alDeleteSources(1, &output.source);
        outputs.clear();
        for (auto& each : rendered) {
            if (each.buffer) alDeleteBuffers(1, &each.buffer);
            each.buffer = 0;
        }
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

void SoundDevice::Look() {
    if (_state->card || _state->looking || Time->RealTime() < _state->nextLook) return;
    _state->looking = true;
    auto card = std::make_shared<Card>();
    RunOnWorker(
        this, [card] { card->device = alcOpenDevice(nullptr); },
        [this, card] {
            _state->looking = false;
            _state->nextLook = Time->RealTime() + NextLook;
            if (card->device) _state->Open(card);
        });
}

void SoundDevice::Prepare(std::weak_ptr<const Sound> sound) {
    auto* address = sound.lock().get();
    for (auto& each : _state->rendered) {
        if (each.address != address) continue;
        // Music is prepared whenever it begins.
        each.asked = Time->RealTime();
        if (!each.sound.expired()) return;
        // The address was that of a sound that is gone.
        each.address = nullptr;
    }
    std::erase_if(_state->rendered,
                  [](const Rendered& each) { return each.sound.expired() && !each.buffer && !each.rendering; });
    _state->rendered.push_back({std::move(sound), address});
    _state->rendered.back().asked = Time->RealTime();
}

// Both sides get what a single channel has. OpenAL would place it in the room, where it is 4 decibels softer than music.
static std::vector<std::int16_t> InStereo(const Sound& sound) {
    auto samples = sound.Render();
    if (sound.Channels() == 2) return samples;
    std::vector<std::int16_t> both;
    both.reserve(samples.size() * 2);
    for (auto sample : samples) both.insert(both.end(), 2, sample);
    return both;
}

void SoundDevice::Render(std::size_t place) {
    auto& next = _state->rendered[place];
    auto sound = next.sound.lock();
    if (!sound || next.rendering || next.buffer) return;
    next.rendering = true;
    auto samples = std::make_shared<std::vector<std::int16_t>>();
    RunOnWorker(
        this, [sound, samples] { *samples = InStereo(*sound); },
        [this, sound, samples] {
            auto found = std::ranges::find(_state->rendered, sound.get(), &Rendered::address);
            if (found == _state->rendered.end()) return;
            found->rendering = false;
            if (!IsOpen()) return;
            alGenBuffers(1, &found->buffer);
            alBufferData(found->buffer, AL_FORMAT_STEREO16, samples->data(),
                         ALsizei(samples->size() * sizeof(std::int16_t)), Sound::Rate);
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

    double now = Time->RealTime();
    for (auto& output : _state->outputs) {
        if (!output.number) continue;
        ALint state = AL_STOPPED;
        if (output.released) alGetSourcei(output.source, AL_SOURCE_STATE, &state);
        if (output.silentAt > 0 ? now >= output.silentAt : (output.released && state != AL_PLAYING))
            State::Free(output);
    }

    std::erase_if(_state->rendered, [&](Rendered& each) {
        if (!each.sound.expired() || each.rendering || _state->Uses(each)) return false;
        if (each.buffer) alDeleteBuffers(1, &each.buffer);
        return true;
    });
    _state->DropOldMusic();
    bool isBusy = std::ranges::any_of(_state->rendered, &Rendered::rendering);
    // The sounds are rendered in the background, one after the other.
    for (std::size_t i = 0; i < _state->rendered.size() && !isBusy; i++)
        if (!_state->rendered[i].buffer) {
            Render(i);
            isBusy = true;
        }
}

int SoundDevice::Start(const Sound& sound, float position, float volume, float pitch, bool loop) {
    if (!IsOpen()) return 0;
    auto known = std::ranges::find(_state->rendered, &sound, &Rendered::address);
    if (known == _state->rendered.end()) return 0;
    if (!known->buffer) {
        Render(std::size_t(known - _state->rendered.begin()));
        return 0;
    }
    auto free = std::ranges::find(_state->outputs, 0, &Output::number);
    if (free == _state->outputs.end()) return 0;
    *free = {free->source, known->buffer, ++_state->lastNumber};
    alSourcei(free->source, AL_BUFFER, ALint(known->buffer));
    alSourcei(free->source, AL_SOURCE_RELATIVE, AL_TRUE);
    // Such a sound doesn't begin with silence, which could be heard as a click. A device fades in what doesn't start at
    // its very beginning.
    if (sound.RingsOn()) position = std::max(position, 2.f / Sound::Rate);
    alSourcef(free->source, AL_SEC_OFFSET, position);
    Change(free->number, volume, pitch, loop);
    alSourcePlay(free->source);
    return free->number;
}

bool SoundDevice::Has(int number) const { return _state->Find(number); }

void SoundDevice::Change(int number, float volume, float pitch, bool loop) {
    Output* output = _state->Find(number);
    if (!output) return;
    alSourcef(output->source, AL_GAIN, volume);
    if (pitch > 0) alSourcef(output->source, AL_PITCH, pitch);
    alSourcei(output->source, AL_LOOPING, loop);
}

void SoundDevice::Stop(int number) {
    Output* output = _state->Find(number);
    if (!output) return;
    // The device takes some milliseconds for this.
    alSourcef(output->source, AL_GAIN, 0);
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
    // The fade is waited for, since there are no more frames to do it in.
    if (held) std::this_thread::sleep_for(std::chrono::duration<double>(FadeTime));
    for (auto& output : _state->outputs) {
        if (!output.number) continue;
        if (held)
            alSourcePause(output.source);
        else
            alSourcePlay(output.source);
    }
    if (held) Rest(_state->card->device, true);
}
}
