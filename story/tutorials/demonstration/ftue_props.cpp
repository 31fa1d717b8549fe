/*
 * Sets up two props of a demonstration board, a cup made from a prefab and a flight towards the
 * board's middle, each in a single lifecycle call.
 */
#include "story/tutorials/demonstration/ftue_props.h"
#include "board/view/creatures/gold_projectile.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "engine/render/particles.h"
#include "story/tutorials/ftue_anim_board.h"

static const Register<FTUETrophy> trophy("FTUETrophy");
static const Register<FTUEGoldProjectile> goldProjectile("FTUEGoldProjectile");

void FTUETrophy::OnCreated() {
    auto made = engine::Instantiate("Prefabs/trophy", &Object());
    if (!made) return;
    made->SetLocalScale(1);
    CGUtil::SetLayerAll(made, GameConst::UL_FTUE_CHARACTER);
    for (auto& particles : made->FindAllBelow<engine::Emitter>()) particles->Object().SetActive(false);
}

void FTUEGoldProjectile::Describe(Fields& fields) {
    fields("Projectile", _projectile);
    fields("YOffsetFromCenter", _yOffsetFromCenter);
    fields("SecondsToDestroy", _SecondsToDestroy);
}

void FTUEGoldProjectile::OnStart() {
    if (_projectile) {
        if (auto board = Object().FindAbove<FTUEAnimBoard>())
            _projectile->ProjectileDestination = board->Object().ToWorld({0, _yOffsetFromCenter, 0});
        // The destination has to be set before this. With no board above, the flight uses what the
        // projectile already holds.
        _projectile->AnimateToDestination();
    }
    // Runs without a projectile too, so the component is removed either way.
    After(_SecondsToDestroy, [this] { engine::Destroy(this); });
}
