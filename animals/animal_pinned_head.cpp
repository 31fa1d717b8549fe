#include "animals/animal_pinned_head.h"
#include "app/config/animals/animal_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "engine/physics/body.h"
#include "engine/render/renderer.h"

static const Register<AnimalPinnedHead> registered("AnimalPinnedHead");

void PinnedBust::Describe(Fields& fields) {
    fields("Animal", Animal);
    fields("Picture", Picture);
}

void AnimalPinnedHead::Describe(Fields& fields) {
    fields("AnimalSpriteRenderer", AnimalSpriteRenderer);
    fields("PinSpriteRenderer", PinSpriteRenderer);
    fields("Busts", Busts);
    fields("Rb", Rb);
    fields("Impulse", Impulse);
    fields("Hinge", Hinge);
}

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
    auto bust = std::ranges::find(Busts, animal->Name, &PinnedBust::Animal);
    PinSpriteRenderer->Object().SetActive(bust != Busts.end());
    if (bust != Busts.end()) PinSpriteRenderer->SetImage(bust->Picture);
    if (!PlayerState::GetAnimalClean(animal->Name))
        for (auto& part : {AnimalSpriteRenderer, PinSpriteRenderer})
            part->SetSharedMaterial(engine::Resources->Load<engine::Material>("Materials/Muddy"));
    Nudge();
    Fade(0, 1);
}

void AnimalPinnedHead::OnUpdate() {
    if (Hinge) Hinge->Anchor = {0.45f, -0.52f, 0};
}

void AnimalPinnedHead::Nudge() {
    if (Rb) Rb->AddImpulse(Rb->Object().Rotation() * Vector3(engine::Chance->Range(0.f, Impulse), 0, 0));
}

void AnimalPinnedHead::Close() {
    Nudge();
    Fade(1, 0);
}

void AnimalPinnedHead::Fade(float from, float to) {
    engine::Schedule->Value(this, from, to, 0.2f, [this](float alpha) {
        for (auto& part : {AnimalSpriteRenderer, PinSpriteRenderer})
            if (part) part->SetTint({1, 1, 1, alpha});
    });
}
