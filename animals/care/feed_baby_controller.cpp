/*
 * Runs a feeding as a chain of timed steps. Init remembers the camera, moves it to the baby and
 * brings up the button after the intro; each press that counts drops a fish, and the last one
 * starts the way out, which ends with the menu being popped. Init has to run before any press,
 * because the way back uses the camera place stored there. Without a baby its animations are left
 * out, but counter, camera and menu go on.
 */
#include "animals/care/feed_baby_controller.h"
#include "app/game/game_manager.h"
#include "core/constants/menus.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/tweens.h"
#include "services/assets/asset_loader.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

static const Register<FeedBabyController> registered("FeedBabyController");

static constexpr float CAM_MOVE_DURATION = 1, INTRO_ANIM_DURATION = 2.5f, OFFSET_BG_Y = 150;

void FeedBabyController::Describe(Fields& fields) {
    ENGINE_FIELDS(FishToEat, SecondsAsleep, WorldCamLocator, FeedButton, FishRemaining, Background);
    fields("Init", &FeedBabyController::Init);
    fields("OnFeedPressed", &FeedBabyController::OnFeedPressed);
}

void FeedBabyController::Init() {
    CGUtil::SetActive(FeedButton, false);
    if (GameManager->CurrentWorld) _babyDinoAnimal = GameManager->CurrentWorld->Animals.GetWorldAnimal("BabyDino");
    // Has to be read before MoveIn changes it, since FinishFeeding returns to this place.
    _cameraStartPos = CameraManager->GetCameraPosition();
    _cameraStartRot = CameraManager->GetCameraRotation(0);
    CGUtil::SetText(FishRemaining, std::to_string(FishToEat));
    // Starts 150 lower. ShowButton raises it by the same amount, and FinishFeeding lowers it
    // again.
    if (Background) Background->SetPosition(Background->Position() - Vector2(0, OFFSET_BG_Y));
    if (WorldCamLocator)
        CameraManager->MoveIn(WorldCamLocator->Position(), WorldCamLocator->Rotation(), CAM_MOVE_DURATION,
                              engine::Nobody, {}, Ease::InOutSine);
    After(CAM_MOVE_DURATION, [this] {
        if (_babyDinoAnimal) _babyDinoAnimal->PlayAnim("INT_Eating_Intro_01", 0.2f);
    });
    // The button comes after 1 + 2.5 = 3.5 seconds, when camera and intro have had their time.
    After(CAM_MOVE_DURATION + INTRO_ANIM_DURATION, [this] { ShowButton(); });
}

void FeedBabyController::ShowButton() {
    CGUtil::SetActive(FeedButton, true);
    MoveBackground(OFFSET_BG_Y);
}
void FeedBabyController::MoveBackground(float way) {
    // The goal is counted from where the panel is now, so one move should be over before the next
    // begins.
    if (Background) engine::MoveAnchored(Background, Background->Position() + Vector2(0, way), 0.2f);
}

void FeedBabyController::OnFeedPressed() {
    // The button can still be pressed while the panel sinks; such presses must not start the
    // ending twice.
    if (_fishEaten >= FishToEat) return;
    DropFish();
    _fishEaten++;
    CGUtil::SetText(FishRemaining, std::to_string(FishToEat - _fishEaten));
    // With 10 fish, presses one to nine end here with a bite. The tenth sets the label to 0 and
    // goes on to the ending.
    if (_fishEaten < FishToEat) {
        auto animator = _babyDinoAnimal ? _babyDinoAnimal->Object().FindBelow<engine::Animator>() : nullptr;
        if (animator) animator->CrossFadeSeconds("INT_Eating_01", 0.05f, 0, 0);
        return;
    }
    if (_babyDinoAnimal) {
        _babyDinoAnimal->PlayAnim("INT_Eating_End_01", 0.05f);
        // The camera leaves 6.5 seconds after the last fish, so the "z"s are in view for 3.5
        // seconds before it moves.
        After(3, [this] {
            if (_babyDinoAnimal)
                ParticleManager::Play(EffectId::AnimalInteractDinoZsEffect, _babyDinoAnimal->Object().Position(), {},
                                      SecondsAsleep);
        });
    }
    FinishFeeding();
}

// Each goes with this menu, also one that still falls.
void FeedBabyController::DropFish() {
    // The press is counted without waiting for the prefab, so a fish that fails to load changes
    // nothing in the count.
    AssetLoader::Spawn<AssetLoader>(&Object(), "pfFish.prefab", [this](Ref<SceneObject> fish) {
        if (!fish) return;
        _fishesSpawned.push_back(fish);
        if (_babyDinoAnimal) {
            // From here on the fish hangs on the baby and no longer goes with the menu by itself.
            // That is why _fishesSpawned keeps it for OnDestroyed.
            fish->SetParent(&_babyDinoAnimal->Object());
            CGUtil::ResetTransformLocal(fish);
            fish->SetLayerBelow(_babyDinoAnimal->Object().Layer());
        }
        // It is hidden but not destroyed, so the list still holds it until the menu goes.
        After(2, [fish] { CGUtil::SetActive(fish, false); });
    });
}

void FeedBabyController::FinishFeeding() {
    MoveBackground(-OFFSET_BG_Y);
    After(6.5f, [this] {
        // The way back takes 2 seconds, and the menu is popped on arrival, about 8.5 seconds after
        // the last press.
        CameraManager->MoveTo(_cameraStartPos, _cameraStartRot, 2 * CAM_MOVE_DURATION, this,
                              [] { MenuManager->PopNow(GameConst::Menu_FeedBabyMenu); });
    });
}

void FeedBabyController::OnDestroyed() {
    if (Background) engine::CancelTweens(&Background->Object());
    for (auto& fish : _fishesSpawned)
        if (fish) engine::Destroy(fish);
}
