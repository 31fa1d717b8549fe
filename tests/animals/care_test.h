/*
 * Leads a test through a visit to an animal as a player would: it opens the visit, touches, drags
 * and presses buttons, and tells whether the world is back afterwards. Visit queues the transition
 * and the visit and returns once the menu is open and the leaves are gone; Play then does what the
 * kind of visit asks for. The finger is the mouse with its first button, and its helpers run a
 * frame after each report so that the game takes notice. A finger put down by Touch stays down
 * until Release.
 */
#pragma once
#include "animals/care/animal_interact_controller.h"
#include "animals/care/interact_animal_animations.h"
#include "animals/care/play_states.h"
#include "core/constants/layers.h"
#include "engine/input/input.h"
#include "services/input_controller.h"
#include "story/steps/animal_menu_steps.h"
#include "tests/support/screens_test.h"
#include "ui/camera_effects.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/transition_steps.h"

// Visits to animals from the world, with a finger. Places are those of a screen of 1280 x 720, from the lower left.
class CareTest : public ScreensTest {
protected:
    using OpenType = AnimalInteractManager::OpenType;
    using StateType = AnimalInteractManager::InteractStateType;

    static void Visit(OpenType type, const std::string& animal = "Lion") {
        // The transition is chained first, so that it covers the screen before the visit opens. A
        // failed assertion leaves just this method; the calling test goes on.
        Chain<ActionTransitionIntro>(TransitionType::LEAVES);
        Chain<ActionAnimalInteract>(animal, type);
        GameManager->ActionFSM->PushChain();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_Animal_Interact); }, 5));
        ASSERT_TRUE(engine::RunUntil([] { return !TransitionManager::HasTransition(); }, 10));
    }

    // Whether the world is back, with its HUD, and nothing of the visit is left.
    static bool IsOver() {
        // All of this has to hold at once, since the menu may be closed while the transition still
        // runs or a state is still waiting in the machine of the visit.
        return GameManager->State() == GameState::WORLD && GameManager->HUDState() == HUDState::ALL &&
               !TransitionManager::HasTransition() && !IsOpen(GameConst::Menu_Animal_Interact) &&
               GameManager->AnimalInteractFSM->IsEmpty() && CameraEffects->HasWorld();
    }

    static bool CanSkip() {
        auto visit = AnimalInteractController::instance();
        return visit && visit->SkipButton->Active();
    }

    static std::shared_ptr<AnimalInteractInteractionState> State() {
        // Without a visit there is no controller and the answer is empty, so Is() can be asked at
        // any time.
        auto controller = AnimalInteractController::instance();
        return controller ? controller->InteractionState() : nullptr;
    }
    static bool Is(StateType type) { return State() && State()->State == type; }
    static std::size_t Foam() { return AnimalInteractManager::Now->BubblesOnAnimal.size(); }

    static void Put(float x, float y) {
        // The input works with an eighth of these places: 1280 x 720 becomes 160 x 90, and (640,
        // 150) is reported as (80, 18.75).
        engine::Input->ReportMouse({x / 8, y / 8});
        engine::RunFrames(1);
    }
    static void Touch(float x, float y) {
        // The place is reported before the key, so that the finger goes down there and not where
        // it was last.
        engine::Input->ReportMouse({x / 8, y / 8});
        engine::Input->ReportKey(engine::Key::Mouse0, true);
        engine::RunFrames(1);
    }
    static void Release() {
        engine::Input->ReportKey(engine::Key::Mouse0, false);
        engine::RunFrames(1);
    }

    static bool IsIdle() {
        return AnimalInteractManager::Now->InteractView &&
               AnimalInteractManager::Now->InteractView->CurrentAnimationState == "Idle";
    }
    static void ThrowBall() {
        // The throw waits until the animal stands idle again, so several can follow one another.
        ASSERT_TRUE(engine::RunUntil(IsIdle, 10));
        engine::RunSeconds(0.3f);
        Touch(640, 150);
        engine::RunSeconds(0.3f);
        // The finger moves up by 100 in each frame, from 150 to 550, and is lifted right after the
        // last step, while it is still in swing.
        for (float height = 150; height < 650; height += 100) Put(640, height);
        Release();
        engine::RunSeconds(1);
    }
    static void TouchCan() {
        // The camera answers in the units of the input. Multiplied by 8 the place suits Touch,
        // which divides it again.
        Vector3 place = AnimalInteractUtil::SceneCamera()->WorldToScreen(engine::FindObject("Can")->Position());
        Touch(place.x * 8, place.y * 8);
    }

    // Does what a visit is for, up to the animal's goodbye.
    static void Play(OpenType type) {
        engine::RunUntil(IsIdle, 10);
        engine::RunSeconds(0.5f);
        switch (type) {
        // Rub leaves the finger on the screen, so it has to be lifted here.
        case OpenType::Washing: Rub([] { return Is(StateType::WashingEnd); }); return Release();
        case OpenType::Bubbles:
        case OpenType::Skateboard:
            // The first tap may end what is explained.
            for (int i = 0; i < 2; i++) {
                Touch(200, 300);
                Release();
                engine::RunSeconds(0.5f);
            }
            return;
        case OpenType::Ball:
            for (int i = 0; i < 3; i++) ThrowBall();
            return;
        case OpenType::Feeding:
            // The number is read once at the start. If it went down with each banana, a loop that
            // read it anew would stop halfway.
            for (int i = AnimalInteractController::instance()->BananasToEat; i > 0; i--) {
                Press(GameConst::Menu_Animal_Interact, "Bananas");
                engine::RunSeconds(0.7f);
            }
            return;
        case OpenType::DressUp:
            Press(GameConst::Menu_Animal_Interact, "OutfitButton(Clone)");
            engine::RunSeconds(2);
            return Press(GameConst::Menu_Animal_Interact, "Confirm");
        case OpenType::Drink:
            // The can is held for six seconds and let go after that; a short tap wouldn't be the
            // same.
            TouchCan();
            engine::RunSeconds(6);
            return Release();
        case OpenType::Collections: Press(GameConst::Menu_CollectionsMenu, "Close");
        }
    }

    // Rubs to and fro over the animal, as a child would, until something is true. Answers the seconds that it took.
    template <class F> static float Rub(F until, float limit = 60) {
        // The limit is in seconds, with 60 frames to each: 60 allows 3600 frames. A caller can
        // tell from an answer near the limit that the condition never came true.
        int frame = 0;
        for (Touch(655, 500); !until() && float(frame) < limit * 60; frame++) {
            float time = float(frame) / 60;
            // The finger swings between 465 and 845 across and between 125 and 565 in height. As
            // the two swings differ in speed, its path shifts from stroke to stroke and covers the
            // animal instead of repeating one line.
            Put(655 + 190 * std::sin(time * 6), 345 + 220 * std::sin(time * 1.7f));
        }
        return float(frame) / 60;
    }
};
