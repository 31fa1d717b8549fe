/*
 * Shows the stored progress of a tree in three ways: its healing part, an idle effect and its
 * animator. Creation loads the progress before it calls UpdateTree, which reads it from the field.
 */
#include "world/tree_of_life.h"
#include "app/player/player_world.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/physics/colliders.h"
#include "world/healing/tree_of_life_healing.h"
#include "world/map_effect.h"

static const Register<TreeOfLife> registered("TreeOfLife");

void TreeOfLife::Describe(Fields& fields) { ENGINE_FIELDS(TreeHealing); }

void TreeOfLife::OnCreated() {
    _treeProgression = PlayerState::GetWorldObjectProgress(Id);
    _treeAnimator = Object().FindBelow<engine::Animator>();
    UpdateTree();
    // It takes no taps.
    if (auto collider = Object().Find<engine::Collider>()) collider->SetEnabled(false);
}

// This stores the progress but leaves the idle effect and animator as they are. They follow at the
// next UpdateTree.
void TreeOfLife::UpdateProgress(int progress) {
    _treeProgression = progress;
    PlayerState::SetWorldObjectProgress(Id, progress);
}

void TreeOfLife::UpdateTree() {
    if (TreeHealing) TreeHealing->UpdateTree();
    // The old effect goes first, so repeated calls leave one idle effect and not a pile of them.
    if (_idleEffect) engine::Destroy(&_idleEffect->Object());
    _idleEffect =
        CreateMapEffect(ParticleManager::GetTreeOfLifeIdleEffect(_treeProgression), Object().Position(), &Object());
    if (!_treeAnimator) return;
    // Set before the state is played, so the animator already has the new progress when "Dummy"
    // begins.
    _treeAnimator->SetInt("treeProgress", _treeProgression);
    _treeAnimator->Play("Dummy");
}
