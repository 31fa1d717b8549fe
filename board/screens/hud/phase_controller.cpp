/*
 * Shows how far the player has come through the areas of a level, as dividers on a bar or as
 * toggles with a text. Both forms are built from a number of points and moved on by NextPhase,
 * which takes the mark from the old place and gives it to the next. They start one step before the
 * first area, so the first NextPhase leaves the first entry marked. The dividers are made at zero
 * scale and need AnimateIn to be seen.
 */
#include "board/screens/hud/phase_controller.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/toggle.h"
#include "engine/ui/ui_rect.h"

static const Register<PhaseController> phaseController("PhaseController");
static const Register<PhaseView> phaseView("PhaseView");

void PhaseController::Describe(Fields& fields) {
    ENGINE_FIELDS(PhaseBarObject, PhaseDividerPrefab);
    fields("AnimateIn", &PhaseController::AnimateIn);
}

void PhaseController::InitPhase(int numPoints) {
    constexpr int barWidth = 160;
    _focalPointCount = numPoints;
    // One area needs no bar. From two on, the spacing below divides by at least 1.
    if (numPoints < 2) return CGUtil::SetActive(PhaseBarObject, false);
    _dividerObjects.clear();
    _currentPhase = 0;
    if (!PhaseDividerPrefab || !PhaseBarObject) return;
    for (int i = 0; i < numPoints; i++) {
        auto divider = engine::Instantiate(PhaseDividerPrefab, PhaseBarObject->Parent());
        if (!divider) return;
        if (auto current = i ? nullptr : divider->Child(0)) {
            current->SetActive(true);
            current->SetLocalScale(1);
        }
        // The spacing is a whole number: 3 points stand at 0, 80 and 160, and 4 points at 0, 53,
        // 106 and 159.
        engine::NeedRect(*divider)->SetPosition({float(i * (barWidth / (numPoints - 1))), 0});
        divider->SetLocalScale({});
        _dividerObjects.push_back(divider);
    }
}

void PhaseController::AnimateIn(float delay) {
    // With a delay of 1 the dividers start at 1, 1.15 and 1.3 seconds.
    for (std::size_t i = 0; i < _dividerObjects.size(); i++)
        engine::Scale(_dividerObjects[i], 1, 1).Delay(delay + 0.15f * float(i)).With(Ease::OutElastic);
}

void PhaseController::NextPhase() {
    int phase = ++_currentPhase;
    // The phase counts from 1 and the list from 0: phase 2 moves the mark from index 0 to index 1.
    // Phase 1 has no divider to leave, and beyond the last one there is none to mark.
    if (phase < 2 || phase > int(_dividerObjects.size())) return;
    auto previous = _dividerObjects[std::size_t(phase - 2)], next = _dividerObjects[std::size_t(phase - 1)];
    if (!previous || !next) return;
    if (auto marker = previous->Child(0))
        engine::Scale(marker, 0, 0.5f).Then(marker, [marker] { CGUtil::SetActive(marker, false); });
    if (auto marker = previous->Child(1)) {
        marker->SetActive(true);
        engine::Scale(marker, 1, 0.5f);
    }
    engine::Scale(previous, 1.3f, 1).With(Ease::Punch).Delay(0.5f);
    // Waits a second, by which time the old mark has shrunk away.
    if (auto marker = next->Child(0)) {
        marker->SetActive(true);
        engine::Scale(marker, 1, 1).With(Ease::OutElastic).Delay(1);
    }
}

void PhaseController::OnDestroyed() {
    // NextPhase also scales children of the dividers, so the cancelling has to reach below each
    // divider.
    for (auto& divider : _dividerObjects)
        CGUtil::ForObjectAndChildren(divider, [](const CGUtil::Object& object) { engine::CancelTweens(object); });
}

// ---------------------------------------------------------------------- As toggles

void PhaseView::Describe(Fields& fields) { ENGINE_FIELDS(togglePrefab, PhaseText, TogglesGroup); }

void PhaseView::ShowText(int phase) {
    CGUtil::SetText(PhaseText, "Phase " + std::to_string(phase) + " of " + std::to_string(numFocalPoints));
}

void PhaseView::InitPhasePanel(int numPoints) {
    numFocalPoints = numPoints;
    currentIndex = -1;
    ShowText(1);
    if (!togglePrefab || !TogglesGroup) return;
    for (int i = 0; i < numPoints; i++) {
        auto made = engine::Instantiate(togglePrefab, TogglesGroup);
        auto toggle = made ? made->Find<engine::Toggle>() : nullptr;
        if (!toggle) return;
        toggle->Set(i == 0);
        engine::NeedRect(*made)->SetPosition({40 * float(i), 0});
        toggleList.push_back(toggle);
    }
    auto group = engine::NeedRect(*TogglesGroup);
    // Centres the row about the group's old middle: 3 toggles at 0, 40 and 80 in a group at -40
    // come to stand at -40, 0 and 40.
    group->SetPosition({20 - 20 * float(numPoints), group->Position().y});
}

void PhaseView::NextPhase() {
    auto switchTo = [this](bool on) {
        bool isThere = currentIndex >= 0 && currentIndex < int(toggleList.size());
        if (isThere && toggleList[std::size_t(currentIndex)]) toggleList[std::size_t(currentIndex)]->Set(on);
        // False before the first step, at -1, when there is nothing to switch off, and past the
        // last toggle, where the text stays as it is.
        return isThere;
    };
    switchTo(false);
    currentIndex++;
    if (switchTo(true)) ShowText(currentIndex + 1);
}
