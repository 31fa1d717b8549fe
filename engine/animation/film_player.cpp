#include "engine/animation/film_player.h"
#include "engine/animation/timeline_player.h"
#include "engine/audio/audio.h"
#include "engine/render/camera.h"
#include "engine/render/draw_ahead.h"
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
    // Its pictures stay drawn as long as the film is in the scene.
    auto drawn = DrawAhead(Url);
    co_await For(drawn);
    auto top = Instantiate(reel, &Viewer->Object());
    _film = top->Find<Film>();
    _timeline = top->Find<TimelinePlayer>();
    if (!_film || !_timeline) co_return Failed.Invoke(problem);
    _timeline->PlayOnStart = false;
    Fit();
    Prepared.Invoke();
}

void FilmPlayer::Fit() {
    if (!_film || !Viewer || _film->Size.x <= 0 || _film->Size.y <= 0) return;
    float height = 2 * Viewer->Size, width = height * Viewer->Aspect();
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
    if (!_isPlaying || Playing()) return;
    _isPlaying = false;
    EndReached.Invoke();
}
}
