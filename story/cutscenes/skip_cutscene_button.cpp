/*
 * Offers a button that skips the story and carries out the skip. CheckSkipMenu spawns it outside
 * cutscenes, at most one at a time. OnUpdate then reads the current step of StoryFSM to show, hide
 * or destroy it, but leaves it alone while a cutscene is active. A tap runs Skip and then
 * StaticSkip, which sets CutsceneDidSkip and passes the skip to either the cutscene or the step.
 */
#include "story/skip_cutscene_button.h"
#include "app/game/game_manager.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/spawn.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/tweens.h"
#include "engine/ui/ui_rect.h"
#include "story/cutscene_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/text_fixer.h"
#include "world/world_manager.h"

static const Register<SkipCutsceneButton> registered("SkipCutsceneButton");

Ref<SkipCutsceneButton> SkipCutsceneButton::instance() { return engine::FindComponent<SkipCutsceneButton>(); }

void SkipCutsceneButton::CheckSkipMenu() {
    bool isWanted = GameManager->CutsceneCanSkip && !GameManager->CutsceneDidSkip;
    if (isWanted && !CutsceneManager::IsActive() && !instance())
        CGUtil::SpawnFromPrefab("Menus/SkipCutscene", Ref<SceneObject>());
}

void SkipCutsceneButton::Describe(Fields& fields) {
    ENGINE_FIELDS(SkipRect, SkipLabel);
    fields("Skip", &SkipCutsceneButton::Skip);
}

void SkipCutsceneButton::OnStart() {
    constexpr float letter = 10;
    if (!SkipRect || !SkipLabel) return;
    FixedText(SkipLabel, Localizer::Key("tap_to_skip"));
    // Ten units for each character, so a text of 12 makes the button 120 wide. The text must be
    // set before it is counted.
    SkipRect->SetSize({float(engine::CountCharacters(SkipLabel->Text())) * letter, SkipRect->Size().y});
    // Hidden first, because Show ignores a state that is already there and the button would then
    // appear without its fade.
    Show(false);
    if (CutsceneManager::IsActive()) Show(true);
}

void SkipCutsceneButton::Show(bool show) {
    if (!SkipRect || SkipRect->Object().Active() == show) return;
    SkipRect->Object().SetActive(show);
    auto group = Object().Find<engine::CanvasGroup>();
    if (!show || !group) return;
    group->Alpha = 0;
    engine::Fade(group, 1, 0.2f);
}

void SkipCutsceneButton::OnUpdate() {
    // A cutscene shows the button as long as it wants.
    if (CutsceneManager::IsActive()) return;
    auto step = GameManager->StoryFSM ? GameManager->StoryFSM->GetState() : nullptr;
    if (!GameManager->CutsceneCanSkip || GameManager->CutsceneDidSkip || !step) return engine::Destroy(&Object());
    if (!dynamic_cast<ActionSkippable*>(step.get())) {
        constexpr float afterAnother = 3;
        // A step that can't be skipped starts the wait anew, and the next skippable one, unless it
        // is a talk, must last three seconds before the button returns.
        _revealTimer = 0;
        _revealDelay = afterAnother;
        return Show(false);
    }
    // Nobody wants to wait for the button in a talk.
    bool isTalk = dynamic_cast<ActionConversation*>(step.get());
    _revealTimer = isTalk ? _revealDelay : _revealTimer + engine::Time->FrameTime();
    if (_revealTimer >= _revealDelay) Show(true);
}

void SkipCutsceneButton::Skip() {
    // Asked before the skip, which may change the answer.
    bool isCutscene = CutsceneManager::IsActive();
    StaticSkip();
    if (!isCutscene) engine::Destroy(&Object());
}

void SkipCutsceneButton::StaticSkip() {
    auto cutscene = CutsceneManager::instance();
    // The story may have ended under the finger.
    if (!cutscene && !GameManager->CutsceneCanSkip) return;
    GameManager->CutsceneDidSkip = true;
    // A skipped cutscene neither counts in the world's story nor reaches the current step.
    if (cutscene) return cutscene->SkipCutscene();
    if (auto world = GameManager->CurrentWorld) world->Story.IncrementNumSkips();
    auto step = GameManager->StoryFSM ? GameManager->StoryFSM->GetState() : nullptr;
    if (auto* skippable = dynamic_cast<ActionSkippable*>(step.get())) skippable->OnSkipped(true);
}
