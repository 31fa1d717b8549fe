#include "animals/animal_base.h"
#include "core/events/global_event.h"

namespace {

// An animal that was placed in the world answers to a thing that a story has left there: as soon as that is loaded, it
// plays an animation.
class SyncAnimationToWorldObject : public Component {
public:
    // The id of the thing.
    std::string WorldObjectName;

    std::string AnimationName;

    // In seconds.
    float Delay = 0;

    void Describe(Fields& fields) override { ENGINE_FIELDS(WorldObjectName, AnimationName, Delay); }
    void OnCreated() override {
        GlobalEvent->WorldObjectEnabled.Register(this, &SyncAnimationToWorldObject::handleObjectEnabled);
    }
    void OnDestroyed() override {
        GlobalEvent->WorldObjectEnabled.UnRegister(this, &SyncAnimationToWorldObject::handleObjectEnabled);
    }

private:
    void handleObjectEnabled(std::string name) {
        if (name == WorldObjectName) After(Delay, [this] { animate(); });
    }
    void animate() {
        auto animal = Object().Find<AnimalBase>();
        if (auto animator = animal ? animal->Anim() : nullptr) animator->Play(AnimationName, 0, 0);
    }
};
const Register<SyncAnimationToWorldObject> registered("SyncAnimationToWorldObject");

}
