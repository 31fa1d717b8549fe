#pragma once
#include "app/player/player_world.h"
#include "core/events/event.h"
#include "engine/animation/timeline_player.h"

class CutsceneManager;
struct AnimalData;
namespace engine {
class Animator;
}

// Stands in a cutscene for a thing that acts there. Its model comes from a bundle when the cutscene begins. It can be
// moved by the animation track of its name, whose clips are called like states of the model's controller:
//     {"name": "Letter", "animation": [{"start": 0, "length": 2, "name": "Unfold"}]}
class CutsceneObject : public Component {
public:
    // Empty is the name of the object.
    std::string Name;

    bool HasAnimatorTrack = false;

    // With an id the model stays in the world after the cutscene, with this animation.
    std::string PersistenceId, PersistenceAnim;
    bool IsAnimalParent = false;

    ObjectLightingType LightingType = ObjectLightingType::CHARACTER;

    // The shadow of an animal: whether it shows, and whether it lies at a height of the world or below the animal.
    bool UseBlobShadow = true, UseWorldHeight = false;
    float GroundHeight = 0.01f;

    // Comes once after Spawn, also when there is no such model.
    OzmEvent<> LoadedEvent;

    virtual void Init(Ref<CutsceneManager> manager) { Manager = manager; }
    virtual void Spawn();
    virtual std::string GetPrefabName() const;

    // The layer on which its model is seen.
    std::string GetLayer() const;

    // Around a pause of the timeline: notes the pose of that moment; has the model go on from there by itself; and lets
    // the timeline go on from where the model is then.
    virtual void PauseAnim(double resumePauseTime);
    virtual void PlayPauseAnim();
    virtual void ResumeAnim(double resumePauseTime);

    // Gives the track its figure and the movements of that.
    virtual void LinkAnimatorToTimelineAssetByName();

    // At the end the model goes over to the world. With an id it stays there. Without one it fades away, so that nobody
    // vanishes in one frame.
    void GoOver();

    void Describe(Fields& fields) override;
    void OnDestroyed() override;

protected:
    void Load(const std::string& prefabName);

    // The model has come and hangs below this object.
    virtual void OnLoaded(const Ref<SceneObject>&) {}

    Ref<CutsceneManager> Manager;

private:
    using Track = engine::TimelinePlayer::Track;
    void SetUpShadow(const Ref<SceneObject>& model);
    void FadeAway(const Ref<SceneObject>& model);
    Ref<engine::Animator> getAnimator() const;

    // The one that can play, or none.
    Ref<engine::Animator> ShownAnimator() const;
    Track* findTrackWithMatchingName() const;

    std::uint32_t UID = 0;
    std::string _pauseAnim;

    // In lengths of that animation.
    float _normalizeTime = 0;
};

// An animal of AnimalConfig.
class CutsceneAnimal : public CutsceneObject {
public:
    bool LowRes = false;
    std::string HatName;

    void Describe(Fields& fields) override;
    void Spawn() override;
    std::string GetPrefabName() const override;

protected:
    void OnLoaded(const Ref<SceneObject>& model) override;

private:
    const AnimalData* Data() const;
};
