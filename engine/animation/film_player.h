#pragma once
#include "engine/base/handlers.h"
#include "engine/base/routine.h"
#include "engine/scene/component.h"

namespace engine {

class AudioSource;
class Camera;
class Sound;
class TimelinePlayer;

// Stands at the top of a film, beside its TimelinePlayer. A film is a template: pictures that move, drawn around the
// origin, and a sound that is as long as the film.
class Film : public Component {
public:
    void Describe(Fields& fields) override;

    // Of its pictures, in units.
    Vector2 Size{16, 9};

    std::shared_ptr<engine::Sound> Sound;
};

// Plays a film as a video player does:
//     film->Url = "Films/Intro";
//     film->Viewer = camera;
//     film->Prepared.Register(this, [this] { film->Play(); });
//     film->Prepare();
// The film fills the view; what is too wide or too high for it lies outside.
class FilmPlayer : public Component {
public:
    // The path of the film's template.
    std::string Url;

    Ref<Camera> Viewer;

    // Plays the sound.
    Ref<AudioSource> Speaker;

    // Reads the film and draws its pictures. In a later frame it is prepared, or the preparation has failed.
    void Prepare();

    void Play();
    void Stop();
    bool Playing() const;

    // In seconds. 0 before the film is prepared.
    double Time() const;
    double Length() const;

    Handlers<> Prepared, EndReached;
    Handlers<std::string> Failed;

    void OnUpdate() override;
    void OnDestroyed() override { Stop(); }

private:
    Routine Load();
    void Fit();
    void DrawScenes();
    Ref<Film> _film;
    Ref<TimelinePlayer> _timeline;
    bool _isPlaying = false;

    // The pictures of each scene that is there.
    std::vector<std::shared_ptr<Pending>> _drawn;
};
}
