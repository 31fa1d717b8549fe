#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include "engine/animation/animator.h"

class AnimalDirtyController;
class AnimalEffects;
class AnimalSFX;
class BlobShadow;
class MeshMaterialController;
struct AnimalData;
namespace engine {
class Sprite;
}

// Stands at the top of every animal. It knows the parts of the figure, puts on the hat that the animal wears, and hears
// when it is touched.
class AnimalBase : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Binds the figure to one of the animals of the configuration, with its hat and its dirt.
    virtual void Init(const AnimalData* data);
    const AnimalData* Data() const { return _data; }

    // ------------------------------------------------------------------ Its parts
    // The first animator below it, and the child that carries it.
    Ref<engine::Animator> Anim();
    Ref<SceneObject> Root();

    // The bone from which its powers fly, and that of the head.
    Ref<SceneObject> Spine();
    Ref<SceneObject> Head();

    // What it shows at its bones. Stands beside its animator, whose clips ask for it.
    Ref<AnimalEffects> AnimalEffect();

    // What stands beside this component. Each may be missing.
    Ref<class BlobShadow> BlobShadow() const;
    Ref<AnimalSFX> SFX() const;
    Ref<MeshMaterialController> MatController() const;
    Ref<AnimalDirtyController> DirtyController() const;

    // Its middle.
    Vector3 CenterPos() const;

    // Hangs something on its spine.
    void ParentToSpine(const Ref<SceneObject>& object);

    // ------------------------------------------------------------------ Its animations
    // Fades to an animation, unless its animator has none of that name.
    void PlayAnim(std::string_view animation, float fadeSeconds = 0.1f);
    bool animCheck(std::string_view animation);

    // ------------------------------------------------------------------ Its hat
    // Whether the animal wears something that is put onto it, in contrast to whole clothes.
    static bool IsAccessoryEquipped(const AnimalData* data) { return !AccessoryOf(data).empty(); }

    // The template of that, or nothing.
    static std::string AccessoryOf(const AnimalData* data);

    // The template of what this figure has on or is putting on, or nothing. Cutscenes have costumes of their own.
    const std::string& Accessory() const { return _accessoryName; }

    // Puts on what the animal wears now.
    void UpdateOutfit();

    // Takes the place of the one that it wears, as soon as its template has come. The last one asked for counts.
    void AddAccessory(const std::string& templateName);
    void RemoveAccessory();

    // How a hat sits on an animal, if it doesn't simply stand on the bone for hats. Goes by the names of both templates.
    static void SetAccessoryOffset(const Ref<SceneObject>& accessory, std::string animalTemplate,
                                   std::string accessoryTemplate);

    // What makes room for an accessory that hangs on the bone for hats: a hat hides the crest, a scarf the bow tie that the
    // animal has anyway, and a mask neither.
    struct Covered {
        bool Crest = false, Collar = false;
    };
    static Covered CoveredBy(SceneObject& accessory);

    // Its hat is on or off. Comes after each change, also when there is no such hat.
    OzmEvent<> AccessoryLoadedEvent;

    // Crests and caps that would pierce a hat, and what would cover a scarf. They shrink while it wears such a thing.
    std::vector<Ref<SceneObject>> HatMaskJoints;

    // ------------------------------------------------------------------ How it is drawn
    void AssignOrthographicMaterials();

    // Only its outline is left, for those that the player doesn't have yet.
    void AssignSilhouetteMaterial();

    // ------------------------------------------------------------------ Touches
    virtual void OnTouchDown() {}
    virtual void OnTouchUp() {}

private:
    void onUpdateOutfit(int animalID, int outfitID);
    void WearAccessory(const Ref<SceneObject>& accessory, const std::string& templateName);
    void TakeOffAccessory();
    void ScaleJointsForAccessory(bool scaleDown);

    Ref<engine::Animator> _anim;
    Ref<SceneObject> _spine, _head;
    const AnimalData* _data = nullptr;

    Ref<SceneObject> _currentAccessory;
    std::string _accessoryName;

    // Counts what was asked for, so that a hat that comes too late is known. One is on its way until the event.
    int _accessoryRequest = 0;
    bool _isAccessoryComing = false;

    // The sizes of the joints, while they are shrunk.
    std::vector<Vector3> _jointScales;
};

// All pictures that make up a figure. Its shadow is none of them.
std::vector<Ref<engine::Sprite>> FigureParts(const SceneObject& figure);
