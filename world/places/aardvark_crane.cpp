/*
 * Keeps a crane's animator in step with its stored progress. Creation reads the saved value and
 * shows it without playing a move; an update saves the new value first and plays the move only if
 * asked. A prop can also be loaded to its locator on request.
 */
#include "world/aardvark_crane.h"
#include "app/player/player_world.h"
#include "engine/animation/animator.h"
#include "services/assets/asset_loader.h"

static const Register<AardvarkCrane> registered("AardvarkCrane");

void AardvarkCrane::Describe(Fields& fields) {
    ENGINE_FIELDS(CraneAnimator, CraneProp, CranePropLocator);
    fields("LoadProp", &AardvarkCrane::LoadProp);
}

void AardvarkCrane::OnCreated() {
    _craneProgress = PlayerState::GetWorldObjectProgress(Id);
    // Restoring progress 1 this way doesn't play "Up" again.
    UpdateAnimator(false);
}

void AardvarkCrane::UpdateProgress(int progress, bool animate) {
    _craneProgress = progress;
    PlayerState::SetWorldObjectProgress(Id, progress);
    UpdateAnimator(animate);
}

void AardvarkCrane::UpdateAnimator(bool animate) {
    if (!CraneAnimator) return;
    CraneAnimator->SetInt("CraneProgress", _craneProgress);
    if (!animate) return;
    // Just 0 and 1 have a move. A progress of 2 would still reach the animator as CraneProgress,
    // but nothing is played for it.
    if (_craneProgress == 0) CraneAnimator->Play("Down");
    if (_craneProgress == 1) CraneAnimator->Play("Up");
}

void AardvarkCrane::LoadProp() {
    if (!CranePropLocator || CraneProp.empty()) return;
    AssetLoader::Spawn<AssetLoader>(CranePropLocator, CraneProp, [this](Ref<SceneObject> prop) {
        if (prop) prop->SetLayerBelow(Object().Layer());
    });
}
