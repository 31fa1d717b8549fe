/*
 * Shows the healing of the tree through one saturation value and two sets of vines. OnCreated
 * reads the step from PlayerState; UpdateTree shows that step at once, while ClearVine and
 * HealTrunk lead on to the next. _progress rises only when the tween of HealTrunk ends, so
 * ClearVine has to be called before that to find the vines of the present step.
 */
#include "world/healing/tree_of_life_healing.h"
#include "app/player/player_world.h"
#include "core/util/objects.h"
#include "engine/render/renderer.h"
#include "world/healing/clear_vine_controller.h"
#include "world/tree_of_life.h"

static const Register<TreeOfLifeHealing> registered("TreeOfLifeHealing");

constexpr auto saturation = "_saturation";

void TreeOfLifeHealing::Describe(Fields& fields) {
    ENGINE_FIELDS(TreeStateSettings, HealingMaterial, TrunkRenderers, HealDelay, HealDuration, vines);
    fields("HealTrunk", &TreeOfLifeHealing::HealTrunk);
    fields("ClearVine", &TreeOfLifeHealing::ClearVine);
}

void TreeOfLifeHealing::OnCreated() {
    _progress = PlayerState::GetWorldObjectProgress(TreeOfLife::Id);
    // One copy for all parts of the trunk: a single SetFloat changes them together, and
    // HealingMaterial keeps its own values.
    if (HealingMaterial) _healingMaterial = HealingMaterial->Copy();
    SetHealingMaterial();
}

void TreeOfLifeHealing::SetHealingMaterial() {
    if (!_healingMaterial) return;
    for (auto& part : TrunkRenderers)
        if (part) part->SetSharedMaterial(_healingMaterial);
}

void TreeOfLifeHealing::UpdateTree() {
    if (IsStep(_progress) && _healingMaterial)
        _healingMaterial->SetFloat(saturation, TreeStateSettings[std::size_t(_progress)].TrunkDesaturationAmount);
    if (vines.size() != 2) return;
    // At step 0 both are on, at 1 only the second, and from 2 on neither.
    for (int i = 0; i < 2; i++) CGUtil::SetActive(vines[std::size_t(i)], _progress <= i);
}

void TreeOfLifeHealing::ClearVine() {
    auto step = std::size_t(_progress);
    if (step < 2 && step < vines.size() && vines[step]) vines[step]->ClearVines();
}

void TreeOfLifeHealing::HealTrunk() {
    constexpr float greyest = 0.75f;
    int next = _progress + 1;
    // With 3 settings, step 2 is the last: next would be 3, and nothing happens.
    if (!IsStep(next)) return;
    auto set = [material = _healingMaterial](float value) {
        if (material) material->SetFloat(saturation, value);
    };
    float from = _healingMaterial ? _healingMaterial->Float(saturation) : greyest;
    engine::Schedule->Value(this, from, TreeStateSettings[std::size_t(next)].TrunkDesaturationAmount, HealDuration, set)
        .Delay(HealDelay)
        // The next healing goes on from here.
        .Then(this, [this, next] { _progress = next; });
}
