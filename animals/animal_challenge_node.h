#pragma once
#include "core/engine.h"

class AnimalBase;
struct AnimalData;
namespace engine {
class Camera;
class Material;
class RawImage;
class RenderTexture;
}

// One of several numbered challenges that lead an animal through its home: done, the one to play now, or still locked. It
// shows the animal, which a camera of its own photographs. The list that owns it tells it all:
//     node->Init(2, lion, progress, "pfLion.prefab", 160, {});
//     node->AnimateDone();
class AnimalChallengeNode : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    // Numbers and progress count from 0.
    void Init(int num, const AnimalData* data, int currentProgress, const std::string& model, float rotation,
              Vector2 iconOffset);
    void LoadIcon(const std::string& model, bool isLocked, const std::string& animation, float rotation);

    // The picture stays as it is.
    void HideCamera();

    // This challenge was just completed, or is the next one now.
    void AnimateDone();
    void AnimatePlay();

    // Before the node goes.
    void ClearTexture();

    Ref<SceneObject> BackerActive, BackerLocked, BackerNormal, PlayButton, DoneButton, LockedButton, Animal3DParent;
    Ref<engine::RawImage> AnimalImage;
    Ref<engine::Camera> RTCam;

private:
    void Photograph(const Ref<SceneObject>& model, bool isLocked, float rotation);
    const AnimalData* _data = nullptr;
    std::shared_ptr<engine::RenderTexture> _renderAnimalTexture;
    Ref<AnimalBase> _animal;
    std::string _animName;

    // What the picture has when it isn't grey.
    Color _tint{1, 1, 1, 1};
};
