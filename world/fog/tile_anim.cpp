/*
 * Plays one animation at a time over a set of tiles and looks after the effects that go with it.
 * SetAnim stops the running tweens and starts the new kind; the tweens write transparency and
 * upgrade state through WorldRender::ChangeTile, so that the fog meshes follow. Except for
 * SELECTION, whose markers stay until something else is asked, an animation ends in Dispose, which
 * destroys the object. Init must come first, as changes to tiles are dropped without a manager.
 */
#include "world/fog/tile_anim.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "effects/effect_controller.h"
#include "world/map_effect.h"
#include "world/world_manager.h"

static const Register<TileAnim> registered("TileAnim");

void TileAnim::Init(WorldTiles tiles, WorldTiles selectionTiles, const Ref<WorldManager>& manager) {
    _tiles = std::move(tiles);
    _selectionTiles = std::move(selectionTiles);
    _manager = manager;
}

void TileAnim::SetAnim(TileAnimType animType, float timer) {
    if (_isClosing) return;
    _curTimer = timer;
    engine::CancelTweens(&Object());
    switch (animType) {
    case TileAnimType::SELECTION:
        for (auto& tile : _selectionTiles)
            if (auto effect = CreateMapEffect(EffectId::FogSelectionEffect, tile->position()))
                _selectionEffects.push_back(effect);
        return;
    case TileAnimType::CLEAR: return ClearAnim();
    case TileAnimType::CLOSE:
        ClearSelectionEffects();
        ClearUnockEffects();
        break;
    case TileAnimType::STATECHANGE:
        for (auto& tile : _tiles) AnimateUpgradeState(tile, 127);
        for (auto& tile : _selectionTiles) AnimateUpgradeState(tile, WorldTile::UpgradeStateLevels);
        break;
    case TileAnimType::FADE: return FadeAnim();
    case TileAnimType::NONE: return Log::Warning(this, "No anim type selected in TileAnim.SetAnim");
    }
    // Reached by CLOSE and STATECHANGE; CLEAR and FADE arrange their own end.
    After(_curTimer, [this] { Dispose(); });
}

void TileAnim::Close() {
    if (_isClosing) return;
    SetAnim(TileAnimType::CLOSE, 0.25f);
    // Set after SetAnim, which would otherwise refuse the closing animation itself.
    _isClosing = true;
}

void TileAnim::Dispose() {
    Remove(_selectionEffects);
    _tiles.clear();
    engine::CancelTweens(&Object());
    engine::Destroy(&Object());
}
// Also covers an object destroyed from elsewhere, without Dispose. Lists that are already empty do
// no harm.
void TileAnim::OnDestroyed() {
    Remove(_selectionEffects);
    ClearUnockEffects();
}

// ---------------------------------------------------------------------- The fog

// One tile after the other.
void TileAnim::ClearAnim() {
    ClearSelectionEffects();
    auto& settings = *GameConfig::instance().Environment;
    // The start value is taken once, because every tween overwrites _lastTweenValue while later
    // tiles still wait for their turn.
    float delay = 0, from = _lastTweenValue;
    for (auto& tile : _tiles) {
        auto lift = [this, tile](float value) {
            _lastTweenValue = value;
            UpdateTileTransparency(*tile, value);
        };
        engine::Schedule->Value(this, from, 1.f, settings.FogTileUnlockDuration, lift).With(Ease::OutSine).Delay(delay);
        After(delay, [this, tile] { ShowUnlockEffect(*tile); });
        delay += settings.FogTileUnlockCascadeDelay;
    }
    // Dispose cancels the tweens, so the timer must outlast the delay of the last tile plus
    // FogTileUnlockDuration, or that tile stays half in fog.
    After(_curTimer, [this] { Dispose(); });
}
void TileAnim::ShowUnlockEffect(const WorldTile& tile) {
    auto id = tile.upgradeState != 0 ? EffectId::FogTileUnlockEffect : EffectId::FogTileUnlockEffectDark;
    if (auto effect = CreateMapEffect(id, tile.position())) _unlockEffects.push_back(effect);
}

// All at once.
void TileAnim::FadeAnim() {
    auto lift = [this](float value) {
        _lastTweenValue = value;
        for (auto& tile : _tiles) UpdateTileTransparency(*tile, value);
    };
    if (_curTimer > 0 && !_tiles.empty()) {
        engine::Schedule->Value(this, _lastTweenValue, 1.f, _curTimer, lift).Then(this, [this] { Dispose(); });
    } else {
        // No time or no tiles: jump to the final state and end at once.
        lift(1);
        Dispose();
    }
}

void TileAnim::AnimateUpgradeState(const TilePtr& tile, int toState) {
    if (tile->upgradeState == toState) return;
    constexpr float Levels = WorldTile::UpgradeStateLevels;
    // The cast cuts off fractions, so a value just under 127 would stay at 126. The Then below
    // sets the exact state at the end.
    auto step = [this, tile](float value) { SetUpgradeState(*tile, int(value * Levels)); };
    engine::Schedule->Value(this, float(tile->upgradeState) / Levels, float(toState) / Levels, _curTimer, step)
        .Then(this, [this, tile, toState] { SetUpgradeState(*tile, toState); });
}

void TileAnim::UpdateTileTransparency(WorldTile& tile, float value) {
    if (!_manager) return;
    // ChangeTile compares the tile's bucket before and after the change; a direct write would
    // leave its disc in the old mesh. The clamp keeps the byte from wrapping: 0.5 becomes 127, and
    // 1.2 becomes 255.
    _manager->Render.ChangeTile(tile, [&] { tile.trans = std::uint8_t(std::clamp(value, 0.f, 1.f) * 255); });
}
void TileAnim::SetUpgradeState(WorldTile& tile, int state) {
    if (!_manager) return;
    _manager->Render.ChangeTile(tile, [&] { tile.upgradeState = std::uint8_t(std::clamp(state, 0, 255)); });
}

// ---------------------------------------------------------------------- Its effects

void TileAnim::Remove(std::vector<Ref<EffectController>>& effects) {
    // The list is emptied before anything is destroyed, so a second call finds nothing to destroy
    // again. References that are already empty are skipped.
    for (auto& effect : std::exchange(effects, {}))
        if (effect) engine::Destroy(&effect->Object());
}
void TileAnim::ClearUnockEffects() { Remove(_unlockEffects); }

// What flies dies quickly.
void TileAnim::ClearSelectionEffects() {
    for (auto& effect : _selectionEffects) {
        if (!effect) continue;
        effect->SetSimulationSpeed(4);
        effect->StopEffect();
    }
    // They get a second to fade out. When the animation closes, Dispose comes after a quarter of a
    // second and removes them sooner.
    if (!_selectionEffects.empty()) After(1, [this] { Remove(_selectionEffects); });
}
