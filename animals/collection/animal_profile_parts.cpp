/*
 * Runs the entries in the strip of clothes and the small displays of what animals can do. An entry
 * is bound by Init and draws itself in ShowState. A press only changes the inventory, and the new
 * look comes when UpdateOutfitEvent arrives for the same animal. ShowPowerOutput picks the icons
 * of a power, for the sprite here as well as for the profile page.
 */
#include "animals/collection/animal_profile_parts.h"
#include "animals/collection/collection_cards.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/store/inventory_cosmetics.h"
#include "board/model/game_resource_manager.h"
#include "board/view/block_view.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"

using CGUtil::SetActive;

static const Register<AnimalProfileOutfitSelect> outfitSelect("AnimalProfileOutfitSelect");
static const Register<AnimalPowerupSprite> powerupSprite("AnimalPowerupSprite");
static const Register<AnimalAbilityFields> abilityFields("AnimalAbilityFields");

static void TurnGrey(const Ref<engine::Image>& icon, Color color) {
    auto* resources = GameResourceManager::instance();
    // Without the shared material the icon keeps its own colours.
    if (!icon || !resources || !resources->UIGreyedOutMaterial) return;
    icon->SetSharedMaterial(resources->UIGreyedOutMaterial);
    // No plain tint: as UpdateData shows, the channels carry saturation, brightness and contrast
    // for the grey material.
    icon->SetTint(color);
}

// ---------------------------------------------------------------------- Something to wear

void AnimalProfileOutfitSelect::Describe(Fields& fields) {
    ENGINE_FIELDS(Icon, Check, Equipped, New, Lock, AnimalEquipped, TutorialArrow, IsEmpty);
    fields("Pressed", &AnimalProfileOutfitSelect::Pressed);
}

void AnimalProfileOutfitSelect::Init(const OutfitData* outfit, const AnimalData* animal) {
    constexpr float locked = 0.25f;
    _data = outfit;
    _animalData = animal;
    // Registered before the early return, so that OnDestroyed can take both back for the empty
    // entry too.
    GlobalEvent->UpdateOutfitEvent.Register(this, &AnimalProfileOutfitSelect::OutfitUpdated);
    MenuManager->MenuPushedEvent.Register(this, &AnimalProfileOutfitSelect::handleTutorialPlayed);
    if (!outfit || !animal || IsEmpty) return;
    // Read once. An outfit unlocked later stays locked in this entry until a new one is made.
    _isUnlocked = InventoryManager::IsOutfitUnlocked(outfit->ID);
    if (Icon) Icon->SetPicture(outfit->OutfitIcon);
    if (!_isUnlocked) TurnGrey(Icon, {locked, locked, locked, 1});
    SetActive(Lock, !_isUnlocked);
    ShowState();
}
void AnimalProfileOutfitSelect::OnDestroyed() {
    GlobalEvent->UpdateOutfitEvent.UnRegister(this, &AnimalProfileOutfitSelect::OutfitUpdated);
    MenuManager->MenuPushedEvent.UnRegister(this, &AnimalProfileOutfitSelect::handleTutorialPlayed);
}

void AnimalProfileOutfitSelect::OutfitUpdated(int animalId, int) {
    // All entries of a page share one animal, so when it changes clothes the entry it took off
    // loses its check as the new one gains it.
    if (!IsEmpty && _data && _animalData && animalId == _animalData->ID) ShowState();
}

// Whoever wears it, and whether the player has still to look at it.
void AnimalProfileOutfitSelect::ShowState() {
    auto wearsIt = [this](const AnimalData* animal) {
        return InventoryManager::GetCurrentOutfitData(animal->ID) == _data;
    };
    bool isWorn = wearsIt(_animalData);
    SetActive(Check, isWorn);
    auto animals = AnimalConfig::instance()->GetViableAnimals();
    // If this animal wears it nobody else is looked for, so _otherAnimal is empty and a press asks
    // no question. Otherwise the first wearer found is taken.
    auto other = isWorn ? animals.end() : std::ranges::find_if(animals, wearsIt);
    _otherAnimal = other == animals.end() ? nullptr : *other;
    if (_otherAnimal && AnimalEquipped) AnimalEquipped->SetPicture(_otherAnimal->PregameSprite);
    SetActive(Equipped, _otherAnimal);
    // What somebody wears has been seen. The flag must go before the next line reads it, or the
    // mark would stay for one more update.
    if (isWorn || _otherAnimal) InventoryManager::SetOutfitAsNew(_data->ID, false);
    SetActive(New, InventoryManager::IsOutfitNew(_data->ID));
}

void AnimalProfileOutfitSelect::handleTutorialPlayed(const std::string& menu) {
    // Every entry hears of each menu, but only the starter hat answers, and only to the panel that
    // offers it. The event gives a longer name that ends with that of the tutorial.
    if (!menu.ends_with(GameConst::TUTORIAL_RosterFTUE_4) || !_data || _data->ID != STARTER_HAT) return;
    SetActive(TutorialArrow, true);
    if (auto tutorials = Tutorials::instance()) {
        if (tutorials->MyForegroundManipulator)
            tutorials->MyForegroundManipulator->HatButton = Object().Find<engine::UIRect>();
        // The button has to be named first, as this call brings forward whatever HatButton holds.
        tutorials->ForceMoveItemToForeground(ForegroundManipulator::MoveableTutorialItem::HatButton);
    }
    MenuManager->MenuPushedEvent.UnRegister(this, &AnimalProfileOutfitSelect::handleTutorialPlayed);
}

void AnimalProfileOutfitSelect::Pressed() {
    if (!_animalData) return;
    // The empty entry is asked about first, since it has no outfit that the steps below could use.
    if (IsEmpty) return TakeOff();
    if (!_isUnlocked) return SwellLock(Lock);
    if (!_otherAnimal) return PutOn();
    std::vector<std::string> names = {Localizer::WithArticle(_otherAnimal->NameLocalizerKey),
                                      Localizer::WithArticle(_animalData->NameLocalizerKey)};
    // Putting it on would take it from the other animal, so the player must agree. The answer
    // comes later, when this entry may be gone, so the call is tied to it.
    MenuManager->ShowWarning(Localizer::Key("hat_conflict_title"), Localizer::Key("hat_conflict_desc", names),
                             WarningController::ButtonCategories::ConfirmCancel,
                             CGUtil::SafeAction(this, [this] { PutOn(); }));
}

void AnimalProfileOutfitSelect::TakeOff() {
    // Has to be read before the outfit is taken off, as the report names what was worn.
    auto* before = InventoryManager::GetCurrentOutfitData(_animalData->ID);
    std::string name = before ? before->Name : "";
    InventoryManager::UnequipCurrentOutfit(_animalData->ID, true);
    ServiceManager::Analytics().HatSelected(_animalData->Name, name, false);
}

void AnimalProfileOutfitSelect::PutOn() {
    // The last flag is true just for the final change of a press: here that is the equipping, in
    // TakeOff the only step.
    InventoryManager::UnequipCurrentOutfit(_animalData->ID, false);
    InventoryManager::EquipOutfit(_animalData->ID, _data->ID, true);
    ServiceManager::Analytics().HatSelected(_animalData->Name, _data->Name, true);
    // Wearing the hat is what the tutorial on the first page is for, so it ends here, and its
    // arrow goes.
    Tutorials::EndCurrentTutorial();
    SetActive(TutorialArrow, false);
}

// ---------------------------------------------------------------------- Powers

std::optional<BlockTypes> ShowPowerOutput(const std::vector<BlockTypes>& output, const Ref<engine::Image>& first,
                                          const Ref<engine::Image>& second) {
    auto picture = [](BlockTypes type) { return BlockView::GetSpriteFromBlockTypeAndColor(type, BlockColors::NONE); };
    if (first && !output.empty()) first->SetPicture(picture(output[0]));
    std::optional<BlockTypes> other;
    // Looks for a second kind among the first three blocks. A, A, B gives B, while A, A, A, B
    // gives none, and the second icon is hidden. One block or none skips the loop.
    for (std::size_t i = 1; i < std::min<std::size_t>(output.size(), 3) && !other; i++)
        if (output[i] != output[i - 1]) other = output[i];
    if (second && other) second->SetPicture(picture(*other));
    SetActive(second, other.has_value());
    return other;
}

void AnimalPowerupSprite::Describe(Fields& fields) {
    ENGINE_FIELDS(AnimalName, PowerIconReward, PowerIcon2Reward, PowerRewardLabel, ExtraPowerRewardLabel);
}
void AnimalPowerupSprite::OnStart() {
    auto* animal = AnimalName.empty() ? nullptr : AnimalConfig::Find(AnimalName);
    if (!animal || !animal->AdditiveRoarburst || animal->AdditiveRoarburst->Output.empty()) return;
    auto& output = animal->AdditiveRoarburst->Output;
    auto other = ShowPowerOutput(output, PowerIconReward, PowerIcon2Reward);
    CGUtil::SetText(PowerRewardLabel, Localizer::Times(std::int64_t(output.size())));
    // The main label counts all blocks, this one just the second kind: A, A, B gives 3 and 1.
    if (other) CGUtil::SetText(ExtraPowerRewardLabel, Localizer::Times(std::ranges::count(output, *other)));
}

void AnimalAbilityFields::Describe(Fields& fields) { ENGINE_FIELDS(Icon, Title, Rank); }
void AnimalAbilityFields::UpdateData(const PassiveData* data, bool unlocked, bool rewardScrollPanel) {
    if (!data) return;
    if (Icon) Icon->SetPicture(data->Icon);
    // Among rewards a locked ability keeps its coloured icon, though its texts below turn grey.
    // The settings are scaled to fit a colour: a brightness of 0 becomes 0.25, and one of 1
    // becomes 0.5, as does a contrast of 1. The alpha stays as it was.
    if (Icon && !unlocked && !rewardScrollPanel)
        TurnGrey(Icon, {data->IconDisabledSaturation, (data->IconDisabledBrightness + 1) * 0.25f,
                        data->IconDisabledContrast * 0.5f, Icon->Alpha()});
    auto show = [](const Ref<engine::Label>& label, const std::string& text, Color tint) {
        if (!label) return;
        label->SetTint(tint);
        FixedText(label, text);
    };
    show(Title, Localizer::Key(data->NameLocalizerKey),
         unlocked ? Color(0.4f, 0.282f, 0.07f) : Color(0.58f, 0.58f, 0.58f));
    show(Rank, Localizer::Key("rank_up_banner", {std::to_string(data->unlockLevel)}),
         unlocked ? Color(0.808f, 0.443f, 0.02f) : Color(0.395f, 0.396f, 0.396f));
}
