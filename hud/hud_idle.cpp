/*
 * Draws attention to new things in the collection and to building while the world is idle.
 * checkIdle counts idle calls and passes on to CheckAnimals, which queues a notification for an
 * animal not yet announced, or shows a tooltip after a long wait. Announce plays the notification
 * and sets the flag under NoticeKey, by which CheckAnimals tells announced animals from new ones.
 * The building lesson has its own way in, through the Novelty registered below.
 */
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "app/store/inventory_cosmetics.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/constants/tutorials.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "hud/status_menu.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "story/steps/animal_menu_steps.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/novelty.h"
#include "ui/text_fixer.h"
#include "ui/tool_tip.h"

// What the HUD says by itself while nothing happens in the world.

static std::string NoticeKey(std::string_view animal) {
    return StateKey(GameConst::PLAYER_ANIMALS_NOTIFY_IN_COLLECTION, animal);
}

void StatusMenu::checkIdle() {
    if (!ServiceManager::WorldTouch().IsWorldIdle() || TutorialManager::IsPlayingTutorial() ||
        !TutorialManager::instance() || GameManager->IsReloadRequested())
        return;
    // Counts calls, so the number means seconds only if this runs once a second. It rises even
    // while the collection button is hidden, and a busy world pauses it without resetting it.
    _secondsIdle++;
    if (!CollectionButton || !CollectionButton->Active()) return;
    // A link brings new clothes without any screen.
    if (InventoryManager::HasNewOutfitUnlock()) SetNumNotice(CollectionsNumNotice, true);
    CheckAnimals();
}

// Registered during static initialization, when no StatusMenu need exist yet, so the instance is
// looked up at each check.
static const Novelty building(Novelty::Building, [] {
    auto hud = StatusMenu::instance();
    return hud && hud->CheckBuildTutorial();
});

// Answers whether the lesson was started.
bool StatusMenu::CheckBuildTutorial() {
    auto* tutorial = GameConst::TUTORIAL_BuildFTUE_1;
    if (!CustomizeButton || !CustomizeButton->Active() || !TutorialManager::HelpsBeginners() ||
        PlayerState::IsTutorialCompleted(tutorial))
        return false;
    // Recorded before the lesson plays, so one that is broken off doesn't start again.
    PlayerState::TutorialCompleted(tutorial, true, false);
    TutorialManager::instance()->PlayTutorial(tutorial, false, true);
    // One hand that points is enough.
    CGUtil::SetActive(PlayButtonTutorialArrow, false);
    return true;
}

// With a patience of 9 the tooltip stays away at a count of 8 and may come at 9. _showedTooltip
// limits it to one until a new animal resets both fields. After that reset the count is 0, so
// later animals in the same pass can't bring the tooltip either.
void StatusMenu::CheckAnimals() {
    constexpr int patience = 9;
    auto config = AnimalConfig::instance();
    if (!config) return;
    for (auto* animal : config->GetViableAnimals()) {
        bool isAnnounced = PlayerState::GetBool(NoticeKey(animal->Name));
        if (!isAnnounced && PlayerState::IsAnimalUnlockedForCollection(animal->Name)) {
            _secondsIdle = 0;
            _showedTooltip = false;
            GameManager->ActionFSM->PushNext(std::make_shared<ActionAnimalUnlockNotification>(animal->Name));
        } else if (_secondsIdle >= patience && !_showedTooltip && isAnnounced &&
                   !PlayerState::GetBool(StateKey(GameConst::PLAYER_ANIMALS_ANIMATED_IN_COLLECTION, animal->Name))) {
            _showedTooltip = true;
            ShowToolTip(*animal);
        }
    }
}

// This member hides the free function of the same name, hence the leading :: in the call below.
void StatusMenu::ShowToolTip(const AnimalData& animal) {
    std::string name = Localizer::WithArticle(animal.NameLocalizerKey);
    FixedText(CollectionToolTipText, Localizer::Key("collection_idle_tooltip", {name, name}));
    ::ShowToolTip(CollectionToolTip);
}

// ---------------------------------------------------------------------- A new animal

// From the middle of the screen to where it can be found from now on.
void StatusMenu::LeapToButton(SceneObject& card) {
    // The card arrives after 0.6 + 0.37 = 0.97, just within the 1 second that Announce waits
    // before it hides the card. Longer times here need a longer wait there.
    constexpr float shown = 0.6f, leaping = 0.37f;
    card.SetLocalPosition({});
    card.SetActive(true);
    if (CollectionButton) engine::Move(&card, CollectionButton->Position(), leaping).Delay(shown).With(Ease::InBack);
}

// whenShown is called without a test, so it must hold a function.
void StatusMenu::ShowAnimalUnlockReadyNotification(const std::string& animalName, std::function<void()> whenShown) {
    Start(&StatusMenu::Announce, animalName, std::move(whenShown));
}

// The parameters are taken by value because the coroutine outlives the call that starts it.
// References could dangle after the first co_await.
Routine StatusMenu::Announce(std::string animalName, std::function<void()> whenShown) {
    // Set before the first wait, so a CheckAnimals that runs meanwhile already finds the animal
    // announced.
    PlayerState::SetValue(NoticeKey(animalName), true);
    CGUtil::SetActive(NoClickBlocker, true);
    co_await engine::Seconds(0.25f);

    auto* animal = AnimalConfig::Find(animalName);
    auto card = UnlockAnimalNotificationImage ? UnlockAnimalNotificationImage->Object().Parent() : nullptr;
    // Without the animal or the card only the picture is left out. The rest still runs, so the
    // blocker is removed and whenShown gets its call.
    if (animal && card) {
        UnlockAnimalNotificationImage->SetPicture(animal->PregameSprite);
        LeapToButton(*card);
    }
    SoundManager::PlaySFX(SFXNames::CHARACTER_TOKEN_TO_BUTTON, 0.75f);
    co_await engine::Seconds(1);

    PlayerState::SetValue(GameConst::PLAYER_COLLECTION_NOTICE, true);
    SetNumNotice(CollectionsNumNotice, PlayerState::GetBool(GameConst::PLAYER_COLLECTION_NOTICE));
    CGUtil::SetActive(NoClickBlocker, false);
    CGUtil::SetActive(card, false);
    whenShown();
}
