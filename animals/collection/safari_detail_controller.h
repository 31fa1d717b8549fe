#pragma once
#include "app/rewards/achievement_data.h"
#include "core/engine.h"

namespace engine {
class Canvas;
class Image;
class Label;
class Toggle;
class UIRect;
}

// A small popup beside something in a view of the animals: how far the player is with what unlocks it, or the question
// whether an animal is the player's favourite. It goes by itself. Whoever shows the view opens it:
//     popup->InitLocked("wins_10");
class SafariDetailController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDisabled() override { StopFading(); }
    void OnDestroyed() override;
    void InitLocked(const std::string& achievementId);
    void InitFavorite(const std::string& animalName);
    void LoadProgress(const std::vector<AchievementProgress>& progress);

    // Moves the panel until it is whole on the screen; the arrow goes on pointing at its place.
    void PositionInScreenBounds();

    void FavPressed();
    void Dismiss();

    Ref<engine::UIRect> MainPanel, BottomArrow;
    Ref<engine::Canvas> CanvasObject;
    Ref<SceneObject> FavButton;
    Ref<engine::Label> FavLabel;
    Ref<engine::Toggle> Checkbox;

    // A row for each requirement.
    std::vector<Ref<SceneObject>> ProgressObjects, CheckMarks;
    std::vector<Ref<engine::Label>> ProgressDescriptions, ProgressTexts;
    std::vector<Ref<engine::Image>> ProgressBars;

private:
    void PopIn(float seconds);
    void StopFading();
    void OnOrientationChange(bool) { Dismiss(); }
    float _durationShown = 3;
    std::string _animalName;

    // Half as wide as the popup, in pixels.
    float _panelSize = 170;
};
