/*
 * Plays the pictures in a coroutine that begins in OnStart, after all of them have been hidden.
 * For each picture ShowSplashScreens awaits the opening of the curtain, a pause and the closing,
 * so that pictures change only behind the curtain. When the list is through, or was empty, the
 * main scene is loaded.
 */
#include "app/start/splash_screen_player.h"
#include "core/constants/resource_names.h"
#include "engine/scene/scenes.h"

static const Register<SplashScreenPlayer> registered("SplashScreenPlayer");

void SplashScreenPlayer::Describe(Fields& fields) {
    fields("SplashScreens", splashScreens);
    fields("BlackCurtain", blackCurtain);
    fields("FadeInDuration", fadeInDuration);
    fields("StayDuration", stayDuration);
    fields("FadeOutDuration", fadeOutDuration);
}

void SplashScreenPlayer::OnStart() {
    HideAllImages();
    Start(&SplashScreenPlayer::ShowSplashScreens);
}
void SplashScreenPlayer::HideAllImages() {
    for (auto& image : splashScreens)
        if (image) image->SetEnabled(false);
}

Routine SplashScreenPlayer::ShowSplashScreens() {
    for (auto& image : splashScreens) {
        if (!image) continue;
        image->SetEnabled(true);
        // Alpha 1 is a closed curtain and 0 an open one.
        co_await MoveCurtain(1, 0, fadeInDuration);
        co_await engine::Seconds(stayDuration);
        co_await MoveCurtain(0, 1, fadeOutDuration);
        image->SetEnabled(false);
    }
    LoadTitleScene();
}
Routine SplashScreenPlayer::MoveCurtain(float from, float to, float seconds) {
    double start = engine::Time->GameTime();
    float share = 0;
    // The share is capped at 1, so the last pass sets exactly the target value. Opening from 1 to
    // 0 in 2 seconds, the curtain has alpha 0.75 after half a second. A duration of 0 skips the
    // loop and with it the division.
    while (share < 1 && seconds > 0) {
        share = std::min(float(engine::Time->GameTime() - start) / seconds, 1.f);
        if (blackCurtain) blackCurtain->Alpha = engine::Lerp(from, to, share);
        co_await engine::NextFrame();
    }
}

void SplashScreenPlayer::LoadTitleScene() { engine::LoadScene(GameConst::SCENE_MAIN); }
