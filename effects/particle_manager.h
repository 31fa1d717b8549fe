#pragma once
#include "board/rules/board_model.h"
#include "core/pools/prefab_pool.h"
#include "effects/effect_catalogue.h"
#include "effects/effect_controller.h"
#include "engine/render/material.h"
#include <array>
#include <map>
#include <optional>

// Brings weather over the tiles of the world, by their names or numbers. The world puts its own in place; until then
// everything is at the origin.
class IWeather {
public:
    virtual ~IWeather() = default;
    static const IWeather& Get();
    static void Set(std::shared_ptr<IWeather> weather);
    virtual Ref<EffectController> Create(const EffectData& effect, std::string_view tile) const;
};

// Makes all effects, on the board and elsewhere. There may be none, and each effect may be none too: nothing in the game
// waits for one.
//     ParticleManager::Play(EffectId::SwapEffect, position);
class ParticleManager : public Component {
public:
    using Effect = Ref<EffectController>;
    using Prefab = std::shared_ptr<Template>;
    using Distances = engine::RecycledVector<float>;

    static Ref<ParticleManager> instance();

    // Switched off, no effect appears.
    static bool AllowParticles();
    static void SetAllowParticles(bool allow);

    // An effect at a place of the world. It lasts as long as its template says; pooled ones can be given any duration
    // from 0 on, others one above 0. Without a parent it lies below this manager.
    Effect CreateEffect(const EffectData& data, Vector3 position, engine::Quaternion rotation = {},
                        float overrideDuration = -1, Ref<SceneObject> parent = {});
    Effect CreateEffect(EffectId id, Vector3 position, engine::Quaternion rotation = {}, float overrideDuration = -1,
                        Ref<SceneObject> parent = {}) {
        return CreateEffect(EffectCatalogue::Get(id), position, rotation, overrideDuration, parent);
    }

    // The same by the present manager. None without one.
    static Effect Play(const EffectData& data, Vector3 position, engine::Quaternion rotation = {},
                       float overrideDuration = -1, Ref<SceneObject> parent = {});
    static Effect Play(EffectId id, Vector3 position, engine::Quaternion rotation = {}, float overrideDuration = -1,
                       Ref<SceneObject> parent = {}) {
        return Play(EffectCatalogue::Get(id), position, rotation, overrideDuration, parent);
    }

    // Never pooled.
    Effect CreateEffect(const std::string& prefabName, Vector3 position, engine::Quaternion rotation = {},
                        float overrideDuration = -1, Ref<SceneObject> parent = {});

    // An effect of the world in the interface, where a unit is a pixel. None without a manager.
    static Effect CreateInterfaceEffect(EffectId id, Vector3 position, const Ref<SceneObject>& parent);

    // Blocks
    Effect CreateBlockBreakEffect(Vector3 position, BlockColors blockColor, BlockTypes blockType);
    static const EffectData& GetBlockBreakAnimationDataFromColor(BlockColors blockColor);
    void CreateLayerBreakEffect(Vector3 position, int layerIndex, BlockTypes blockType);
    Effect CreateBlockIdleEffect(Vector3 position, BlockTypes blockType, Ref<SceneObject> parent);

    // A tendril without a duration stays until its owner draws it back.
    Effect CreateRainbowTendrilEffect(Vector3 position, float length, float vOffset, engine::Quaternion rotation);
    Effect CreateWishingWellTendrilEffect(Vector3 position, float length, float vOffset, float duration,
                                          engine::Quaternion rotation);
    void SetUpTendrilEffect(const Effect& effect, float length, float vOffset, float duration);

    // What is seen of a special piece while it joins with another. Only bombs have such a model.
    Ref<SceneObject> CreateGamePieceModel(const BlockModel& block);
    Ref<SceneObject> InstantiateCoreGamePieceModel(BlockColors color);

    // Special pieces that go off. A distance is how many cells they clear to one side.
    void CreateBombEffect(const BlockModel* bomb, Vector3 position);
    void CreateLineBreakerEffect(const BlockModel* piece, Vector3 position, engine::Quaternion rotation,
                                 const Distances& distances);
    void CreateXBreakerEffect(const BlockModel* piece, Vector3 position, const Distances& distances);
    Effect CreateLineEffect(const EffectData& data, Vector3 position, engine::Quaternion rotation, float distUp,
                            float distDown, float thickness);

    // Two special pieces at once: two lines, a line and an X, two bombs, a line and a bomb, an X and a bomb.
    void CreateComboCrossEffect(const BlockModel* piece, Vector3 position, const Distances& rowDistances,
                                const Distances& columnDistances);
    void CreateComboAsteriskEffect(const BlockModel* piece, Vector3 position, const Distances& rowDistances,
                                   const Distances& columnDistances, const Distances& xDistances);
    void CreateDoubleBombEffect(const BlockModel* first, const BlockModel* second, Vector3 position);
    void CreateCrossBombEffect(const BlockModel* first, const BlockModel* second, Vector3 position,
                               const Distances& colDistances, const Distances& rowDistances);
    void CreateXBombEffect(const std::vector<const BlockModel*>& blocks, Vector3 position,
                           const Distances& crossDistances);

    // Pulses that light up the whole board around a place, or bend it. While one runs, another of its kind is left out
    // unless it is forced. They are values that all shaders can read.
    void SetUpLightFX(Vector3 position, float intensity, float range, float duration, float delay = 0,
                      bool force = false, float frequency = 1, const engine::Curve& curve = {});
    void SetUpWarpFX(Vector3 position, float intensity, float range, float duration, float delay = 0,
                     bool force = false);

    // A wave that runs outwards from something heavy that has landed.
    void SetUpRippleFX(Vector3 position, float size);
    void SetUpBounceWarpFX(Vector3 position, float intensity, float range, float duration, float delay = 0);
    void SetUpDoubleRainbowWarpFX(Vector3 position, float intensity, float amp, float frequency, float range,
                                  float vortexDuration, float explodeDuration);
    void SetUpDoubleRainbowLightFX(Vector3 position, float intensity, float amp, float frequency, float range,
                                   float vortexDuration, float explodeDuration);
    void CreateBombWarpAndLightEffects(Vector3 position, float delay);
    void CreateLineComboWarpAndLightEffects(Vector3 position, float delay);
    void CreateDoubleBombWarpAndLightEffects(Vector3 position, float delay);
    void CreateLineBombWarpAndLightEffects(Vector3 position, float initialDelay, float explodeDelay);
    void ResetWarpEffect();

    // Whoever changes these values by itself says when the board's picture has to go through their material, and when no
    // longer: see effects/screen_filter.h.
    void NeedPass(bool isNeeded);

    // Weather over a tile of the world. A tile has one at a time.
    void InstantiateWorldEffect(const std::string& type, const std::string& tile);
    void ClearWorldEffect(const std::string& type, const std::string& tile, float delay);
    static void ClearWorldEffects();

    // The empty entry outside of the stages that there are.
    static EffectData GetTreeOfLifeIdleEffect(int progress);

    // Destroys all pooled effects, where memory is scarce.
    void ResetSpawnPool();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;
    void OnLowMemory() override;

    // There from the first frame on. It keeps eleven idle copies of a template at most.
    std::optional<PrefabPoolManager> ParticlesPool;

    // Templates to load ahead, for strong devices and for weak ones.
    std::vector<std::string> PreLoadHigh, PreLoadLow;

    // The board's picture goes through it while a pulse runs.
    std::shared_ptr<engine::Material> PulseMaterial;

    Prefab BlueModel, RedModel, GreenModel, OrangeModel, PurpleModel, YellowModel, CrossModel, BombModel;

    // The colours of a piece from its edge to its light, for broken pieces.
    std::shared_ptr<engine::Texture> BrokenGamePieceGradientBlue, BrokenGamePieceGradientRed,
        BrokenGamePieceGradientGreen, BrokenGamePieceGradientOrange, BrokenGamePieceGradientPurple,
        BrokenGamePieceGradientYellow;

private:
    void PreLoad();
    Prefab LoadPrefab(const EffectData& data) const;
    Ref<SceneObject> SpawnPooled(const Prefab& prefab, Vector3 position, engine::Quaternion rotation);
    Ref<SceneObject> MakeNew(const Prefab& prefab, Vector3 position, engine::Quaternion rotation,
                             const Ref<SceneObject>& parent);
    void RemoveWorldEffect(const std::string& tile, float delay);

    void ShootLine(Vector3 position, float angle, float up, float down, float thickness);

    // How far a row reaches to both sides, and a column.
    using Cross = std::array<float, 4>;
    void ShootCross(Vector3 position, const Cross& reach);
    void CreateLineBreakerPulses(Vector3 position, float delay);

    // Light or warp: whether it plays, and its values in the shaders.
    struct PulseKind {
        bool ParticleManager::*isPlaying;
        const char *intensity, *range;
    };
    static const PulseKind LightPulse, WarpPulse;
    void Pulse(const PulseKind& kind, Vector3 position, float intensity, float range, float duration, float delay,
               float frequency, const engine::Curve& curve);
    void PulseWarp(Vector3 position, float intensity, float range, float duration, float delay,
                   const engine::Curve& curve);

    // Says that a kind of pulse begins or ends.
    void SetPlaying(bool& kind, bool isPlaying);

    bool _lightEffectPlaying = false, _warpEffectPlaying = false, _ripplePlaying = false;

    // How many need the pass: all pulses that play or wait, and others.
    int _passUsers = 0;

    // The weather by tile.
    std::map<std::string, Effect> _worldEffects;
};
