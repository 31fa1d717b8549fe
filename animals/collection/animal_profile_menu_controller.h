#pragma once
#include "core/engine.h"
#include "core/events/event.h"

class AnimalProfileOutfitSelect;
class ForegroundManipulator;
struct AnimalData;
namespace engine {
class Canvas;
class CanvasGroup;
class Image;
class Label;
class ScrollView;
class UIMask;
class UIRect;
}

// The menu "AnimalProfileMenu": the page of an animal in the album. It tells who it is and how it helps in levels, and
// has all that it can wear. The first page that a player sees explains that, and gives him a hat.
class AnimalProfileMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void InitAnimal(const AnimalData* animal);
    void ClosePressed();
    void FavoritePressed();

    // To the first of the clothes, at 0, or to the last, at 1.
    void ScrollOutfits(float to);
    OzmEvent<> ClosePressedEvent;

    // ------------------------------------------------------------------ Parts of the menu. Each may be missing
    Ref<engine::Canvas> MainCanvas;
    Ref<engine::Label> AnimalTitle, AnimalTagline, AnimalDescription, PowerDescription, PowerNeededLabel,
        PowerRewardLabel;
    std::vector<Ref<engine::Label>> Facts;
    Ref<SceneObject> FactsPanel;

    // Makes it the player's favourite, or tells that it is.
    Ref<SceneObject> FavoriteButton, FavoriteMark;

    // How it helps in levels. Not all do.
    Ref<SceneObject> PowerPanel;

    // What fills its meter, and what it throws then.
    Ref<engine::Image> PowerIconNeeded, PowerIconReward, PowerIcon2Reward;

    // The strip of clothes. The empty entry takes off what the animal wears.
    Ref<engine::ScrollView> AnimalOutfitScrollPanel;
    Ref<engine::UIRect> AnimalOutfitScrollParent;
    std::shared_ptr<Template> AnimalOutfitPrefab, AnimalOutfitEmptyPrefab;
    Ref<SceneObject> NoOutfitLabel, MoreOutfitsLabel, ArrowLeft, ArrowRight;
    Ref<engine::UIMask> Mask;

    Ref<engine::CanvasGroup> DetailCanvasGroup;
    Ref<SceneObject> DetailTutArrow, CloseButton;
    Ref<ForegroundManipulator> MyForegroundManipulator;

private:
    void ShowTexts();
    void ShowFavorite();
    void ShowPower();
    void ShowOutfits();
    void AddOutfit(const std::shared_ptr<Template>& from, const struct OutfitData* outfit);

    bool HasStarterHat() const;
    void BeginTutorial();
    void LetChoose(bool free);
    void ShowOtherOutfits(bool show);
    void handleTutorialDismissed(const std::string& tutorial);

    const AnimalData* _animalData = nullptr;
    std::vector<Ref<AnimalProfileOutfitSelect>> _outfitObjects;
    bool _isTutorialPlaying = false;
};
