/*
 * Draws an animal's face on one or more images and lays its accessory over each. Dress chooses the
 * animal and loads its faces; Show registers an image with a mood; either may come first. Once the
 * faces arrive, each portrait is redrawn and loads its own copy of the accessory, which PutOn fits
 * to the head. Draw chooses the picture, Place puts the head on it, and OnLateUpdate repeats Place
 * on each frame. Undress takes back loads, heads and shifts before other clothes come.
 */
#include "animals/dressed_face.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"

static const Register<DressedFace> registered("DressedFace");

// All faces are drawn alike: 300 x 250 pixels, 100 for a unit of the figure, its feet in the middle of the lower edge.
constexpr float WIDTH = 3, HEIGHT = 2.5f;

// Where the head sits on it.
constexpr float NECK = 0.72f;

// Pixels for one unit of the figure, by the tighter side, so the whole face fits. A rect of 600 x
// 250 gives min(200, 100) = 100.
static float UnitOf(const engine::Rect& rect) { return std::min(rect.width / WIDTH, rect.height / HEIGHT); }

void DressedFace::Describe(Fields& fields) { ENGINE_FIELDS(Animal, Mood, Headroom); }

void DressedFace::OnStart() {
    auto* animal = AnimalConfig::Find(Animal);
    if (!animal) return;
    // Registers the image first, so that Dress finds it in the list and draws it.
    Show(Object().Find<engine::Image>(), Mood);
    Dress(*animal, AnimalBase::AccessoryOf(animal));
}

// ---------------------------------------------------------------------- Faces

void DressedFace::Dress(const AnimalData& animal, const std::string& accessory) {
    auto& faces = FacesTemplate(animal);
    // The same animal in the same clothes keeps what it has, so repeated calls start no new loads.
    if (_animal == &animal && _facesName == faces && _accessory == accessory) return;
    Undress();
    _animal = &animal;
    _facesName = faces;
    _accessory = accessory;
    // The faces are still missing here, so this shows the everyday portrait while they load.
    for (auto& portrait : _portraits) Draw(portrait);
    auto load = AssetLoader::Spawn<AssetLoader>(&Object(), faces, [this](Ref<SceneObject> loaded) {
        _faces = loaded ? loaded->Find<AnimalEmotionIcons>() : nullptr;
        for (auto& portrait : _portraits) {
            Draw(portrait);
            LoadAccessory(portrait.Image);
        }
        // Raised after a failed load too, so listeners have to check Faces() for null.
        FacesLoadedEvent.Invoke();
    });
    _loads.push_back(load);
}

void DressedFace::Undress() {
    for (auto load : std::exchange(_loads, {})) AssetLoader::Despawn(&Object(), load);
    for (auto& portrait : _portraits) {
        if (auto head = std::exchange(portrait.Head, nullptr)) engine::Destroy(head);
        // Undoes the shift for the old accessory; otherwise the next one would start from a
        // lowered image.
        Lower(portrait, 0);
    }
    _faces = nullptr;
}

void DressedFace::Show(const Ref<engine::Image>& image, DialogueAnimType mood) {
    if (!image) return;
    auto portrait = std::ranges::find(_portraits, image, &Portrait::Image);
    bool isNew = portrait == _portraits.end();
    if (isNew) portrait = _portraits.insert(portrait, {image});
    portrait->Mood = mood;
    Draw(*portrait);
    // A new image that comes before the faces gets its accessory from the callback in Dress. A
    // known image already has its own, so a change of mood loads nothing.
    if (isNew && _faces) LoadAccessory(image);
}

void DressedFace::Draw(const Portrait& portrait) const {
    using enum AnimalEmotionIcons::EmotionalState;
    if (!_animal || !portrait.Image) return;
    // Guests that no player has stay clean.
    bool isClean = !AnimalConfig::Find(_animal->ID) || PlayerState::GetAnimalClean(_animal->Name);
    auto clean = _faces ? _faces->GetSprite(portrait.Mood, Default) : nullptr;
    auto dirty = _faces ? _faces->GetSprite(portrait.Mood, Dirty) : _animal->DirtySpriteDefault;
    if (!clean) clean = _animal->DialogueSpriteDefault;
    // A dirty picture that is missing or equal to the clean one counts as none. The clean picture
    // is then shown with the mud material over it.
    bool hasDirtyFace = dirty && dirty != clean;
    portrait.Image->SetPicture(!isClean && hasDirtyFace ? dirty : clean);
    bool getsMud = !isClean && !hasDirtyFace;
    // The middle of the picture of mud.
    portrait.Image->SetValue("PlaceX", getsMud ? WIDTH / 2 : 0);
    // The zeros and the null material matter as well: they take the mud off once the animal is
    // clean.
    portrait.Image->SetValue("PlaceY", getsMud ? HEIGHT / 2 : 0);
    portrait.Image->SetSharedMaterial(getsMud ? engine::Resources->Load<engine::Material>("Materials/MuddyFace")
                                              : nullptr);
    // The mood may have changed, and a sad head sits lower and tilted.
    if (portrait.Head) Place(portrait);
}

// ---------------------------------------------------------------------- What is worn

void DressedFace::LoadAccessory(const Ref<engine::Image>& image) {
    // PutOn reads the height and size of the hat from the faces, so they have to be there first.
    if (_accessory.empty() || !_faces) return;
    auto load = AssetLoader::Spawn<AssetLoader>(&Object(), _accessory, [=, this](Ref<SceneObject> accessory) {
        // Looked up again by image, because Show may have added portraits meanwhile and moved the
        // entries of the vector.
        auto portrait = std::ranges::find(_portraits, image, &Portrait::Image);
        if (accessory && image && portrait != _portraits.end()) PutOn(*portrait, accessory);
    });
    _loads.push_back(load);
}

void DressedFace::PutOn(Portrait& portrait, const Ref<SceneObject>& accessory) {
    auto head = SceneObject::Make("Head");
    auto locator = head->AddChild("hat_locator");
    locator->SetLocalPosition({0, _faces->HatHeight, 0});
    locator->SetLocalScale(_faces->HatSize);
    accessory->SetParent(locator);
    CGUtil::ResetTransformLocal(accessory);
    AnimalBase::SetAccessoryOffset(accessory, _animal->GetPrefabName(PrefabType::HiRes), _accessory);
    // Told while the head is as large as that of a figure, and upright.
    auto covered = AnimalBase::CoveredBy(*accessory);
    if (covered.Crest) _faces->LeaveOut("UnderHat");
    if (covered.Collar) _faces->LeaveOut("UnderScarf");
    auto bounds = CGUtil::GetObjectBounds(accessory);
    // Measured in units from the feet, before the head is scaled to the image. A hat with its
    // center at 0.5 and a height of 0.8 reaches 0.72 + 0.5 + 0.4 = 1.62; with a Headroom of 1.5
    // the image sinks by 0.12. The default of 100 leaves ordinary hats unshifted.
    Lower(portrait, std::max(0.f, NECK + bounds.center.y + bounds.size.y / 2 - Headroom));
    CGUtil::SetLayerAll(head, portrait.Image->Object().Layer());
    head->SetParent(&portrait.Image->Object());
    portrait.Head = head;
    portrait.Worn = head->FindAllBelow<engine::Sprite>();
    // LeaveOut changes the faces that all portraits share, so all are drawn again, not just this
    // one.
    for (auto& each : _portraits) Draw(each);
}

// Takes the total shift, not a step: going from 0.12 to 0.3 moves the image by 0.18 units, and 0
// brings it back.
void DressedFace::Lower(Portrait& portrait, float units) {
    auto rect = portrait.Image ? portrait.Image->Object().Find<engine::UIRect>() : nullptr;
    float change = units - std::exchange(portrait.Lowered, units);
    if (rect && change != 0) rect->SetPosition(rect->Position() - Vector2{0, change * UnitOf(rect->LocalRect())});
}

void DressedFace::Place(const Portrait& portrait) const {
    constexpr float hangingNeck = 0.66f, lean = 4;
    engine::Rect rect = portrait.Image->Object().Find<engine::UIRect>()->LocalRect();
    float unit = UnitOf(rect);
    bool hangs = portrait.Mood == DialogueAnimType::SAD;
    float side = _faces && _faces->IsMirrored ? -1 : 1;
    // The middle of the lower edge of the drawn face. In a centered rect of 300 x 250 the foot is
    // at y = -125, so the neck is at -53, or at -59 when sad.
    Vector2 foot = rect.Center() - Vector2{0, HEIGHT / 2 * unit};
    portrait.Head->SetLocalPosition({foot.x, foot.y + (hangs ? hangingNeck : NECK) * unit, 0});
    portrait.Head->SetLocalAngles({0, 0, hangs ? lean * side : 0});
    // A negative x mirrors the accessory along with the face; the lean above changes its sign to
    // match.
    portrait.Head->SetLocalScale({unit * side, unit, unit});
}

void DressedFace::OnLateUpdate() {
    for (auto& portrait : _portraits) {
        if (!portrait.Head || !portrait.Image) continue;
        // Repeated on each frame, because the rect may change its size without a call to Draw.
        Place(portrait);
        for (auto& part : portrait.Worn) part->SetTint(portrait.Image->Tint());
    }
}
