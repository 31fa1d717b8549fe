/*
 * These steps play conversations, in the dialogue box or in a bubble over an animal.
 * ActionStartConversation opens the box, and the later steps look it up with ZkDialogBox::Find, so
 * they share it without handing it on. A step that waits registers for an event of the box, the
 * menus or the bubble. OnUpdate ends it if what it waits for vanishes without that event, and
 * OnExit takes the registration back.
 */
#include "story/steps/conversation_steps.h"
#include "core/constants/menus.h"
#include "core/log/log.h"
#include "story/animal_chat_controller.h"
#include "story/skip_cutscene_button.h"
#include "ui/menu_manager.h"
#include "ui/steps/story_command.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

static const Register<ActionStartConversation> startConversation("ActionStartConversation");
static const Register<ActionAddConversation> addConversation("ActionAddConversation");
static const Register<ActionReactConversation> reactConversation("ActionReactConversation");
static const Register<ActionEndConversation> endConversation("ActionEndConversation");
static const Register<ActionZoomOut> zoomOut("ActionZoomOut");
static const Register<ActionAnimalChat> animalChat("ActionAnimalChat");

namespace {
const StoryCommand start("start_conversation", "Start animal dialog",
                         {"Animal Left Front,Animal", "Animal Left Back,Animal", "Animal Right Front,Animal",
                          "Animal Right Back,Animal", "Animal Right Last,Animal", "Animal Left Last,Animal"},
                         [](const StoryLine& line) {
                             std::vector<std::string> animals;
                             // The list has six entries whatever the script gives: "Lion" and
                             // "Zebra" alone become Lion, Zebra and four times "None". The
                             // position decides the place, so gaps must be filled.
                             for (std::size_t i = 1; i <= 6; i++)
                                 animals.push_back(line.Has(i) ? line.Text(i) : "None");
                             Tell<ActionStartConversation>(animals);
                         });
const StoryCommand end("end_conversation", "End animal dialog", {},
                       [](const StoryLine&) { Tell<ActionEndConversation>(); });
const StoryCommand add("add_conversation", "Add text to animal dialog",
                       {"Localization,Localization", "Animal,Animal", "Zoom On Speaker,Bool"},
                       [](const StoryLine& line) {
                           // The reaction goes first because it ends at once. After the line it
                           // would come only when the player has gone on.
                           Tell<ActionReactConversation>(line.Text(1));
                           Tell<ActionAddConversation>(line.Text(1), line.Bool(3), line.Text(2));
                       });
const StoryCommand zoom("zoom_out", "Zoom camera out from zoom on speaker during dialog", {},
                        [](const StoryLine&) { Tell<ActionZoomOut>(); });

// The bubble belongs to whoever says the line, not to the first argument.
const StoryCommand chat("chat", "Spawn animal chat bubble with text",
                        {"Animal,Animal", "Localization,Localization", "Right Aligned,Bool"},
                        [](const StoryLine& line) {
                            // The third value is false, so the step stays until the bubble closes.
                            Tell<ActionAnimalChat>(line.Text(2), line.Bool(3), false, false);
                        });
}

// ---------------------------------------------------------------------- In the box

void ActionStartConversation::OnEnter() {
    // A box that is still open goes first, so that Find can't meet the old one.
    MenuManager->PopNow(GameConst::Menu_ZkDialogBox);
    auto menu = MenuManager->PushMenu("FTUE_Menu/_UsedTutorials/ZkDialogBox", true);
    // If the menu doesn't open, the step still ends, and the steps after it find no box and end as
    // well.
    if (auto box = menu ? menu->Find<ZkDialogBox>() : nullptr) box->InitWithAnimals(_animals);
    SkipCutsceneButton::CheckSkipMenu();
    ExitState();
}

// The speaker named by the localized line wins. If that is "Lion" and the script says "Zebra",
// Lion speaks. The script's name fills in only where the line has none, and that is logged as an
// error in the texts.
ActionAddConversation::ActionAddConversation(std::string_view locKey, bool zoomOnSpeaker, const std::string& speaker)
    : _dialogText(locKey, zoomOnSpeaker) {
    if (!_dialogText.Localization.Speaker.empty()) return;
    _dialogText.Localization.Speaker = speaker;
    Log::Error(this, "Speaker is null for loc key: " + std::string(locKey));
}
void ActionAddConversation::OnEnter() {
    _dialogBox = ZkDialogBox::Find();
    if (!_dialogBox || _dialogBox->IsClosing) return ExitState();
    // Registered before the entry plays, so that a continue that comes early isn't missed.
    _dialogBox->ContinueEvent.Register(this, &ActionAddConversation::ExitState);
    _dialogBox->PlayEntry(_dialogText);
}
// The reference turns empty when the box is destroyed. ContinueEvent won't come then, and the
// story would stand still.
void ActionAddConversation::OnUpdate() {
    if (!_dialogBox) ExitState();
}
void ActionAddConversation::OnExit() {
    if (!_dialogBox) return;
    _dialogBox->EndEntry();
    _dialogBox->ContinueEvent.UnRegister(this, &ActionAddConversation::ExitState);
}
// The box is looked up again because _dialogBox is still empty if the step never entered.
void ActionAddConversation::OnSkipped(bool) {
    if (auto box = ZkDialogBox::Find()) box->Close();
}

void ActionReactConversation::OnEnter() {
    auto box = ZkDialogBox::Find();
    // A line without a listener has nobody to react to it.
    if (box && !box->IsClosing && !_dfLoc.Listener.empty()) box->React(_dfLoc);
    ExitState();
}

void ActionEndConversation::OnEnter() {
    auto box = ZkDialogBox::Find();
    if (!box || box->IsClosing) return ExitState();
    // Registered before Close, which might pop the menu right away.
    MenuManager->MenuPoppedEvent.Register(this, &ActionEndConversation::OnMenuPopped);
    box->Close();
}
// The event comes for every menu that is popped, so the name has to be compared.
void ActionEndConversation::OnMenuPopped(const std::string& name) {
    if (name == GameConst::Menu_ZkDialogBox) ExitState();
}
void ActionEndConversation::OnUpdate() {
    if (!ZkDialogBox::Find()) ExitState();
}
void ActionEndConversation::OnExit() {
    MenuManager->MenuPoppedEvent.UnRegister(this, &ActionEndConversation::OnMenuPopped);
}
// A skip must not leave the box open, so a step that hasn't entered does its closing here. One
// that has entered has already asked the box to close.
void ActionEndConversation::OnSkipped(bool didEnter) {
    if (!didEnter) OnEnter();
}

void ActionZoomOut::OnEnter() {
    _dialogBox = ZkDialogBox::Find();
    if (!_dialogBox) return ExitState();
    // As with the lines, the step listens before the camera starts to move back.
    _dialogBox->ZoomOutEvent.Register(this, &ActionZoomOut::ExitState);
    _dialogBox->ReturnCameraToWorldPosition();
}
void ActionZoomOut::OnUpdate() {
    if (!_dialogBox) ExitState();
}
void ActionZoomOut::OnExit() {
    if (_dialogBox) _dialogBox->ZoomOutEvent.UnRegister(this, &ActionZoomOut::ExitState);
}

// ---------------------------------------------------------------------- In the world

Ref<SceneObject> ActionAnimalChat::FindSpeaker() {
    constexpr auto OFFSCREEN = "offscreen";
    using enum WorldAnimalAnimations::AnimalWorldState;
    // This speaker is a scene object of that name and not an animal, so neither state nor
    // animation matters.
    if (_dFromLoc.Speaker == OFFSCREEN) return engine::FindObject(OFFSCREEN);
    auto& animals = GameManager->CurrentWorld->Animals;
    auto animal = animals.GetMapAnimal(_dFromLoc.Speaker) ? animals.GetWorldAnimal(_dFromLoc.Speaker) : nullptr;
    // Only animals that stand idle or wander may speak. For the others the answer is empty, and
    // OnEnter takes the bubble away again.
    if (!animal || (animal->State() != IDLE && animal->State() != WANDER)) return {};
    // A bubble that the story waits for plays the animation of the line. With _exit the animal is
    // only brought to rest, unless it is staying already.
    if (!_exit)
        animal->PlayAnimForState(_dFromLoc.SpeakerState);
    else if (!animal->IsStaying())
        animal->Idle();
    return &animal->Object();
}

void ActionAnimalChat::OnEnter() {
    _chatController = AnimalChatController::Open();
    if (!_chatController) return ExitState();
    // With _exit nobody waits for the bubble: the step ends right after Init and the bubble stays
    // on by itself.
    if (!_exit) _chatController->CloseEvent.Register(this, &ActionAnimalChat::ExitState);
    auto speaker = GameManager->CurrentWorld ? FindSpeaker() : nullptr;
    if (!speaker) {
        // The bubble's menu was opened before the speaker was looked for, so it has to be popped
        // when there is none.
        MenuManager->PopMenu(&_chatController->Object());
        return ExitState();
    }
    _chatController->Init(_dFromLoc.Key, speaker, !_right, _autoOrient);
    if (_exit) ExitState();
}
void ActionAnimalChat::OnUpdate() {
    if (!_chatController) ExitState();
}
void ActionAnimalChat::OnExit() {
    if (_chatController) _chatController->CloseEvent.UnRegister(this, &ActionAnimalChat::ExitState);
}
// Closing the bubble is enough. The step then ends through CloseEvent, or through OnUpdate once
// the controller is gone.
void ActionAnimalChat::OnSkipped(bool didEnter) {
    if (didEnter && _chatController) _chatController->Close();
}
