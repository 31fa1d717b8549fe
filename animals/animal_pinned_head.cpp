/*
 * Shows an animal's head on a pin, swinging on a hinge. Init picks the head by the difficulty of
 * the level, and looks for a bust that fits the animal and its outfit; that bust brings the
 * picture for the pin, the size and the place for a hat. Init and Close both give the head a push
 * and fade it, one in and the other out.
 */
#include "animals/animal_pinned_head.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/store/inventory_cosmetics.h"
#include "core/util/objects.h"
#include "engine/physics/body.h"
#include "engine/render/renderer.h"
#include "services/assets/asset_loader.h"

static const Register<AnimalPinnedHead> registered("AnimalPinnedHead");

void PinnedBust::Describe(Fields& fields) { ENGINE_FIELDS(Animal, Outfit, Picture, Hat, HatSize, Size, Left); }

void AnimalPinnedHead::Describe(Fields& fields) {
    ENGINE_FIELDS(AnimalSpriteRenderer, PinSpriteRenderer, Busts, Rb, Impulse, Hinge);
}

// A hard level without a picture of its own gets the ordinary one. The answer refers to a member
// of the animal.
static const std::shared_ptr<engine::Picture>& HeadFor(const AnimalData& animal, LevelDifficulty difficulty) {
    if (difficulty == LevelDifficulty::HARD && animal.PregameSpriteHard) return animal.PregameSpriteHard;
    if (difficulty == LevelDifficulty::SUPERHARD && animal.PregameSpriteSuperHard) return animal.PregameSpriteSuperHard;
    return animal.PregameSprite;
}

void AnimalPinnedHead::Init(std::string_view animalName) {
    auto* animal = AnimalConfig::Find(animalName);
    if (!AnimalSpriteRenderer || !PinSpriteRenderer || !animal) return;
    auto level = GameManager->CurrentLevel;
    AnimalSpriteRenderer->SetImage(HeadFor(*animal, level ? level->Difficulty : LevelDifficulty::EASY));
    auto* clothes = InventoryManager::GetModelOutfit(*animal);
    // The first that fits wins, and one without an outfit fits whatever the animal wears. In the
    // list, a bust for a certain outfit must therefore stand before the general one of that
    // animal.
    auto bust = std::ranges::find_if(Busts, [&](auto& each) {
        return each.Animal == animal->Name && (each.Outfit.empty() || (clothes && clothes->Name == each.Outfit));
    });
    PinSpriteRenderer->Object().SetActive(bust != Busts.end());
    if (bust != Busts.end()) {
        PinSpriteRenderer->SetImage(bust->Picture);
        // Size and Left build on the present scale and position, so a second Init on the same
        // object would add to the first.
        Object().SetLocalScale(Object().LocalScale() * bust->Size);
        Object().SetLocalPosition(Object().LocalPosition() - Vector3(bust->Left, 0, 0));
        PutOnHat(*animal, *bust);
    }
    if (!PlayerState::GetAnimalClean(animal->Name))
        for (auto& part : {AnimalSpriteRenderer, PinSpriteRenderer})
            part->SetSharedMaterial(engine::Resources->Load<engine::Material>("Materials/Muddy"));
    Nudge();
    Fade(0, 1);
}

// What the animal wears on the board it wears here, too. The hat swings with the head.
void AnimalPinnedHead::PutOnHat(const AnimalData& animal, const PinnedBust& bust) {
    auto name = AnimalBase::AccessoryOf(&animal);
    if (name.empty()) return;
    auto figure = animal.GetPrefabName(PrefabType::HiRes);
    // The hat may come after this method has ended, so place, size and names are copied instead of
    // held by reference.
    AssetLoader::Spawn<AssetLoader>(&Object(), name, [=, this, place = bust.Hat, size = bust.HatSize](auto hat) {
        if (!hat) return;
        auto& head = AnimalSpriteRenderer->Object();
        auto locator = engine::SceneObject::Make("Hat", &head);
        locator->SetLocalPosition({place.x, place.y, 0});
        locator->SetLocalScale(size);
        CGUtil::SetLayerAll(hat, head.Layer());
        hat->SetParent(locator);
        CGUtil::ResetTransformLocal(hat);
        // Comes after the reset, which would otherwise undo the offset. The locator above keeps
        // the place and size from the bust.
        AnimalBase::SetAccessoryOffset(hat, figure, name);
    });
}

void AnimalPinnedHead::OnUpdate() {
    // Set anew in each update, so an anchor given elsewhere does not last.
    if (Hinge) Hinge->Anchor = {0.45f, -0.52f, 0};
}

void AnimalPinnedHead::Nudge() {
    // The push goes along the body's own x axis, turned into the world, with a random strength up
    // to Impulse.
    if (Rb) Rb->AddImpulse(Rb->Object().Rotation() * Vector3(engine::Chance->Range(0.f, Impulse), 0, 0));
}

void AnimalPinnedHead::Close() {
    Nudge();
    Fade(1, 0);
}

void AnimalPinnedHead::Fade(float from, float to) {
    // The sprites are looked up at each step, so one that is added during the fade joins in. Their
    // tint becomes white with the current alpha.
    engine::Schedule->Value(this, from, to, 0.2f, [this](float alpha) {
        for (auto& part : Object().FindAllBelow<engine::Sprite>()) part->SetTint({1, 1, 1, alpha});
    });
}
