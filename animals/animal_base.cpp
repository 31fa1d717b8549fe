/*
 * Ties a figure to the data of its animal and keeps at most one accessory on its bone
 * "hat_locator". Init stores the data before it puts on the current outfit and reads the dirt,
 * then listens for outfit changes until OnDestroyed. A wish for a hat goes through AddAccessory,
 * whose callback leads to WearAccessory, and everything that ends a hat goes through
 * TakeOffAccessory. The three share a request number, by which a template that comes too late is
 * recognised. Joints that would pierce the hat shrink when it goes on and get their sizes back
 * when it comes off.
 */
#include "animals/animal_base.h"
#include "animals/animal_dirty_controller.h"
#include "animals/animal_effects.h"
#include "animals/mesh_material_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/animal_sfx.h"
#include "app/config/animals/hat_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/store/inventory_cosmetics.h"
#include "board/model/game_resource_manager.h"
#include "core/constants/resource_names.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "core/util/text.h"
#include "effects/blob_shadow.h"
#include "effects/standing_picture.h"
#include "engine/render/renderer.h"
#include "services/assets/asset_loader.h"

static const Register<AnimalBase> registered("AnimalBase");

void AnimalBase::Describe(Fields& fields) {
    ENGINE_FIELDS(HatMaskJoints);
    // An animal answers touches also while the world takes none.
    fields("OnTouchDown", &AnimalBase::OnTouchDown);
    fields("OnTouchUp", &AnimalBase::OnTouchUp);
    // The same virtual methods stand behind both pairs of names, so a derived class that overrides
    // OnTouchDown gets it from either.
    fields("OnTouchDown_NonInteractive", &AnimalBase::OnTouchDown);
    fields("OnTouchUp_NonInteractive", &AnimalBase::OnTouchUp);
}

void AnimalBase::Init(const AnimalData* data) {
    _data = data;
    // Passes the animal's own ID so that the handler's filter lets it through. The handler ignores
    // its second argument, hence the -1.
    if (data) onUpdateOutfit(data->ID, -1);
    // Needs _data to be set already, since the dirt looks up the animal's name through Data().
    if (auto dirt = DirtyController()) dirt->Init();
    GlobalEvent->UpdateOutfitEvent.Register(this, &AnimalBase::onUpdateOutfit);
}

void AnimalBase::OnDestroyed() { GlobalEvent->UpdateOutfitEvent.UnRegister(this, &AnimalBase::onUpdateOutfit); }

// ---------------------------------------------------------------------- Its parts

std::vector<Ref<engine::Sprite>> FigureParts(const SceneObject& figure) {
    // Hidden parts count, so the list is the same whether or not some of them are switched off at
    // the moment.
    auto parts = figure.FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include);
    std::erase_if(parts, [](auto& part) { return part->Object().Name() == "Shadow"; });
    return parts;
}

Ref<engine::Animator> AnimalBase::Anim() {
    // Only a successful search is kept. While the figure has no animator below it, each call
    // searches again.
    if (!_anim) _anim = Object().FindBelow<engine::Animator>(Self::Include, Hidden::Include);
    return _anim;
}
Ref<SceneObject> AnimalBase::Root() {
    // Looks at the direct children only. An animator that lies deeper is found by Anim(), but
    // gives no root here.
    for (auto& child : Object().Children())
        if (child->Find<engine::Animator>()) return child;
    return {};
}
Vector3 AnimalBase::CenterPos() const { return CGUtil::GetObjectBounds(&Object()).center; }
Ref<SceneObject> AnimalBase::Spine() {
    if (!_spine) _spine = CGUtil::FindChildRecursive(&Object(), "spine_1");
    return _spine;
}
Ref<SceneObject> AnimalBase::Head() {
    if (!_head) _head = CGUtil::FindChildRecursive(&Object(), "head");
    return _head;
}

Ref<AnimalEffects> AnimalBase::AnimalEffect() { return Anim() ? Anim()->Object().Find<AnimalEffects>() : nullptr; }
Ref<BlobShadow> AnimalBase::BlobShadow() const { return Object().Find<::BlobShadow>(); }
Ref<AnimalSFX> AnimalBase::SFX() const { return Object().Find<AnimalSFX>(); }
Ref<MeshMaterialController> AnimalBase::MatController() const { return Object().Find<MeshMaterialController>(); }
Ref<AnimalDirtyController> AnimalBase::DirtyController() const { return Object().Find<AnimalDirtyController>(); }

void AnimalBase::ParentToSpine(const Ref<SceneObject>& object) {
    // Without a spine the object stays where it was, with its old parent and transform.
    if (!object || !Spine()) return;
    object->SetParent(Spine());
    CGUtil::ResetTransformLocal(object);
}

// ---------------------------------------------------------------------- Its animations

bool AnimalBase::animCheck(std::string_view animation) {
    // On a figure that is inactive in the tree the wish is dropped, not kept for later.
    return Anim() && Object().ActiveInTree() && Anim()->HasState(animation);
}
void AnimalBase::PlayAnim(std::string_view animation, float fadeSeconds) {
    if (animCheck(animation)) Anim()->CrossFadeSeconds(animation, fadeSeconds);
}

// ---------------------------------------------------------------------- Its hat

std::string AnimalBase::AccessoryOf(const AnimalData* data) {
    auto* outfit = data ? InventoryManager::GetCurrentOutfitData(data->ID) : nullptr;
    return outfit && outfit->OutfitType == OutfitLoadType::Accessory ? outfit->PrefabName : "";
}

// Whole clothes are another figure, which whoever shows the animal loads.
void AnimalBase::onUpdateOutfit(int animalID, int) {
    // The event tells of any animal, so those with another ID are passed over, and all of them
    // while no data is bound.
    if (!_data || animalID != _data->ID) return;
    auto* outfit = InventoryManager::GetCurrentOutfitData(_data->ID);
    if (!outfit) {
        TakeOffAccessory();
        // Tells listeners even if there was no hat to take off, as they may be waiting for the
        // outcome of the change.
        AccessoryLoadedEvent.Invoke();
    } else if (outfit->OutfitType == OutfitLoadType::Accessory) {
        AddAccessory(outfit->PrefabName);
    }
}

void AnimalBase::UpdateOutfit() {
    // Whole clothes give an empty name here, so they take the hat off just as no outfit does.
    if (auto accessory = AccessoryOf(_data); !accessory.empty())
        AddAccessory(accessory);
    else
        RemoveAccessory();
}

// The old hat stays on until the new one has come, while Accessory() names the new one at once. If
// hat A is asked for as request 1 and hat B as request 2, a late A finds 1 != 2 and is despawned,
// whatever the order in which they arrive.
void AnimalBase::AddAccessory(const std::string& templateName) {
    if (Doomed() || templateName.empty()) return;
    int request = ++_accessoryRequest;
    _isAccessoryComing = true;
    _accessoryName = templateName;
    // The capture copies templateName. WearAccessory needs that, because TakeOffAccessory clears
    // _accessoryName before the name is used again.
    AssetLoader::Spawn<AssetLoader>(&Object(), templateName, [=, this](Ref<SceneObject> accessory) {
        if (request == _accessoryRequest) return WearAccessory(accessory, templateName);
        if (accessory) AssetLoader::Despawn(&Object(), accessory);
    });
}

// A template that failed to load arrives as null. It still takes off the old hat and raises the
// event, so nobody waits forever.
void AnimalBase::WearAccessory(const Ref<SceneObject>& accessory, const std::string& templateName) {
    // Comes first so that the joints are back at full size and _jointScales is empty before the
    // new hat measures and shrinks them.
    TakeOffAccessory();
    auto locator = accessory ? CGUtil::FindChildRecursive(&Object(), "hat_locator") : nullptr;
    if (locator) {
        _currentAccessory = accessory;
        _accessoryName = templateName;
        CGUtil::SetLayerAll(accessory, Object().Layer());
        accessory->SetParent(locator);
        CGUtil::ResetTransformLocal(accessory);
        if (_data) SetAccessoryOffset(accessory, _data->GetPrefabName(PrefabType::HiRes), templateName);
        // Must follow the offset, since the bounds of the hat in its final place decide which
        // joints shrink.
        ScaleJointsForAccessory(true);
        // The fog of the world counts for the hat, too.
        if (auto standing = accessory->FindAbove<StandingPicture>()) standing->TakeIn(*accessory);
    } else if (accessory) {
        AssetLoader::Despawn(&Object(), accessory);
    }
    AccessoryLoadedEvent.Invoke();
}

// The first entry whose name fits the animal decides, whether it knows the hat or not.
void AnimalBase::SetAccessoryOffset(const Ref<SceneObject>& accessory, std::string animalTemplate,
                                    std::string accessoryTemplate) {
    auto config = HatOffsetConfig::instance();
    if (!config || !accessory || animalTemplate.empty() || accessoryTemplate.empty()) return;
    // Both names lose the suffix first, so that entries in the configuration match without it.
    animalTemplate = CGUtil::ReplaceAll(std::move(animalTemplate), GameConst::ENV_SUFFIX_EXT, "");
    accessoryTemplate = CGUtil::ReplaceAll(std::move(accessoryTemplate), GameConst::ENV_SUFFIX_EXT, "");
    auto& animals = config->HatData.Animals;
    auto animal =
        std::ranges::find_if(animals, [&](auto& each) { return CGUtil::Contains(animalTemplate, each.Name); });
    if (animal == animals.end()) return;
    // The arguments are the other way round than for the animal: here the entry's name comes first
    // and the template second. Without a match the hat keeps the plain transform it got on the
    // locator.
    auto hat =
        std::ranges::find_if(animal->Hats, [&](auto& each) { return CGUtil::Contains(each.Name, accessoryTemplate); });
    if (hat == animal->Hats.end()) return;
    accessory->SetLocalPosition(hat->Pos);
    accessory->SetLocalAngles(hat->Rot);
    accessory->SetLocalScale(hat->Scale);
}

void AnimalBase::RemoveAccessory() {
    // Whoever waits for a hat waits no longer.
    bool wasComing = _isAccessoryComing;
    TakeOffAccessory();
    if (wasComing) AccessoryLoadedEvent.Invoke();
}

void AnimalBase::TakeOffAccessory() {
    // Raising the number makes any load still under way outdated, so its callback despawns what it
    // brings.
    _accessoryRequest++;
    _isAccessoryComing = false;
    _accessoryName.clear();
    auto accessory = std::exchange(_currentAccessory, nullptr);
    if (!accessory) return;
    AssetLoader::Despawn(&Object(), accessory);
    // Reached only if a hat was on, as joints are shrunk only then.
    ScaleJointsForAccessory(false);
}

AnimalBase::Covered AnimalBase::CoveredBy(SceneObject& accessory) {
    auto locator = accessory.Parent(), head = locator->Parent();
    auto bounds = CGUtil::GetObjectBounds(&accessory);
    return {bounds.center.y + bounds.size.y / 2 > locator->Position().y, bounds.center.y < head->Position().y};
}

void AnimalBase::ScaleJointsForAccessory(bool scaleDown) {
    constexpr float hidden = 0.01f;
    if (!scaleDown) {
        // Sizes and joints are matched by index, so HatMaskJoints must keep its order and length
        // while a hat is on.
        for (std::size_t i = 0; i < _jointScales.size(); i++)
            if (HatMaskJoints[i]) HatMaskJoints[i]->SetLocalScale(_jointScales[i]);
        return _jointScales.clear();
    }
    auto covered = CoveredBy(*_currentAccessory);
    auto head = _currentAccessory->Parent()->Parent();
    for (auto& joint : HatMaskJoints) {
        // A missing joint gets an entry too, or all later sizes would go to the wrong joints.
        _jointScales.push_back(joint ? joint->LocalScale() : Vector3());
        // Joints directly below the head count as crest, all others as collar. A size of 1 becomes
        // 0.01.
        if (joint && (joint->Parent() == head ? covered.Crest : covered.Collar))
            joint->SetLocalScale(_jointScales.back() * hidden);
    }
}

// ---------------------------------------------------------------------- How it is drawn

void AnimalBase::AssignOrthographicMaterials() {
    if (auto materials = MatController())
        materials->AssignOrthographicMaterial();
    else
        Log::Warning(this, "No MeshMaterial script assigned to " + Object().Name());
}

void AnimalBase::AssignSilhouetteMaterial() {
    auto* resources = GameResourceManager::instance();
    auto materials = MatController();
    if (!materials || !resources || !resources->SilhouetteMaterial) return;
    // A copy keeps later changes to this figure's material away from the shared one.
    materials->AssignExternalMat(resources->SilhouetteMaterial->Copy(), false);
}
