#pragma once
#include "core/engine.h"

class AnimalIcon;
struct AnimalData;
struct OutfitData;
namespace engine {
class Image;
class Label;
class UIRect;
}

// Gives a text the colours of the land that an animal comes from.
void ShowBiome(const Ref<engine::Label>& label, const AnimalData& animal);

// The lock of what the player doesn't have yet answers a touch.
void SwellLock(const Ref<SceneObject>& lock);

// The card of an animal in the album.
class CollectionAnimalEntryController : public Component {
public:
    void Describe(Fields& fields) override;

    // Whoever the player has met is unlocked, and everybody if that is forced.
    void Init(const AnimalData* data, bool forceUnlocked);
    void OnEnabled() override;

    void SetLocked();
    void AnimalOutfitUpdated() { Draw(); }

    // Whether it has something new to wear, and is the player's favourite.
    void SetNotice();

    void Pressed();

    // Whether it is turned over in a moment, and is that animal's if one is named.
    bool IsAboutToReveal(std::string_view animalName = {}) const;

    Ref<engine::UIRect> Rect;
    Ref<AnimalIcon> Icon;
    Ref<engine::Image> Portrait, AnimalBorder;

    // The card of an animal that the player has met.
    Ref<SceneObject> OpenCard;

    Ref<SceneObject> AnimalBacker, LockedPanel, UnlockAtText, UnlockEffect, Notice, FavoriteMark, BusyImage;
    Ref<engine::Label> NameLabel, LockedDesc;

    // A text behind the animal, in the colours of its land.
    Ref<engine::Label> BackerColor;

private:
    void Draw();
    bool HasPortrait() const;
    void DrawIcon();
    void DrawLock();
    Routine Unlock(float delay);
    void ExplainLion();

    const AnimalData* _data = nullptr;
    bool _unlocked = false, _animateUnlock = false, _wasPressed = false;
};

// The card of something to wear.
class CollectionHatEntryController : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const OutfitData* data);
    void OnDestroyed() override;
    void SetOutfitDisabledColor();
    void Pressed();

    Ref<engine::Image> HatIcon;
    Ref<engine::Label> HatTitle;
    Ref<SceneObject> LockedPanel;

private:
    const OutfitData* _data = nullptr;
    bool _unlocked = false;
};
