/*
 * Drives three small labels on the board: a tinted points text that rises and grows, and two
 * markers that destroy their own object. The text starts its tweens once, in InitFromScore. The
 * markers instead compare positions on each update, one with a fixed x and the other with the
 * player's object that Init has handed over.
 */
#include "board/screens/hud/level_markers.h"
#include "board/model/board_config.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"

static const Register<ScoreText> scoreText("ScoreText");
static const Register<ScoreMarker> scoreMarker("ScoreMarker");
static const Register<StarMarker> starMarker("StarMarker");

void ScoreText::Describe(Fields& fields) {
    ENGINE_FIELDS(ScoreLabel, RedTint, BlueTint, GreenTint, YellowTint, OrangeTint, PurpleTint);
}

void ScoreText::InitFromScore(int points, BlockColors color) {
    if (!ScoreLabel) return Log::Error(this, "No Text object attached to " + Object().Name());
    auto tint = [&] {
        switch (color) {
        case BlockColors::BLUE: return BlueTint;
        case BlockColors::RED: return RedTint;
        case BlockColors::GREEN: return GreenTint;
        case BlockColors::ORANGE: return OrangeTint;
        case BlockColors::PURPLE: return PurpleTint;
        case BlockColors::YELLOW: return YellowTint;
        // A colour without a tint of its own gets a default Color.
        default: return Color();
        }
    };
    auto& config = BoardConfig::instance();
    ScoreLabel->SetText("+" + std::to_string(points));
    ScoreLabel->SetTint(tint());
    ScoreLabel->SetSortingLayer("Foreground");
    // Starts from zero scale, so that the text grows out of nothing while it rises. Both tweens
    // last ScoreTextDuration and end together.
    Object().SetLocalScale({});
    engine::MoveY(&Object(), Object().Position().y + config.ScoreTextMoveDistance, config.ScoreTextDuration);
    auto grow = engine::Scale(&Object(), config.ScoreTextLandscapeScaleAmount, config.ScoreTextDuration);
    if (!config.ScoreTextScaleCurve.Empty()) grow.With(config.ScoreTextScaleCurve);
}

void ScoreMarker::OnUpdate() {
    constexpr float leftOfTheScreen = -50;
    if (Object().Position().x <= leftOfTheScreen) engine::Destroy(&Object());
}

void StarMarker::Describe(Fields& fields) { ENGINE_FIELDS(ScoreLabel); }

void StarMarker::Init(int scoreNeeded, Ref<SceneObject> playerObj) {
    CGUtil::SetText(ScoreLabel, scoreNeeded);
    _playerObject = playerObj;
}

void StarMarker::OnUpdate() {
    constexpr float near = 12;
    // Without a player object the marker stays. With the player at x = 100 it goes once its own x
    // is 112 or less.
    if (_playerObject && Object().Position().x <= _playerObject->Position().x + near) engine::Destroy(&Object());
}
