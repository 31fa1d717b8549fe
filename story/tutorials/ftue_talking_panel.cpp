/*
 * Shows who speaks and decides what a press does: finish the typing or lead on. Leading on runs
 * from PanelPressed, or from the text's own completion event, through Complete and the routine
 * LeadOn to Continue. Continue hands over to the panel or closes a menu, and then records the
 * finished tutorial. Presses through PanelPressed are ignored until UpdateInput has run.
 */
#include "story/tutorials/ftue_talking_panel.h"
#include "animals/animal_base.h"
#include "animals/dressed_face.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_tutorials.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/typing_text.h"

static const Register<FTUETalkingPanel> registered("FTUETalkingPanel");

void FTUETalkingPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(Controller, Animator, AnimalImage, TypingText, AnimalName, DelayAllowInput, TutorialCompleteKey,
                  FeatureUnlockKey, TutorialAnimalOverride, AnimType, HasNoTypingText, NewTaskObj);
    fields("PanelPressed", &FTUETalkingPanel::PanelPressed);
    fields("PanelPressedNoAnimal", &FTUETalkingPanel::PanelPressedNoAnimal);
}

void FTUETalkingPanel::OnStart() {
    if (DelayAllowInput > 0)
        After(DelayAllowInput, [this] { UpdateInput(); });
    else
        UpdateInput();
    ShowSpeaker();
    // A text that completes by itself leads on without a press.
    if (TypingText) TypingText->AutoCompleteEvent.Register(this, &FTUETalkingPanel::Complete);
}

void FTUETalkingPanel::OnDestroyed() {
    if (TypingText) TypingText->AutoCompleteEvent.UnRegister(this, &FTUETalkingPanel::Complete);
}

void FTUETalkingPanel::ShowSpeaker() {
    // An empty name falls back to the lion. A name that the config doesn't know leaves face and
    // name as the template has them.
    auto* animal = AnimalConfig::Find(TutorialAnimalOverride.empty() ? AnimalConfig::LION : TutorialAnimalOverride);
    if (!animal) return;
    if (AnimalName) FixedText(AnimalName, Localizer::Key(animal->NameLocalizerKey));
    if (!AnimalImage) return;
    // Who wears a hat on the board wears it here, too.
    auto face = Object().Add<DressedFace>();
    face->Show(AnimalImage, AnimType);
    face->Dress(*animal, AnimalBase::AccessoryOf(animal));
}

void FTUETalkingPanel::SetText(const std::string& text) {
    // Typing turns it around where it runs from the right.
    if (TypingText) CGUtil::SetText(TypingText->TextLabel, text);
}
void FTUETalkingPanel::SetNewTask(const std::string& task) { CGUtil::SetActive(NewTaskObj, !task.empty()); }

// ---------------------------------------------------------------------- Leading on

void FTUETalkingPanel::PanelPressed() {
    if (!_canSkip) return;
    // A text that completes itself, or that is hidden, counts as not typed. Such a press does
    // nothing unless HasNoTypingText is set.
    bool isTyped = TypingText && !TypingText->IsAutoCompleting && TypingText->Object().ActiveInTree();
    if (!isTyped) {
        if (HasNoTypingText) Complete();
        return;
    }
    // A tap that was meant to complete the text may come right after its last letter.
    bool isRead = TypingText->IsDone && !(Controller && Controller->IsNextBtnAsleep());
    // The count goes up whenever this is reached. The first press compares 0 and leads on only if
    // the text is read, else it shows the whole text. The second compares 1 and leads on in any
    // case.
    if (_pressedCount++ > 0 || isRead)
        Complete();
    else
        TypingText->SkipToEnd();
    SoundManager::StopSFX(SFXNames::NOTIFICATION_TYPING);
}

void FTUETalkingPanel::Complete() { Start(&FTUETalkingPanel::LeadOn); }

Routine FTUETalkingPanel::LeadOn() {
    constexpr float untilItIsGone = 0.25f;
    if (!TutorialManager::instance() || !AnimalImage) co_return;
    // Only a box with a visible new task has an exit to play, and the wait lets it run before the
    // panel goes. Otherwise one frame passes.
    if (NewTaskObj && NewTaskObj->ActiveInTree()) {
        if (Animator) Animator->Play("StoryIntroExit");
        co_await engine::Seconds(untilItIsGone);
    } else {
        co_await engine::NextFrame();
    }
    Continue();
    if (!FeatureUnlockKey.empty()) PlayerState::TutorialFeatureUnlock(FeatureUnlockKey, true);
}

// Goes past LeadOn, so it needs neither a portrait nor the input delay, and it doesn't unlock
// FeatureUnlockKey.
void FTUETalkingPanel::PanelPressedNoAnimal() { Continue(); }

void FTUETalkingPanel::Continue() {
    // The panel comes first, then a menu on this object, and last the menu manager is asked to
    // take this object off.
    if (Controller)
        Controller->OnNext();
    else if (auto menu = Object().Find<MenuBase>())
        menu->Close();
    else
        MenuManager->PopMenu(&Object());
    // Both ways of leading on come through here, so TutorialCompleteKey is recorded for either.
    if (!TutorialCompleteKey.empty()) PlayerState::TutorialCompleted(TutorialCompleteKey, true, true);
}
