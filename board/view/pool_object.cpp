/*
 * Readies pooled objects for their next use, hands them back to the pool, and picks the picture of
 * a number badge. The _despawned flag ties the pool's calls together: PoolSpawnInit clears it, and
 * both DespawnBlock and OnDespawned set it after stopping the tweens of the object.
 */
#include "board/view/pool_object.h"
#include "board/model/game_resource_manager.h"
#include "engine/render/renderer.h"

static const Register<PoolObject> poolObject("PoolObject");
static const Register<CountObj> countObj("CountObj");

void PoolObject::Describe(Fields& fields) {
    fields("PoolSpawnInit", &PoolObject::PoolSpawnInit);
    fields("OnDespawned", &PoolObject::OnDespawned);
}

void PoolObject::PoolSpawnInit() {
    _despawned = false;
    if (!_parentSprite) _parentSprite = Object().Find<engine::Sprite>();
    if (_parentSprite) _parentSprite->SetAlpha(1);
    Object().SetLocalScale(1);
}

void PoolObject::OnDespawned() {
    engine::CancelTweens(&Object());
    StopRoutines();
    _despawned = true;
}
void PoolObject::OnDisabled() { engine::CancelTweens(&Object()); }

void PoolObject::DespawnBlock() {
    if (_despawned) return;
    engine::CancelTweens(&Object());
    // Set before the pool is called, so that a call that comes back here returns at once.
    _despawned = true;
    auto* manager = GameResourceManager::instance();
    if (manager && manager->GamePiecePool) manager->GamePiecePool->Despawn(&Object(), &manager->Object());
}

void CountObj::Describe(Fields& fields) { ENGINE_FIELDS(sprites); }

void CountObj::SetCount(int count) {
    Count = count;
    if (count < 2) return engine::Destroy(&Object());
    auto sprite = Object().Find<engine::Sprite>();
    if (!sprite || sprites.empty()) return;
    // With three pictures, 2 shows the second. 5 keeps what is there, or takes the third if there
    // is no picture yet.
    if (std::size_t(count) <= sprites.size())
        sprite->SetImage(sprites[std::size_t(count - 1)]);
    else if (!sprite->Image())
        sprite->SetImage(sprites.back());
}
