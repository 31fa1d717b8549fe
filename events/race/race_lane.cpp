/*
 * Draws the lane of one runner: the face, the dots along the way and the portrait at its score.
 * Init must come first, as it sets the finish and the start from which PlaceOf works out
 * positions. RunTo then tints the dots passed since and moves the portrait on.
 */
#include "events/race/race_lane.h"
#include "animals/animal_icon.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/tweens.h"

static const Register<RaceLane> registered("RaceLane");

void RaceLane::Describe(Fields& fields) {
    ENGINE_FIELDS(Points, Face, Likeness, Portrait, Dot, Length, Passed, OwnPassed, OwnRing);
}

void RaceLane::Init(const BasicLeaderboardModel& runner, int finish, bool isLocal) {
    auto& data = runner.Player.MyPlayerData;
    if (Face && isLocal)
        Face->Init(PlayerState::GetFavoriteAnimal(), false, false);
    else if (data)
        ShowFace(*data);
    CGUtil::SetActive(OwnRing, isLocal);
    if (isLocal) Passed = OwnPassed;
    // The finish is at least one dot away, which keeps PlaceOf from dividing by zero.
    _finish = std::max(finish, PointsPerDot);
    // Must be read before the portrait is moved at the end, or the whole way would shift.
    if (Portrait) _start = Portrait->Position();
    int dots = _finish / PointsPerDot;
    for (int i = 1; Dot && i <= dots; i++) {
        auto dot = engine::Copy(Dot, Dot->Parent());
        auto rect = dot->Find<engine::UIRect>();
        // PlaceOf includes _start, so it is taken off again. With a finish of 500, the first dot
        // lies a tenth of Length beyond the model.
        rect->SetPosition(rect->Position() + PlaceOf(i * PointsPerDot) - _start);
        dot->SetActive(true);
        _dots.push_back(dot);
    }
    ShowScore(runner.Score);
    if (Portrait) Portrait->SetPosition(PlaceOf(runner.Score));
}

// Some of the cast have no figure yet, only a picture.
void RaceLane::ShowFace(const PlayerData& data) {
    auto* animal = AnimalConfig::Find(data.CreatureData());
    // An animal that isn't in the configuration counts as having a figure, so the pointer is never
    // null where its icon is read.
    bool hasFigure = !animal || !animal->HiResPrefabName.empty();
    if (Face && hasFigure) Face->Init(data, false, false);
    CGUtil::SetActive(Likeness, !hasFigure);
    if (Likeness && !hasFigure) Likeness->SetPicture(animal->Icon);
}

Vector2 RaceLane::PlaceOf(std::int64_t score) const {
    // With a Length of 800 and a finish of 500, a score of 250 lies 400 from the start. Higher
    // scores than the finish stay at the end.
    return _start + Vector2(Length * std::clamp(float(score) / float(_finish), 0.f, 1.f), 0);
}

void RaceLane::ShowScore(std::int64_t score) {
    CGUtil::SetText(Points, Localizer::Key("race_points", {Localizer::Number(score)}));
    // A score of 120 tints the dots at 50 and 100 and stops at 150.
    for (std::size_t i = 0; i < _dots.size() && std::int64_t(i + 1) * PointsPerDot <= score; i++)
        _dots[i]->Find<engine::Image>()->SetTint(Passed);
}

void RaceLane::RunTo(std::int64_t score) {
    constexpr float running = 0.9f;
    ShowScore(score);
    if (Portrait) engine::MoveAnchored(Portrait, PlaceOf(score), running).With(Ease::InOutQuad);
}
