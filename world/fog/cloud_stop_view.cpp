/*
 * Shows the clouds at the end of the content, with a text that slides sideways to stay in the
 * middle of the view. The text is aligned when the camera moves and whenever it may have just
 * become visible, since AlignText skips an inactive one. Global events switch the coming soon part
 * on and fade the text with the HUD. _showsText holds the state that the text is heading for, not
 * what can be seen during a fade.
 */
#include "world/fog/cloud_stop_view.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/material.h"
#include "engine/render/text/label.h"
#include "ui/camera_manager.h"

static const Register<CloudStopView> registered("CloudStopView");

void CloudStopView::Describe(Fields& fields) {
    ENGINE_FIELDS(ComingSoonRoot, ExtraClouds, ComingSoonText, ComingSoonTextFadeDuration, CloudRenderers,
                  CloudStopMaterial);
}

void CloudStopView::OnCreated() {
    _animator = Object().Find<engine::Animator>();
    // Taken from the scene, so that the first HUDChanged fades only if something differs.
    _showsText = ComingSoonText && ComingSoonText->Object().Active();
    // The end may have been reached before this view existed, and then no event would tell of it.
    if (PlayerState::MaxLevelCompleted() >= GameConfig::MaxPlayableLevel()) EnableComingSoon(true);
    FindCamera();
    AlignText();
    if (CloudStopMaterial) {
        // A copy, so that SetCloudMaterialColors changes these clouds and not others that use the
        // same material.
        _cloudStopMaterial = CloudStopMaterial->Copy();
        for (auto& cloud : CloudRenderers)
            if (cloud) cloud->SetSharedMaterial(_cloudStopMaterial);
    }
    GlobalEvent->ReachedEndOfContent.Register(this, &CloudStopView::ReachedEndOfContent);
    GlobalEvent->HUDStateChanged.Register(this, &CloudStopView::HUDChanged);
    // The event tells only of changes, so the present state is read once by hand.
    HUDChanged();
}
void CloudStopView::OnDestroyed() {
    GlobalEvent->ReachedEndOfContent.UnRegister(this, &CloudStopView::ReachedEndOfContent);
    GlobalEvent->HUDStateChanged.UnRegister(this, &CloudStopView::HUDChanged);
}

// ---------------------------------------------------------------------- The text follows the view

void CloudStopView::FindCamera() {
    // Tried again on each update until there is a main camera.
    if (_worldCamera) return;
    _worldCamera = engine::Camera::Main();
    if (_worldCamera) _currentCameraPosition = _worldCamera->Object().Position();
}

void CloudStopView::OnUpdate() {
    constexpr float least = 0.001f;
    FindCamera();
    if (!_worldCamera || !CameraManager->OnTrack()) return;
    Vector3 place = _worldCamera->Object().Position();
    // The stored position stays as it is after a tiny move, so slow drifting adds up until it is
    // noticed.
    if (Distance(place, _currentCameraPosition) <= least) return;
    _currentCameraPosition = place;
    AlignText();
}

void CloudStopView::AlignText() {
    if (!_worldCamera || !ComingSoonText || !ComingSoonText->Object().ActiveInTree()) return;
    auto& text = ComingSoonText->Object();
    auto& camera = _worldCamera->Object();
    Vector3 ahead = camera.Rotation() * Vector3(0, 0, 1), normal = text.Rotation() * Vector3(0, 0, 1);
    // How squarely the view meets the plane of the text. At 0 they are parallel and there is no
    // point to go to.
    float slant = Dot(ahead, normal);
    if (slant == 0) return;
    // The way along the view to that plane. With the camera at x = 5, ahead at (0.6, 0, 0.8) and
    // the plane 8 further in z, it is 8 / 0.8 = 10, so the text goes to x = 5 + 6 = 11. Height and
    // depth stay.
    float distance = std::abs(Dot(text.Position() - camera.Position(), normal) / slant);
    Vector3 place = text.Position();
    text.SetPosition({camera.Position().x + ahead.x * distance, place.y, place.z});
}

// ---------------------------------------------------------------------- What it shows

void CloudStopView::PlayIntro() {
    if (_animator) _animator->Play("Intro");
}

void CloudStopView::ReachedEndOfContent() {
    EnableComingSoon(true);
    AlignText();
}
void CloudStopView::HUDChanged() {
    ShowComingSoonText(GameManager->HUDState() != HUDState::NONE);
    AlignText();
}
void CloudStopView::EnableComingSoon(bool enable) { CGUtil::SetActive(ComingSoonRoot, enable); }
void CloudStopView::ShowExtraClouds(bool show) { CGUtil::SetActive(ExtraClouds, show); }

void CloudStopView::ShowComingSoonText(bool show) {
    if (!ComingSoonText || std::exchange(_showsText, show) == show) return;
    auto& text = ComingSoonText->Object();
    // A fade that is interrupted goes on from the alpha it has reached; an inactive text starts
    // from 0.
    float from = text.Active() ? ComingSoonText->Alpha() : 0;
    // Otherwise the end of an earlier fade out could switch off a text that is being shown again.
    engine::CancelTweens(&text);
    // Switched on before the fade in, but switched off only after the fade out has ended.
    if (show) text.SetActive(true);
    auto label = ComingSoonText;
    engine::Schedule
        ->Value(&text, from, float(show), ComingSoonTextFadeDuration, [label](float a) { label->SetAlpha(a); })
        .Then(&text, [label, show] { label->Object().SetActive(show); });
}

void CloudStopView::SetCloudMaterialColors(engine::Color base, engine::Color highlight) {
    // Without a CloudStopMaterial no copy was made, and the colours are ignored.
    if (!_cloudStopMaterial) return;
    _cloudStopMaterial->SetColor("_Color1", base);
    _cloudStopMaterial->SetColor("_Color2", highlight);
}

void CloudStopView::DismissClouds() {
    constexpr float untilGone = 4;
    // Without an animator the clouds stay, and the object is not destroyed either.
    if (!_animator) return;
    _animator->Play("Dissipate");
    engine::After(this, untilGone, [this] { engine::Destroy(&Object()); });
}
