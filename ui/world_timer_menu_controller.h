#pragma once
#include "core/engine.h"

namespace engine {
class Camera;
class Canvas;
class Image;
class Label;
class Picture;
}

// A countdown over a thing of the world. It gets smaller as the camera comes closer. Whoever opens it says how long, and
// shows it:
//     timer->InitTimer(3600);
//     timer->Show();
class WorldTimerMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override { TakeCamera(); }
    void OnUpdate() override;
    void OnDestroyed() override;

    void InitTimer(std::int64_t secondsLeft);
    void SetText(const std::string& text);

    // For three seconds, or for good. Nothing new begins while it fades.
    void Show();
    void ShowPermanent();

    Ref<engine::Canvas> MainCanvas;
    Ref<engine::Label> TimerLabel;

private:
    void OnTick();
    void TakeCamera();
    Tween FadeIn();
    std::int64_t _secondsLeft = 0;
    Ref<engine::Camera> _worldCamera;
};

// Tells what there is to do next.
class NewTaskPopupController : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const std::string& description, const std::shared_ptr<engine::Picture>& icon);
    Ref<engine::Label> DescLabel;
    Ref<engine::Image> Icon;
};
