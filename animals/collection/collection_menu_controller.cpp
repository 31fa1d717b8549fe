/*
 * Fills the album with cards, scrolls to the first one that is about to turn over and passes
 * presses on through events. The order in OnStart matters: the cards must exist before a turning
 * one can be sought, and before it is decided whether the close button waits for the lion's
 * lesson. The cards reach back through instance() to report a press or to show that button again.
 * ClosePanel queues the return to the world and then pops the menu.
 */
#include "animals/collection/collection_menu_controller.h"
#include "animals/collection/collection_cards.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/constants/tutorials.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/draw_ahead.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/tutorials.h"

static const Register<CollectionMenuController> registered("CollectionMenuController");
static constinit Global<Ref<CollectionMenuController>> current;

Ref<CollectionMenuController> CollectionMenuController::instance() { return *current; }

void CollectionMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainCanvas, MainAnim, CloseButton, AnimalScrollView, AnimalScrollParent, AnimalEntryPrefab);
    fields("HandleClosedPressed", &CollectionMenuController::HandleClosedPressed);
    fields("ClosePanel", &CollectionMenuController::ClosePanel);
}

void CollectionMenuController::OnStart() {
    *current = this;
    if (MainCanvas) MainCanvas->Viewer = CameraManager->GetUICamera();
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_RosterButton_1, true, false);
    // What shows as a card turns over.
    _drawn = engine::DrawAhead({AnimalEntryPrefab});
    LoadAnimals();
    ShowTurningCard();
    // The first time the player shall see the lion's card, whose tutorial brings the button back.
    bool waits =
        Tutorials::instance() && !PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_RosterFTUE_2) &&
        std::ranges::any_of(_animalCards, [](auto& card) { return card->IsAboutToReveal(AnimalConfig::LION); });
    // Hidden only while the lion's card has yet to turn and its lesson isn't completed.
    // ExplainLion shows it again, and so does a press on any open card.
    CGUtil::SetActive(CloseButton, !waits);
    // The button around the world reads it when it shows again.
    PlayerState::SetValue(GameConst::PLAYER_COLLECTION_NOTICE, false);
}

void CollectionMenuController::LoadAnimals() {
    if (!AnimalScrollParent || !AnimalScrollView || !AnimalEntryPrefab || !AnimalConfig::instance()) return;
    _animalCards.clear();
    auto golden = AnimalConfig::instance()->GetAnimalList(true);
    // Only golden animals that the player has are left, which is why their cards can be forced to
    // count as met below, whatever the chapter.
    std::erase_if(golden, [](auto* animal) { return !PlayerState::IsAnimalUnlocked(animal->Name); });
    // The golden list is searched anew for each plain animal, so a golden one whose PlainName
    // matches none of them gets no card.
    for (auto* animal : AnimalConfig::instance()->GetAnimalList(false)) {
        AddCard(animal, false);
        // Who has earned it in gold, too, finds that one beside it.
        for (auto* each : golden)
            if (AnimalConfig::PlainName(each->Name) == animal->Name) AddCard(each, true);
    }
}

void CollectionMenuController::AddCard(const AnimalData* animal, bool isEarned) {
    auto object = engine::Instantiate(AnimalEntryPrefab, &AnimalScrollParent->Object());
    auto card = object ? object->Find<CollectionAnimalEntryController>() : nullptr;
    if (!card) return;
    card->Init(animal, isEarned);
    // Only cards that were found and went through Init get in, since the loops over this list
    // don't test for null.
    _animalCards.push_back(card);
}

// New friends are the last ones in the album, below what it shows at first.
void CollectionMenuController::ShowTurningCard() {
    auto turning = std::ranges::find_if(_animalCards, [](auto& card) { return card->IsAboutToReveal(); });
    auto card = turning == _animalCards.end() ? nullptr : (*turning)->Rect;
    auto view = card ? AnimalScrollView->View() : nullptr;
    // Without a turning card the list stays where it starts.
    if (!view) return;
    // From here on all cards have their places.
    AnimalScrollView->SetVerticalPosition(1);
    constexpr float margin = 10;
    // How far below the top the card's lower edge lies, with y growing upwards. A card at -900
    // whose rect begins at -100 gives 10 + 900 + 100 = 1010.
    float lowerEdge = margin - card->Object().LocalPosition().y - card->LocalRect().y;
    float seen = view->Size().y, hidden = AnimalScrollParent->Size().y - seen;
    // Position 1 is the top and 0 the end. If 600 of 1600 are seen, 1000 are hidden, and an edge
    // at 1010 leads to 1 - 410 / 1000 = 0.59. An edge that is already in view needs no scrolling,
    // and a list that fits has nothing hidden to divide by.
    if (lowerEdge > seen && hidden > 0)
        AnimalScrollView->SetVerticalPosition(std::max(0.f, 1 - (lowerEdge - seen) / hidden));
}

// Who finds a card by himself doesn't get the lesson that brings the button back.
void CollectionMenuController::AnimalPressed(const std::string& animalName) {
    ShowCloseButton();
    AnimalSelectedEvent.Invoke(animalName);
}

void CollectionMenuController::ShowCloseButton() { CGUtil::SetActive(CloseButton, true); }
void CollectionMenuController::SetNotices() {
    for (auto& card : _animalCards) card->SetNotice();
}

void CollectionMenuController::ClosePanel() {
    constexpr float fade = 0.25f;
    // While the page of an animal is open over the list, the list can't be closed beneath it.
    if (MenuManager->GetMenu(GameConst::Menu_AnimalProfileMenu)) return;
    Chain<ActionShowResourcesHUD>(true);
    Chain<ActionSetHUDState>(HUDState::ALL);
    Chain<ActionSetGameState>(GameState::WORLD);
    // Has to follow the three steps above, as it hands their chain to the state machine.
    GameManager->ActionFSM->PushChainLast();
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), fade);
}
