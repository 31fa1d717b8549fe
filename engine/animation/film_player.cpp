/*
 * Loads the template of a film below the camera and plays its timeline together with its sound.
 * Load finds the film and its timeline, draws the first pictures and reports that the film is
 * prepared; until then Play does nothing. The update of each frame then fits the film to the view,
 * exchanges the kept pictures while it plays, and notices the end.
 */
#include "engine/animation/film_player.h"
#include "engine/animation/timeline_player.h"
#include "engine/audio/audio.h"
#include "engine/render/camera.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/drawing.h"
#include "engine/render/screen.h"
#include "engine/scene/template.h"

namespace engine {

static const Register<Film> film("Film");
static const Register<FilmPlayer> player("FilmPlayer");

void Film::Describe(Fields& fields) { ENGINE_FIELDS(Size, Sound); }

void FilmPlayer::Prepare() { Start(&FilmPlayer::Load); }

Routine FilmPlayer::Load() {
    auto reel = Resources->Load<Template>(Url);
    std::string problem = "there is no film at " + Url;
    if (!reel || !Viewer) co_return Failed.Invoke(problem);
    auto top = Instantiate(reel, &Viewer->Object());
    _film = top->Find<Film>();
    _timeline = top->Find<TimelinePlayer>();
    if (!_film || !_timeline) co_return Failed.Invoke(problem);
    // Otherwise the timeline could begin in its own OnStart, before Play is called.
    _timeline->PlayOnStart = false;
    Fit();
    DrawScenes();
    top->SetActive(false);
    // This waits across frames, so it walks a copy, which holds the pictures even if _drawn
    // changes meanwhile.
    for (auto scenes = _drawn; auto& scene : scenes) co_await For(scene);
    top->SetActive(true);
    Prepared.Invoke();
}

// The pictures of a whole film would take some hundred megabytes. So those of two scenes are there, the one that is seen
// and the next. They stand below the film in their order.
void FilmPlayer::DrawScenes() {
    auto scenes = _film->Object().Children();
    // When no child is active this is their number, and the pictures of all scenes are dropped.
    auto seen = std::ranges::find_if(scenes, [](auto& scene) { return scene->Active(); }) - scenes.begin();
    _drawn.resize(scenes.size());
    for (std::ptrdiff_t i = 0; i < std::ssize(scenes); i++) {
        auto& drawn = _drawn[std::size_t(i)];
        // Without parts it is no scene: a curtain lies over all of them.
        bool isScene = !scenes[std::size_t(i)]->Children().empty();
        // While child 2 of 0 to 4 is seen, 2 and 3 are kept and 0, 1 and 4 dropped.
        if (isScene && (i < seen || i > seen + 1)) {
            drawn = nullptr;
        } else if (!drawn) {
            // They come a little nearer while they are seen.
            constexpr float nearer = 1.05f, ownSize = 720 / PixelsPerUnit;
            float width = float(Screen->Width()) / float(Screen->Height()) * ownSize;
            drawn = DrawAhead({Template::From(scenes[std::size_t(i)])},
                              {nearer * std::max(width / _film->Size.x, ownSize / _film->Size.y)});
        }
    }
}

void FilmPlayer::Fit() {
    if (!_film || !Viewer || _film->Size.x <= 0 || _film->Size.y <= 0) return;
    float height = 2 * Viewer->Size, width = height * Viewer->Aspect();
    // The larger scale leaves no gap. A view of 20 by 10 and a film of 16 by 9 give 1.25 and 1.11,
    // so the film becomes 20 by 11.25.
    float scale = std::max(width / _film->Size.x, height / _film->Size.y);
    _film->Object().SetLocalScale({scale, scale, 1});
    _film->Object().SetLocalPosition({0, 0, (Viewer->Near + Viewer->Far) / 2});
}

void FilmPlayer::Play() {
    if (!_timeline) return;
    _timeline->Play();
    _isPlaying = true;
    if (!Speaker) return;
    Speaker->Clip = _film->Sound;
    // After its end the timeline's Play goes back to 0, so the time is read after that call. A
    // stopped film resumes its sound where its pictures are.
    Speaker->SetPosition(float(Time()));
    Speaker->Play();
}
void FilmPlayer::Stop() {
    _isPlaying = false;
    if (_timeline) _timeline->Stop();
    if (Speaker) Speaker->Stop();
}

bool FilmPlayer::Playing() const { return _isPlaying && _timeline && _timeline->Playing(); }
double FilmPlayer::Time() const { return _timeline ? _timeline->Time() : 0; }
double FilmPlayer::Length() const { return _timeline ? _timeline->Length() : 0; }

void FilmPlayer::OnUpdate() {
    Fit();
    if (_isPlaying && _film) DrawScenes();
    // The flag is still set though the timeline has stopped: this is the end. It is cleared before
    // the handlers run, so that one of them can call Play again.
    if (!_isPlaying || Playing()) return;
    _isPlaying = false;
    EndReached.Invoke();
}
}
