#pragma once
#include "core/engine.h"
#include "engine/base/enum.h"
#include "engine/ui/pointer.h"

struct AnimalData;
struct OutfitData;
namespace engine {
class Image;
class Label;
class Picture;
class Sprite;
}

// Small parts of a visit to an animal.

// Offers something to wear. Of several such buttons the one that was pressed last is chosen.
class AnimalOutfitSelectButton : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    void UpdateIcon(std::shared_ptr<engine::Picture> picture);
    void Select(bool select);
    void OnPressed();

    const OutfitData* Outfit = nullptr;
    Ref<engine::Image> OutfitIcon;
    Ref<SceneObject> SelectedIcon;

private:
    void OnOutfitSelected(const OutfitData* chosen);
};

// Says who is visited.
class AnimalDetailPanel : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(AnimalTitle); }
    void UpdateAnimalDetail();
    Ref<engine::Label> AnimalTitle;
};

// Explains one of the abilities of an animal.
class AnimalInteractDetailAbility : public Component {
public:
    ENGINE_INNER_ENUM(AbilitySlot, Passive1, Passive2, Roarburst)
    void Describe(Fields& fields) override;
    void Init(const AnimalData* animal);
    AbilitySlot Ability = AbilitySlot::Passive1;
    Ref<engine::Label> AbilityTitle, AbilityDesc, AbilityLockLabel;
    Ref<engine::Image> AbilityIcon;
};

// Stands on a button with food. Who drags the food instead of tapping it gives it all the same.
class DraggedFood : public Component, public engine::PointerListener {
public:
    bool TakesDrags() const override { return true; }
    void OnDragBegin(const engine::PointerEvent& event) override;
};

// Shows what an animal wishes for.
class AnimalThoughtBubble : public Component {
public:
    void Describe(Fields& fields) override;

    // Before anything else.
    void Init();

    void SetCravingIcon(std::shared_ptr<engine::Picture> picture);
    void SetBrushIcon();
    void SetFoodIcon();
    void SetPlayLevelIcon();
    void Activate();
    void PlayOutro();

    Ref<SceneObject> ThoughtIcon, ThoughtBubbleMain, ThoughtBubbleSmall1, ThoughtBubbleSmall2;
    std::shared_ptr<engine::Picture> BrushSprite, FoodSprite, PlayLevelSprite;

private:
    void Show(const std::shared_ptr<engine::Picture>& picture, float size);
    Ref<engine::Sprite> _thoughtRenderer;
};

// Shows how something is done, until the player touches the screen.
class UntilTouched : public Component {
public:
    void OnUpdate() override;
};

// Lets a dirty animal wish for a brush, until the player touches the screen.
class WishForBath : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Bubble); }
    void OnStart() override;
    void OnUpdate() override;
    Ref<AnimalThoughtBubble> Bubble;
};

// Tells developers which step of a visit goes on. It hides itself at first, and waits for somebody who shows it.
class InteractionStateDiagnostic : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Text); }
    void OnStart() override { Object().SetActive(false); }
    void OnUpdate() override;
    Ref<engine::Label> Text;
};
