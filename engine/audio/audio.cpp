/*
 * Keeps a list of sounding and scheduled playbacks and moves them along the audio clock once a
 * frame. Sources put playbacks into the list and later find them again by number, while the mixer
 * works out loudness and mirrors each playback to the device. Positions come from the clock and
 * not from the device, so a sound runs and ends the same when nothing can be heard. Whatever
 * changes a position must drop the device output too, so that the next step starts it afresh.
 */
#include "engine/audio/audio.h"
#include "engine/audio/device.h"
#include "engine/base/clock.h"
#include "engine/platform/app.h"
#include "engine/platform/window.h"
#include "engine/scene/frame.h"
#include <algorithm>
#include <cmath>

namespace engine {

static const Register<AudioSource> audioSource("AudioSource");

// Runs late in the frame, with all that the frame has changed.
static const FrameStep sounds(Phase::LateUpdate, 200, [] {
    if (Audio.Made()) Audio->Step();
});

// One sound that a source plays, or is going to play.
struct Playback {
    int id = 0;
    Ref<AudioSource> source;
    std::shared_ptr<Sound> sound;

    // In seconds of the sound: where it was at the moment `last`.
    double position = 0;

    // On the audio clock. Before that moment it is silent.
    double last = 0;

    // The pitch since that moment.
    float pitch = 1;

    bool begun = false, looped = false;

    // Its number at the device, or 0.
    int output = 0;

    // From position 2 at moment 10 with pitch 1.5, moment 12 gives 2 + 2 * 1.5 = 5.
    double At(double now) const { return now <= last ? position : position + (now - last) * double(pitch); }
    bool Loops() const { return source && source->Loop; }
    bool Ended(double now) const { return !Loops() && At(now) >= double(sound->Length()); }
};

struct Mixer::State : Owner {
    std::vector<Playback> playbacks;
    int lastId = 0;
    SoundDevice device;
    double pausedAt = 0;

    State() { App->PauseChanged.Register(this, &State::FollowPause); }

    // The audio clock stands still while the app is paused, so that everything goes on where it was.
    void FollowPause(bool paused) {
        // The clock goes back before the device resumes, or scheduled sounds could begin too
        // early. The moment of the pause is read after HoldAll, which waits for the fade.
        if (!paused) Time->SetAudioTime(pausedAt);
        device.HoldAll(paused);
        pausedAt = Time->AudioTime();
    }

    // A begin that has passed counts as now, and nothing of the sound is skipped. The reference
    // holds only until the list changes.
    Playback& Add(AudioSource& source, std::shared_ptr<Sound> sound, double begin, double from) {
        auto& playback = playbacks.emplace_back();
        playback.id = ++lastId;
        playback.source = &source;
        playback.sound = std::move(sound);
        playback.last = std::max(begin, Time->AudioTime());
        playback.position = from;
        playback.pitch = std::max(source.Pitch, 0.f);
        return playback;
    }
    template <class F> void End(F which) {
        std::erase_if(playbacks, [&](Playback& playback) {
            if (!which(playback)) return false;
            device.Stop(playback.output);
            return true;
        });
    }

    // The device is silent until the sound goes on from its position.
    void Silence(Playback& playback) { device.Stop(std::exchange(playback.output, 0)); }
    // Needs a living source. At pitch 0 the output is dropped and the position stands still. Where
    // the device gives no output, each later step tries again from the position reached by then.
    void Sync(Playback& playback, float loudness) {
        float pitch = playback.source->Pitch;
        bool loops = playback.Loops();
        if (!(pitch > 0)) return Silence(playback);
        // The device may have vanished.
        if (playback.output && !device.Has(playback.output)) playback.output = 0;
        if (playback.output) {
            device.Change(playback.output, loudness, pitch, loops);
        } else {
            playback.output = device.Start(*playback.sound, playback.last, playback.position, loudness, pitch, loops);
        }
    }
};

Mixer::Mixer()
    : Groups{{"Master"}, {"Music", 1, false, 0}, {"Effects", 1, false, 0}}, _state(std::make_unique<State>()) {}
Mixer::~Mixer() = default;

MixerGroup* Mixer::Find(std::string_view name) {
    auto found = std::ranges::find(Groups, name, &MixerGroup::Name);
    return found == Groups.end() ? nullptr : &*found;
}

std::vector<std::string> Mixer::GroupsOf(std::string_view name) const {
    std::vector<std::string> found;
    std::vector<bool> inside(Groups.size());
    for (std::size_t i = 0; i < Groups.size(); i++) {
        int parent = Groups[i].Parent;
        // One pass is enough, since a parent counts only if it stands earlier in the list.
        // "Master" at place 0 thus brings in Music and Effects, whose parent is 0.
        inside[i] = Groups[i].Name == name || (parent >= 0 && std::size_t(parent) < i && inside[std::size_t(parent)]);
        if (inside[i]) found.push_back(Groups[i].Name);
    }
    return found;
}

float Mixer::LoudnessOf(const AudioSource& source) const {
    auto group = std::ranges::find(Groups, source.Group, &MixerGroup::Name);
    float loudness = source.Mute ? 0 : std::clamp(source.Volume, 0.f, 1.f);
    for (auto place = group - Groups.begin(); place >= 0 && std::size_t(place) < Groups.size();) {
        auto& each = Groups[std::size_t(place)];
        loudness *= each.Muted ? 0 : std::clamp(each.Volume, 0.f, 1.f);
        // The place must fall with every round, so that a wrong parent can't make this endless.
        place = each.Parent < place ? each.Parent : -1;
    }
    return loudness;
}

bool Mixer::HasDevice() const { return _state->device.IsOpen(); }

void Mixer::Step() {
    auto& device = _state->device;
    if (Window->IsOpen() && !Time->Stepped()) device.Look();
    device.Step();
    double now = Time->AudioTime();
    for (auto& playback : _state->playbacks) {
        AudioSource* source = playback.source.Get();
        if (!source) continue;
        float loudness = LoudnessOf(*source);
        // A sound still to come goes to the device early, so that it can begin between two frames.
        if (now < playback.last) {
            _state->Sync(playback, loudness);
            continue;
        }
        // Noted once, while `last` is still the moment of the start.
        if (!std::exchange(playback.begun, true) && Recording)
            Played.push_back({playback.sound->Path(), playback.last, loudness});
        double length = double(playback.sound->Length());
        // The stretch since the last step is reckoned with the old pitch. The new one, stored
        // below, counts from now on.
        playback.position = playback.At(now);
        if (playback.Loops() && playback.position >= length) {
            // Once it no longer loops, this round is its last.
            playback.position = std::fmod(playback.position, length);
            playback.looped = true;
        }
        playback.last = now;
        playback.pitch = std::max(source->Pitch, 0.f);
        // Such a sound is turned down shortly before its end: with a length of 2 seconds, from
        // position 1.95 on.
        bool isCut = playback.sound->RingsOn() && !playback.Loops() && playback.position > length - 0.05;
        _state->Sync(playback, isCut ? 0 : loudness);
    }
    std::erase_if(_state->playbacks, [&](Playback& playback) {
        bool isGone = !playback.source, hasEnded = playback.begun && playback.Ended(now);
        // The device may be in the next round already.
        if (isGone || (hasEnded && playback.looped))
            device.Stop(playback.output);
        else if (hasEnded)
            device.Release(playback.output);
        return isGone || hasEnded;
    });
}

// ---- Sources

void AudioSource::Describe(Fields& fields) {
    ENGINE_FIELDS(Clip, Volume, Pitch, Loop, Mute, PlayOnStart, Group);
    fields("Play", &AudioSource::PlayNow);
    fields("Stop", &AudioSource::Stop);
}

// Looked up each time, since the list moves its elements. A playback that has ended counts as gone
// even before the next step removes it.
Playback* AudioSource::Current() const {
    if (!_playback || !Audio.Made()) return nullptr;
    auto& playbacks = Audio->_state->playbacks;
    auto found = std::ranges::find(playbacks, _playback, &Playback::id);
    return found == playbacks.end() || found->Ended(Time->AudioTime()) ? nullptr : &*found;
}

void AudioSource::Play(float delay) { PlayAt(Time->AudioTime() + double(std::max(delay, 0.f))); }
void AudioSource::PlayAt(double audioTime) {
    if (!Clip || !ActiveAndEnabled()) return;
    Audio->_state->End([&](const Playback& playback) { return playback.id == _playback; });
    // The chosen position serves for one start only; the next begins at 0 again.
    auto& playback = Audio->_state->Add(*this, Clip, audioTime, double(std::exchange(_startAt, 0.f)));
    _playback = playback.id;
    // Neither the sound nor one that shall follow it waits for the end of a long frame.
    Audio->_state->Sync(playback, Audio->LoudnessOf(*this));
}
void AudioSource::Stop() {
    _startAt = 0;
    if (Audio.Made()) Audio->_state->End([&](const Playback& playback) { return playback.source == this; });
}
bool AudioSource::Playing() const { return Current(); }
float AudioSource::Position() const {
    Playback* current = Current();
    return current ? float(std::fmod(current->At(Time->AudioTime()), double(current->sound->Length()))) : _startAt;
}
void AudioSource::SetPosition(float seconds) {
    Playback* current = Current();
    const Sound* sound = current ? current->sound.get() : Clip.get();
    // What plays sets the limit, as Clip may have been exchanged since. Without a sound the
    // position becomes 0.
    seconds = std::clamp(seconds, 0.f, sound ? sound->Length() : 0);
    if (!current) {
        _startAt = seconds;
        return;
    }
    current->position = double(seconds);
    // A start still to come keeps its moment.
    current->last = std::max(current->last, Time->AudioTime());
    Audio->_state->Silence(*current);
}

void AudioSource::OnStart() {
    _started = true;
    if (PlayOnStart) Play();
}
void AudioSource::OnEnabled() {
    // Being enabled before OnStart does nothing, so the sound isn't begun twice.
    if (_started && PlayOnStart) Play();
}
void AudioSource::OnDisabled() { Stop(); }
}
