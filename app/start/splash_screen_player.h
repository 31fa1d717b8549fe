#pragma once
#include "core/engine.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

// Shows pictures one after the other, each behind a black curtain that opens and closes, then goes to the title.
class SplashScreenPlayer : public Component {
public:
    std::vector<Ref<engine::Image>> splashScreens;
    Ref<engine::CanvasGroup> blackCurtain;

    // In seconds.
    float fadeInDuration = 1, stayDuration = 1, fadeOutDuration = 1;

    void Describe(Fields& fields) override;
    void OnStart() override;
    void HideAllImages();
    void LoadTitleScene();

private:
    Routine ShowSplashScreens();
    Routine MoveCurtain(float from, float to, float seconds);
};
