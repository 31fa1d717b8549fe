#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
}

// A crane that stories raise and lower. Its animator knows the states "Up" and "Down", and keeps it where it is by
// "CraneProgress".
class AardvarkCrane : public Component {
public:
    // Under which its progress is stored: 0 is down, 1 up.
    static constexpr auto Id = "AardvarkCrane";

    Ref<engine::Animator> CraneAnimator;

    // What hangs on its hook, by the name that the asset manager knows, and where.
    std::string CraneProp;
    Ref<SceneObject> CranePropLocator;

    void UpdateProgress(int progress, bool animate);
    void UpdateAnimator(bool animate);
    void LoadProp();

    void Describe(Fields& fields) override;
    void OnCreated() override;

private:
    int _craneProgress = 0;
};
