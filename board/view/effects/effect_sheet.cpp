#include "board/view/effects/effect_sheet.h"
#include "app/game/game_manager.h"
#include "board/view/effects/breaker_buildup.h"
#include "effects/line_effect_controller.h"
#include "effects/particle_manager.h"
#include "effects/tendril_effect.h"
#include "engine/animation/animator.h"
#include "engine/render/line.h"
#include <cmath>

static const Register<EffectSheet> registered("EffectSheet");

void EffectSheet::Describe(Fields& fields) { ENGINE_FIELDS(Names, Moments, Columns, Area, PictureAt, Widths, Field); }

// The effects of a level come first in the list of names. Of those in steps the last stands for all.
static std::vector<EffectData> EffectsOfLevels() {
    std::vector<EffectData> all;
    for (int id = 0; id <= int(EffectId::ExtraRewardBoosterToIconEffect); id++)
        all.push_back(EffectCatalogue::Get(EffectId(id)));
    for (int id = 0; id < int(EffectListId::TreeOfLifeIdleEffects); id++) {
        auto& steps = EffectCatalogue::Get(EffectListId(id));
        all.push_back(steps.empty() ? EffectData() : steps.back());
    }
    return all;
}

void EffectSheet::OnStart() {
    GameManager->Init();
    std::vector<EffectData> effects;
    for (auto& name : Names)
        if (auto id = engine::EnumOf<EffectId>(name)) effects.push_back(EffectCatalogue::Get(*id));
    if (Names.empty()) effects = EffectsOfLevels();
    int columns = Moments > 1 ? Moments : Columns;
    int rows = (int(effects.size()) * Moments + columns - 1) / columns;
    Vector2 size{Area.x / float(columns), Area.y / float(rows)};
    for (int i = 0; i < int(effects.size()) * Moments; i++) {
        Vector2 place{(float(i % columns) + 0.5f) * size.x - Area.x / 2,
                      Area.y / 2 - (float(i / columns) + 0.5f) * size.y};
        float share = Moments > 1 ? (float(i % Moments) + 0.5f) / float(Moments) : 0.5f;
        Place(effects[std::size_t(i / Moments)], place, size, share);
    }
}

// Begins the effect so that it has come to a share of its life when the picture is taken.
void EffectSheet::Place(const EffectData& data, Vector2 place, Vector2 size, float share) {
    auto field = Object().AddChild("Field");
    field->SetLocalPosition({place.x, place.y, 0});
    if (auto below = engine::Instantiate(Field, field)) below->SetLocalScale({size.x * 0.97f, size.y * 0.97f, 1});
    auto prefab = engine::Resources->Peek<Template>(data.GetPrefabName());
    auto controller = prefab ? prefab->Root().Find<EffectController>() : nullptr;
    if (!controller) return;
    float* width = Widths.Find(data.GetPrefabName());
    field->SetLocalScale(std::min(size.x, size.y) / (width ? *width : 2));
    if (auto below = field->Child(0)) below->SetLocalScale(below->LocalScale() / field->LocalScale().x);
    // The short line that is shown here is over sooner than one across a whole board.
    float life = dynamic_cast<const LineEffectController*>(controller.Get()) ? 0.5f : controller->OveralDuration;
    After(std::max(PictureAt - life * share, 0.f),
          [this, data = std::make_shared<EffectData>(data), field] { Show(*data, field); });
}

void EffectSheet::Show(EffectData data, const Ref<SceneObject>& field) {
    auto manager = ParticleManager::instance();
    if (!manager) return;
    // Each copy has the size of its field, which a pooled one wouldn't take on.
    data.SpawnFromPool = false;
    data.Size = 1;
    auto effect = manager->CreateEffect(data, field->Position(), {}, -1, field);
    if (!effect) return;
    SceneObject& object = effect->Object();
    // What waits for a pool to hand it out begins now.
    object.SendBelow("OnSpawned");
    // So does what waits for whoever made it.
    if (effect->Persistent) effect->PlayEffect();
    BlockModel bomb(BlockColors::RED, BlockTypes::BOMB_BREAKER), column(BlockColors::BLUE, BlockTypes::COLUMN_BREAKER);
    if (auto line = object.Find<LineEffectController>()) line->PlayLineEffect(4.5f, 4.5f, 0.5f);
    if (auto buildup = object.Find<BreakerBuildupEffectController>())
        buildup->ShowPieces(buildup->GamePieceRoot ? &bomb : &column, nullptr);
    if (auto combo = object.Find<ComboGamepieceEffectController>()) combo->ShowPieces(&bomb, &bomb);
    if (auto tendril = object.Find<TendrilEffect>()) {
        tendril->StartTendrilAnimation(1.7f, -1, 0);
        object.SetLocalPosition({0, -0.85f, 0});
    }
    bool leavesTrail = !object.FindBelow<engine::Animator>() && object.FindInChildren<engine::Trail>();
    if (leavesTrail) _flying.emplace_back(&object, engine::Time->GameTime());
}

// Once around in a second.
void EffectSheet::OnUpdate() {
    for (auto& [object, since] : _flying) {
        if (!object) continue;
        float turn = 2 * engine::Pi * float(engine::Time->GameTime() - since);
        object->SetLocalPosition({0.6f * std::cos(turn), 0.45f * std::sin(turn)});
    }
}
