#pragma once
#include "core/engine.h"

namespace engine {
class Label;
class Toggle;
}

// On levels of several areas, a divider for each of them: passed, current or still to come.
class PhaseController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void InitPhase(int numPoints);

    // The dividers pop up one after the other.
    void AnimateIn(float delay);

    // The board has come to the next area. The first time is the end of the preview.
    void NextPhase();

    Ref<SceneObject> PhaseBarObject;

    // Its first child marks the current area, the second a passed one.
    std::shared_ptr<Template> PhaseDividerPrefab;

private:
    int _focalPointCount = 0, _currentPhase = 0;
    std::vector<Ref<SceneObject>> _dividerObjects;
};

// The same as a row of toggles, with a text such as "Phase 1 of 3".
class PhaseView : public Component {
public:
    void Describe(Fields& fields) override;
    void InitPhasePanel(int numPoints);
    void NextPhase();

    std::shared_ptr<Template> togglePrefab;
    Ref<engine::Label> PhaseText;
    Ref<SceneObject> TogglesGroup;

private:
    void ShowText(int phase);
    std::vector<Ref<engine::Toggle>> toggleList;
    int currentIndex = -1, numFocalPoints = 0;
};
