/*
 * Keeps the faces of an animal for dialogues and finds the one that fits a mood and a state. The
 * five lists are reached in two ways: AllFaces serves work on the whole set, FacesFor a single
 * mood. DrawAll has the faces drawn ahead, and LeaveOut calls it again once a face has changed.
 */
#include "animals/animal_emotion_icons.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/store/inventory_cosmetics.h"
#include "core/log/log.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/picture_parts.h"

static const Register<AnimalEmotionIcons> registered("AnimalEmotionIcons");

void AnimalEmotionIcons::Describe(Fields& fields) {
    ENGINE_FIELDS(Animal, DialogueSpriteDefault, DialogueSpriteHappy, DialogueSpriteSad, DialogueSpriteAngry,
                  DialogueSpriteSurprised, TagColor, HatHeight, HatSize, IsMirrored);
}

std::array<AnimalEmotionIcons::Faces*, 5> AnimalEmotionIcons::AllFaces() {
    return {&DialogueSpriteDefault, &DialogueSpriteHappy, &DialogueSpriteSad, &DialogueSpriteAngry,
            &DialogueSpriteSurprised};
}

void AnimalEmotionIcons::DrawAll() {
    std::vector<std::shared_ptr<engine::Asset>> pictures;
    for (auto* faces : AllFaces())
        for (auto& face : *faces)
            if (face) pictures.push_back(face);
    // The handle is kept as a member, and a later call puts the new one in its place.
    _drawn = engine::DrawAhead(pictures);
}

void AnimalEmotionIcons::LeaveOut(std::string_view part) {
    bool isLess = false;
    // The exchange hands back the old face, which is then compared with the new one, so one
    // changed face is enough to draw again.
    for (auto* faces : AllFaces())
        for (auto& face : *faces) isLess |= std::exchange(face, engine::WithoutPart(face, part)) != face;
    if (isLess) DrawAll();
}

const AnimalEmotionIcons::Faces* AnimalEmotionIcons::FacesFor(DialogueAnimType emotion) const {
    switch (emotion) {
    case DialogueAnimType::DEFAULT: return &DialogueSpriteDefault;
    case DialogueAnimType::HAPPY: return &DialogueSpriteHappy;
    case DialogueAnimType::SAD: return &DialogueSpriteSad;
    case DialogueAnimType::ANGRY: return &DialogueSpriteAngry;
    case DialogueAnimType::SURPRISED: return &DialogueSpriteSurprised;
    }
    return nullptr;
}

// The state is the index in the list. With a single happy face, Dirty asks for index 1, finds none
// and gets index 0. A mood without faces does not borrow from another mood.
std::shared_ptr<engine::Picture> AnimalEmotionIcons::GetSprite(DialogueAnimType emotion, EmotionalState state) const {
    auto* faces = FacesFor(emotion);
    auto at = [&](std::size_t index) { return faces && index < faces->size() ? (*faces)[index] : nullptr; };
    auto face = at(std::size_t(state));
    if (!face) face = at(0);
    if (!face)
        Log::Debug(this, "Cannot find sprite for {0} : {1} : {2}", Animal, engine::NameOf(emotion),
                   engine::NameOf(state));
    return face;
}

const std::string& FacesTemplate(const AnimalData& animal) {
    auto* outfit = InventoryManager::GetModelOutfit(animal);
    return outfit && !outfit->IconsPrefab.empty() ? outfit->IconsPrefab : animal.IconsPrefab;
}
