/*
 * Runs the two kinds of card in the album, for animals and for things to wear, with two helpers
 * for colours and locks. An animal's card decides in Init whether it is locked, open or about to
 * turn over, and Draw shows that state. If a reveal is due, Draw starts Unlock, which waits for
 * the portrait, saves that the card was revealed and draws again. The card of something to wear
 * reads its state once in Init, and later only its tint follows the settings.
 */
#include "animals/collection/collection_cards.h"
#include "animals/animal_icon.h"
#include "animals/collection/collection_menu_controller.h"
#include "animals/item_detail_menu_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/quality_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "app/store/inventory_cosmetics.h"
#include "board/model/game_resource_manager.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/constants/tutorials.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"
#include "world/story_util.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

using CGUtil::SetActive;

static const Register<CollectionAnimalEntryController> animalCard("CollectionAnimalEntryController");
static const Register<CollectionHatEntryController> hatCard("CollectionHatEntryController");

void CollectionAnimalEntryController::Describe(Fields& fields) {
    ENGINE_FIELDS(Rect, Icon, Portrait, BackerColor, AnimalBorder, AnimalBacker, OpenCard, NameLabel, LockedPanel,
                  LockedDesc, UnlockAtText, UnlockEffect, Notice, FavoriteMark, BusyImage);
    fields("Pressed", &CollectionAnimalEntryController::Pressed);
}

// What is saved under this key turns true once the card has turned over before the player's eyes.
static std::string RevealedKey(const AnimalData& animal) {
    return StateKey(GameConst::PLAYER_ANIMALS_ANIMATED_IN_COLLECTION, animal.Name);
}

void CollectionAnimalEntryController::Init(const AnimalData* data, bool forceUnlocked) {
    _data = data;
    if (!data) return;
    // Three ways lead to being met: the caller forces it, the album already holds the animal, or
    // the story is past its chapter. The last one needs a greater chapter, not an equal one: with
    // UnlockChapter 3 it counts from chapter 4 on. It doesn't count for an animal with TempLocked.
    bool isMet = forceUnlocked || PlayerState::IsAnimalUnlockedForCollection(data->Name) ||
                 (!data->TempLocked && StoryUtil::GetPlayerChapter() > data->UnlockChapter);
    bool wasRevealed = PlayerState::GetBool(RevealedKey(*data));
    // An animal that is met but not revealed starts out locked with _animateUnlock set, so that
    // Draw shows the closed card first and then starts the turning. The two flags are never both
    // true here.
    _unlocked = isMet && wasRevealed;
    _animateUnlock = isMet && !wasRevealed;
    if (GameManager->IsTestBoard) {
        _unlocked = true;
        _animateUnlock = false;
    }
    Draw();
}

// _unlocked alone doesn't tell that the turning is over, because Unlock sets it before its first
// wait. Only the saved flag does, so a card in the middle of Unlock still counts as about to be
// revealed.
bool CollectionAnimalEntryController::IsAboutToReveal(std::string_view animalName) const {
    return _data && (animalName.empty() || _data->Name == animalName) && (_unlocked || _animateUnlock) &&
           !GameManager->IsTestBoard && !PlayerState::GetBool(RevealedKey(*_data));
}

// The player has opened a page before it could turn over.
void CollectionAnimalEntryController::OnEnabled() {
    // Nothing starts as long as Init hasn't set _data, or once the reveal has been saved.
    if (IsAboutToReveal()) Start(&CollectionAnimalEntryController::Unlock, 1.f);
}

void CollectionAnimalEntryController::SetLocked() {
    _unlocked = false;
    Draw();
}
void CollectionAnimalEntryController::SetNotice() {
    // Neither mark shows on a locked card, even if there is something new for its animal.
    SetActive(Notice, _data && _unlocked && InventoryManager::IsNewOutfitForAnimal(_data->Name));
    SetActive(FavoriteMark, _data && _unlocked && PlayerState::GetFavoriteAnimal() == _data->Name);
}

void CollectionAnimalEntryController::Pressed() {
    if (!_data || ServiceManager::AssetManager().IsBusy()) return;
    Tutorials::EndCurrentTutorial();
    auto list = CollectionMenuController::instance();
    // A touch on a locked card has ended the running tutorial by now, but the list doesn't hear of
    // it.
    if (!_unlocked) return SwellLock(UnlockAtText);
    // Unlock reads this at its end: who has pressed the lion's card before it turned gets no
    // lesson about it.
    _wasPressed = true;
    if (list) list->AnimalPressed(_data->Name);
}

// ---------------------------------------------------------------------- How it looks

void ShowBiome(const Ref<engine::Label>& label, const AnimalData& animal) {
    auto colors = AnimalConfig::instance()->GetBiomeUIGradient(animal.Biome);
    if (!label || colors.empty()) return;
    // The first colour tints the text and the last one is the lower end of the gradient. A list
    // with a single colour gives an even text.
    label->SetTint(colors.front());
    label->GradientBottom = colors.back();
}

void SwellLock(const Ref<SceneObject>& lock) {
    if (!lock) return;
    // A swelling still under way is ended and the scale put back to 1, or a quick second touch
    // would start from a size in between.
    engine::CancelTweens(lock);
    lock->SetLocalScale(1);
    engine::Scale(lock, 1.5f, 0.45f).With(Ease::Punch);
}

void CollectionAnimalEntryController::Draw() {
    if (!_data) return;
    DrawIcon();
    if (_unlocked) ShowBiome(BackerColor, *_data);
    SetActive(NameLabel, _unlocked);
    if (NameLabel) FixedText(NameLabel, Localizer::Key(_data->NameLocalizerKey));
    if (AnimalBorder) {
        constexpr float locked = 0.247f;
        AnimalBorder->SetTint(_unlocked ? Color(0, 0, 0, 0.5f) : Color(locked, locked, locked, 1));
        SetActive(AnimalBorder, true);
    }
    SetActive(AnimalBacker, true);
    SetActive(OpenCard, _unlocked);
    DrawLock();
    if (BusyImage && GameManager->CurrentWorld) {
        // The animal may not be on the map, or its model may lack the animations; then it counts
        // as not busy. Without a current world the mark is left as it was.
        auto animal = GameManager->CurrentWorld->Animals.GetMapAnimal(_data->Name);
        auto walker = animal && animal->model ? animal->model->FindBelow<WorldAnimalAnimations>() : nullptr;
        SetActive(BusyImage, walker && walker->IsBusy());
    }
    SetNotice();
    // Unlock clears _animateUnlock before its first wait, so the Draw at its end doesn't start it
    // again.
    if (!_unlocked && _animateUnlock) Start(&CollectionAnimalEntryController::Unlock, 1.f);
}

bool CollectionAnimalEntryController::HasPortrait() const {
    // Reads _data without a test, so it must not be called before Init got an animal. As it asks
    // for _unlocked, its answer can change from no to yes when Unlock sets that flag.
    return Icon && _unlocked && !QualityConfig::Current().HalfRenderTextures &&
           ServiceManager::AssetManager().HasBundleForAsset(_data->LoResPrefabName);
}

// A portrait in its present clothes, where this device can take one. Else the one that all have. Of those that the player
// hasn't met only the outline of their heads shows, so that no figure is loaded for them.
void CollectionAnimalEntryController::DrawIcon() {
    bool hasPortrait = HasPortrait();
    // At most one of the two pictures shows, and neither if there is no portrait and the animal
    // has no default sprite.
    SetActive(Icon, hasPortrait);
    SetActive(Portrait, !hasPortrait && _data->DialogueSpriteDefault);
    if (hasPortrait) return Icon->Init(_data->Name, false, false);
    if (!Portrait) return;
    auto* resources = GameResourceManager::instance();
    // A locked animal without a PregameSprite falls back to the default one, still under the
    // silhouette material. An open card sets the material to null, so that the silhouette of an
    // earlier Draw doesn't stay on it.
    Portrait->SetPicture(_unlocked || !_data->PregameSprite ? _data->DialogueSpriteDefault : _data->PregameSprite);
    Portrait->SetSharedMaterial(_unlocked || !resources ? nullptr : resources->SilhouetteMaterial);
}

void CollectionAnimalEntryController::DrawLock() {
    if (!LockedPanel || !LockedDesc || !UnlockAtText) return;
    // An animal with TempLocked gets this panel and question marks instead of a chapter, since no
    // chapter opens it. Any other locked animal names its UnlockChapter.
    SetActive(LockedPanel, _data->TempLocked && !_unlocked);
    SetActive(LockedDesc, !_unlocked);
    if (_unlocked || !_data->TempLocked) SetActive(UnlockAtText, !_unlocked);
    if (_unlocked) return;
    LockedDesc->SetText(_data->TempLocked ? "???"
                                          : Localizer::Key("chapter_num", {std::to_string(_data->UnlockChapter)}));
}

// ---------------------------------------------------------------------- It is turned over

Routine CollectionAnimalEntryController::Unlock(float delay) {
    // Who can't wait may press it already.
    _unlocked = true;
    _animateUnlock = false;
    co_await engine::Seconds(delay);
    // The shadow stays until the portrait is taken.
    if (HasPortrait()) {
        // _unlocked is already true, but the card keeps its locked look until the next Draw. That
        // gives the portrait time to load out of sight.
        Icon->Init(_data->Name, false, false);
        co_await engine::Until([this] { return !Icon->IsAnimalLoading(); });
    }
    // The list still shows for a moment while a page comes or the album closes. A lesson would take the place of the
    // page's own, or stay over the world. The card turns over the next time.
    bool isListOpen = MenuManager->GetMenu(GameConst::Menu_CollectionsMenu) &&
                      !MenuManager->GetMenu(GameConst::Menu_AnimalProfileMenu);
    // Leaving here keeps the reveal unsaved, so IsAboutToReveal stays true and OnEnabled can start
    // the turning again.
    if (!isListOpen) co_return;
    PlayerState::SetValue(RevealedKey(*_data), true);
    SetActive(UnlockEffect, true);
    SoundManager::PlaySFX(SFXNames::CHARACTER_CARD_UNLOCK);
    Draw();
    if (_data->Name == AnimalConfig::LION && !_wasPressed) ExplainLion();
}

// If the tutorials or the manipulator can't be found nothing is played, yet the lesson is still
// marked as completed and the close button comes back. The list may have hidden that button until
// this moment, so the last two steps must not depend on the lesson.
void CollectionAnimalEntryController::ExplainLion() {
    auto list = CollectionMenuController::instance();
    if (!list) return;
    auto lifted = list->Object().Find<ForegroundManipulator>();
    auto face = Object().Child(0);
    if (lifted && face) lifted->LiamCard = face->Find<engine::UIRect>();
    if (auto tutorials = Tutorials::instance(); tutorials && lifted) {
        tutorials->MyForegroundManipulator = lifted;
        tutorials->PlayTutorial(GameConst::TUTORIAL_RosterFTUE_2, false, true);
    }
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_RosterFTUE_2, true, true);
    list->ShowCloseButton();
}

// ---------------------------------------------------------------------- Something to wear

void CollectionHatEntryController::Describe(Fields& fields) {
    ENGINE_FIELDS(HatIcon, HatTitle, LockedPanel);
    fields("Pressed", &CollectionHatEntryController::Pressed);
}

void CollectionHatEntryController::Init(const OutfitData* data) {
    _data = data;
    if (!data) return;
    // The event doesn't belong to this card, so OnDestroyed has to take the handler off again, or
    // it would be called for a card that is gone.
    UIDesaturationData::SettingsChangedEvent().Register(this, &CollectionHatEntryController::SetOutfitDisabledColor);
    _unlocked = InventoryManager::IsOutfitUnlocked(data->ID);
    if (HatIcon) HatIcon->SetPicture(data->OutfitIcon);
    auto* resources = GameResourceManager::instance();
    if (HatIcon && !_unlocked && resources && resources->UIGreyedOutMaterial) {
        HatIcon->SetSharedMaterial(resources->UIGreyedOutMaterial);
        // Called once by hand, so that the tint is right before the event first fires.
        SetOutfitDisabledColor();
    }
    if (HatTitle) FixedText(HatTitle, _unlocked ? Localizer::Key(data->NameLocalizerKey) : "???");
    SetActive(LockedPanel, !_unlocked);
}
void CollectionHatEntryController::OnDestroyed() {
    UIDesaturationData::SettingsChangedEvent().UnRegister(this, &CollectionHatEntryController::SetOutfitDisabledColor);
}

// A tint only counts for the material of what is locked.
void CollectionHatEntryController::SetOutfitDisabledColor() {
    // The icon keeps its present alpha, and only the colour is replaced.
    if (HatIcon && _data && !_unlocked)
        HatIcon->SetTint(_data->UIDesaturationData.GetDesaturationColor().WithAlpha(HatIcon->Alpha()));
}

void CollectionHatEntryController::Pressed() {
    // A second press while the detail page is open doesn't stack another one on top of it.
    if (!_unlocked || MenuManager->GetMenu(GameConst::Menu_ItemDetailMenu)) return;
    auto menu = MenuManager->PushMenu(GameConst::Menu_ItemDetailMenu, true);
    if (auto page = menu ? menu->Find<ItemDetailMenuController>() : nullptr) page->InitOutfit(_data, _unlocked);
}
