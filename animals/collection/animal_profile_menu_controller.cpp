/*
 * Fills and runs the page of one animal. InitAnimal stores the animal first, since the methods
 * that show texts, favourite, power and clothes read it without a check. On the first page it also
 * unlocks a hat before the strip is built and begins a tutorial after that, because the tutorial
 * hides entries of the finished strip. From then on handleTutorialDismissed leads from one panel
 * to the next, and at the end frees the page and records both panels as done.
 */
#include "animals/collection/animal_profile_menu_controller.h"
#include "animals/collection/animal_profile_parts.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_tutorials.h"
#include "app/store/inventory_cosmetics.h"
#include "board/view/block_view.h"
#include "core/constants/sfx_names.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"

using CGUtil::SetActive;

static const Register<AnimalProfileMenuController> registered("AnimalProfileMenuController");

void AnimalProfileMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainCanvas, AnimalTitle, AnimalTagline, AnimalDescription, PowerDescription, PowerNeededLabel,
                  PowerRewardLabel, Facts, FactsPanel, FavoriteButton, FavoriteMark, PowerPanel, PowerIconNeeded,
                  PowerIconReward, PowerIcon2Reward, AnimalOutfitScrollPanel, AnimalOutfitScrollParent,
                  AnimalOutfitPrefab, AnimalOutfitEmptyPrefab, NoOutfitLabel, MoreOutfitsLabel, ArrowLeft, ArrowRight,
                  Mask, DetailCanvasGroup, DetailTutArrow, CloseButton, MyForegroundManipulator);
    fields("ClosePressed", &AnimalProfileMenuController::ClosePressed);
    fields("FavoritePressed", &AnimalProfileMenuController::FavoritePressed);
    fields("ScrollOutfits", &AnimalProfileMenuController::ScrollOutfits);
}

void AnimalProfileMenuController::InitAnimal(const AnimalData* animal) {
    if (MainCanvas) {
        MainCanvas->Viewer = CameraManager->GetUICamera();
        MainCanvas->SortingLayer = "FTUE";
        MainCanvas->SortingOrder = 9;
    }
    _animalData = animal;
    // Without an animal the page stays unfilled. ClosePressed and FavoritePressed check for that
    // case themselves.
    if (!animal) return;
    // Where the strip doesn't hold that hat the player could do nothing, not even leave.
    _isTutorialPlaying =
        Tutorials::instance() && HasStarterHat() && !PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_RosterFTUE_3);
    // Must come before ShowOutfits: an entry asks just once, when it is made, whether its outfit
    // is unlocked. Later the hat would sit there greyed out, and pressing it would do no more than
    // swell the lock.
    if (_isTutorialPlaying) {
        InventoryManager::UnlockOutfit(STARTER_HAT);
        InventoryManager::SetNewOutfitUnlock(false);
    }
    ShowTexts();
    ShowFavorite();
    ShowPower();
    ShowOutfits();
    // The strip has to exist by now. Its entries listen for the panel that offers the hat, and all
    // but the hat are hidden.
    if (_isTutorialPlaying) BeginTutorial();
}

void AnimalProfileMenuController::ClosePressed() {
    // A page left in the middle of a panel would leave that tutorial without the hat it is about.
    if (Tutorials::IsPlayingTutorial()) return;
    // Listeners hear of it while the page is still on the stack. Taking it off comes last.
    ClosePressedEvent.Invoke();
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    // In the world it wears the same. Who only looks at an animal that is still to be earned doesn't call it there.
    if (_animalData && PlayerState::IsAnimalUnlocked(_animalData->Name))
        GlobalEvent->ReloadWorldAnimalEvent.Invoke(_animalData);
    MenuManager->PopMenu(&Object());
}

void AnimalProfileMenuController::OnDestroyed() {
    // The page may go before the tutorial is over, and the event must not call a page that is
    // gone.
    GlobalEvent->TutorialDismissed.UnRegister(this, &AnimalProfileMenuController::handleTutorialDismissed);
}

// ---------------------------------------------------------------------- Who it is

void AnimalProfileMenuController::ShowTexts() {
    auto show = [](const Ref<engine::Label>& label, const std::string& term) {
        if (label) FixedText(label, Localizer::Key(term));
    };
    show(AnimalTitle, _animalData->NameLocalizerKey);
    show(AnimalDescription, _animalData->DescriptionLocalizerKey);
    show(AnimalTagline, _animalData->RoleLocKey);
    auto& facts = _animalData->FactLocKeys;
    SetActive(FactsPanel, !facts.empty());
    // Three labels and two facts fill the first two and hide the third. Facts beyond the number of
    // labels aren't shown.
    for (std::size_t i = 0; i < Facts.size(); i++) {
        if (i < facts.size()) show(Facts[i], facts[i]);
        SetActive(Facts[i], i < facts.size());
    }
}

void AnimalProfileMenuController::ShowFavorite() {
    auto& name = _animalData->Name;
    // The event of a golden one shows its page before it is earned. All others who have a page live in the vale.
    bool isHere = AnimalConfig::PlainName(name) == name || PlayerState::IsAnimalUnlocked(name);
    bool isFavorite = PlayerState::GetFavoriteAnimal() == name;
    // Button and mark are never shown together. For a golden animal that isn't earned, the button
    // stays hidden.
    SetActive(FavoriteButton, isHere && !isFavorite);
    SetActive(FavoriteMark, isFavorite);
}
void AnimalProfileMenuController::FavoritePressed() {
    if (!_animalData) return;
    SoundManager::PlaySFX(SFXNames::FAVORITE_ANIMAL);
    PlayerState::SetFavoriteAnimal(_animalData->Name);
    // Reads the stored favourite again, which swaps the button for the mark.
    ShowFavorite();
}

void AnimalProfileMenuController::ShowPower() {
    auto& power = _animalData->AdditiveRoarburst;
    SetActive(PowerPanel, power.has_value());
    if (!power) return;
    if (PowerDescription) FixedText(PowerDescription, Localizer::Key(power->DescKey));
    if (PowerIconNeeded)
        PowerIconNeeded->SetPicture(BlockView::GetSpriteFromBlockTypeAndColor(power->BlockType, power->BlockColor));
    CGUtil::SetText(PowerNeededLabel, std::to_string(power->FillNum));
    // An override brings its own picture and number, and stands for the whole output, so the
    // second icon goes.
    if (power->IconOverride) {
        if (PowerIconReward) PowerIconReward->SetPicture(power->IconOverride);
        SetActive(PowerIcon2Reward, false);
        CGUtil::SetText(PowerRewardLabel, Localizer::Times(power->NumOverride));
        return;
    }
    ShowPowerOutput(power->Output, PowerIconReward, PowerIcon2Reward);
    // Counts the whole output, whatever its kinds: two of one block and three of another give 5,
    // next to both icons.
    CGUtil::SetText(PowerRewardLabel, Localizer::Times(std::int64_t(power->Output.size())));
}

// ---------------------------------------------------------------------- What it wears

void AnimalProfileMenuController::ShowOutfits() {
    constexpr float entryWidth = 92;
    constexpr std::size_t fitting = 4;
    if (!AnimalOutfitPrefab || !AnimalOutfitScrollPanel || !AnimalOutfitScrollParent) return;
    auto outfits = InventoryManager::GetOutfitsForAnimal(_animalData->ID, false);
    auto isUnlocked = [](const OutfitData* outfit) { return InventoryManager::IsOutfitUnlocked(outfit->ID); };
    // Puts what the player has first, with the order inside both groups kept. If of A, B and C
    // only B is unlocked, the strip reads B, A, C.
    auto locked = std::stable_partition(outfits.begin(), outfits.end(), isUnlocked);
    // The entry that takes clothes off is of use only where at least one outfit is unlocked, and
    // it stands before them all.
    if (locked != outfits.begin()) AddOutfit(AnimalOutfitEmptyPrefab, nullptr);
    for (auto* outfit : outfits) AddOutfit(AnimalOutfitPrefab, outfit);
    // Counts the entries really made, the empty one included. Nothing clears this list, so a page
    // object takes one InitAnimal.
    std::size_t count = _outfitObjects.size();
    SetActive(NoOutfitLabel, count == 0);
    SetActive(MoreOutfitsLabel, count > 0);
    if (ArrowLeft && ArrowRight)
        for (auto& arrow : {ArrowLeft, ArrowRight}) arrow->SetActive(count > fitting);
    // Four entries are 368 wide and need no arrows. A fifth makes it 460 and brings them.
    AnimalOutfitScrollParent->SetSize({float(count) * entryWidth, AnimalOutfitScrollParent->Size().y});
    AnimalOutfitScrollPanel->SetHorizontalPosition(0);
}

void AnimalProfileMenuController::ScrollOutfits(float to) {
    // A scroll still under way from an earlier press would fight with the new one.
    engine::CancelTweens(AnimalOutfitScrollPanel);
    engine::Scroll(AnimalOutfitScrollPanel, Vector2{to, 0}, 0.2f).With(Ease::OutQuad);
}

void AnimalProfileMenuController::AddOutfit(const std::shared_ptr<Template>& from, const OutfitData* outfit) {
    auto object = from ? engine::Instantiate(from, &AnimalOutfitScrollParent->Object()) : nullptr;
    auto entry = object ? object->Find<AnimalProfileOutfitSelect>() : nullptr;
    // A missing template, or one without the component, adds nothing, so it isn't counted in the
    // width of the strip either.
    if (!entry) return;
    entry->Init(outfit, _animalData);
    _outfitObjects.push_back(entry);
}

// ---------------------------------------------------------------------- The first page

bool AnimalProfileMenuController::HasStarterHat() const {
    // Asks for the same list as ShowOutfits, so a hat found here has its entry in the strip.
    auto outfits = InventoryManager::GetOutfitsForAnimal(_animalData->ID, false);
    return std::ranges::find(outfits, STARTER_HAT, &OutfitData::ID) != outfits.end();
}

void AnimalProfileMenuController::BeginTutorial() {
    auto tutorials = Tutorials::instance();
    // The hat's entry later reaches the manipulator through Tutorials, to name itself as the
    // button to bring forward.
    tutorials->MyForegroundManipulator = MyForegroundManipulator;
    LetChoose(false);
    // Registered before the panel plays, so that no dismissal is missed.
    GlobalEvent->TutorialDismissed.Register(this, &AnimalProfileMenuController::handleTutorialDismissed);
    tutorials->PlayTutorial(GameConst::TUTORIAL_RosterFTUE_3, false, true);
    tutorials->ForceMoveItemToForeground(ForegroundManipulator::MoveableTutorialItem::AnimalProfile);
    // Without that panel nobody would ever free the page.
    if (!Tutorials::IsPlayingTutorial()) handleTutorialDismissed(GameConst::TUTORIAL_RosterFTUE_4);
}

// Meanwhile only the new hat can be chosen.
void AnimalProfileMenuController::LetChoose(bool free) {
    // Locking takes away the close button as well, so each LetChoose(false) needs a
    // LetChoose(true) later, or the player is stuck on the page.
    SetActive(CloseButton, free);
    if (Mask) Mask->SetEnabled(free);
    if (AnimalOutfitScrollPanel) AnimalOutfitScrollPanel->SetEnabled(free);
    if (DetailCanvasGroup) DetailCanvasGroup->BlocksPointer = free;
    SetActive(DetailTutArrow, !free);
    if (!free) return ShowOtherOutfits(false);
    // "Nothing" comes where the hat was, and the player may tap that twice.
    After(0.5f, [this] { ShowOtherOutfits(true); });
}
void AnimalProfileMenuController::ShowOtherOutfits(bool show) {
    // The empty entry has no outfit data, so it counts as one of the others and is hidden with
    // them.
    for (auto& entry : _outfitObjects)
        SetActive(entry, show || (entry->GetOutfitdata() && entry->GetOutfitdata()->ID == STARTER_HAT));
}

void AnimalProfileMenuController::handleTutorialDismissed(const std::string& tutorial) {
    if (tutorial == GameConst::TUTORIAL_RosterFTUE_3) {
        SetActive(DetailTutArrow, false);
        // Who puts on the hat before it is offered needs no second panel, and none comes.
        After(0, [this] {
            // The second panel may have begun by now, or the page may already be free. Either way
            // there is nothing to finish here.
            if (_isTutorialPlaying && !Tutorials::IsPlayingTutorial())
                handleTutorialDismissed(GameConst::TUTORIAL_RosterFTUE_4);
        });
    }
    if (tutorial != GameConst::TUTORIAL_RosterFTUE_4) return;
    _isTutorialPlaying = false;
    // The state of another device may have come meanwhile, without the hat.
    if (!InventoryManager::IsOutfitUnlocked(STARTER_HAT)) InventoryManager::UnlockOutfit(STARTER_HAT);
    LetChoose(true);
    // Both are recorded together, even if the second panel never came. InitAnimal asks about the
    // first to decide whether the tutorial plays.
    for (auto* done : {GameConst::TUTORIAL_RosterFTUE_3, GameConst::TUTORIAL_RosterFTUE_4})
        PlayerState::TutorialCompleted(done, true, true);
    GlobalEvent->TutorialDismissed.UnRegister(this, &AnimalProfileMenuController::handleTutorialDismissed);
}
