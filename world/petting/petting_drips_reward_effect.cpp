/*
 * Flies pictures of a reward over the HUD from the place of the present to a point of the canvas,
 * then removes itself and calls back. The order is Create, SetCorrectStartPosition, Play, because
 * Fly reads the start position at once. Parts that are missing shorten the show but don't stop it:
 * Fly then answers 0 seconds and the callback still comes.
 */
#include "world/petting/petting_drips_reward_effect.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "core/constants/sfx_names.h"
#include "effects/booster_icon_effect.h"
#include "effects/particle_manager.h"
#include "engine/render/particles.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/world_buttons.h"
#include "world/petting/petting_drip_controller.h"
#include "world/petting/petting_drips_extensions.h"

static const Register<PettingDripsRewardEffect> registered("PettingDripsRewardEffect");

void PettingDripsRewardEffect::Describe(Fields& fields) {
    ENGINE_FIELDS(Canvas, StartPosition, Center, CoinsSprite, InGameBoosterIcons, InGameBoosterNames,
                  PregameBoosterIcons, PregameBoosterNames);
}

Ref<PettingDripsRewardEffect> PettingDripsRewardEffect::Create() {
    auto hud = WorldButtons::instance();
    auto& name = EffectCatalogue::Get(EffectId::PettingDripsRewardEffect).EffectPrefabName;
    // The effect needs the main canvas as its parent, so without one the answer is empty and the
    // caller must show the reward without a flight.
    if (!hud || !hud->MainCanvas || name.empty()) return {};
    auto object = engine::Instantiate(engine::Resources->Load<Template>(name), &hud->MainCanvas->Object());
    return object ? object->Find<PettingDripsRewardEffect>() : nullptr;
}

void PettingDripsRewardEffect::SetCorrectStartPosition(const PettingDripController& target) {
    auto camera = CameraManager->GetCamera();
    if (!camera || !Canvas || !StartPosition) return;
    Vector3 pixel = camera->WorldToScreen(target.Center());
    // The share of the screen makes the result independent of the canvas's own size. Pixel 480 of
    // 1920 is 0.25; with a pivot of 0.5 and a canvas 1000 wide, x becomes (0.25 - 0.5) * 1000 =
    // -250.
    Vector2 share(pixel.x / float(engine::Screen->Width()), pixel.y / float(engine::Screen->Height()));
    StartPosition->SetPosition(PettingDripsExtensions::Multiply(share - Canvas->Pivot(), Canvas->Size()));
}

void PettingDripsRewardEffect::Play(std::string_view rewardName, int amount, std::function<void()> callback) {
    SoundManager::PlaySFX(SFXNames::RECEIVE_REWARD);
    // Another world wouldn't show what it was.
    GameManager->PauseReload = true;
    // Fly starts the pictures while the arguments are worked out, and its answer is the waiting
    // time. Nobody owns the call, so it comes even when the effect has gone with its world;
    // otherwise PauseReload would stay true and the caller would wait forever.
    engine::After(Nobody, Fly(rewardName, amount), [effect = Ref(this), callback = std::move(callback)] {
        GameManager->PauseReload = false;
        if (effect) engine::Destroy(&effect->Object());
        if (callback) callback();
    });
}

float PettingDripsRewardEffect::Fly(std::string_view rewardName, int amount) {
    if (!Canvas || !StartPosition) return 0;
    auto effect = ParticleManager::Play(EffectId::ExtraRewardBoosterToIconEffect, StartPosition->Object().Position(),
                                        {}, -1, &Canvas->Object());
    auto icons = effect ? effect->Object().Find<BoosterIconEffectController>() : nullptr;
    if (!icons || !icons->iconEmitterRenderer) return 0;
    // Picture and bursts have to be set before PlayEffect starts the emission.
    icons->SetIconMaterialSprite(GetRewardSprite(rewardName));
    float interval = GameConfig::instance().UI->BoosterIconEmissionInterval;
    icons->SetBursts(amount, interval);
    icons->PlayEffect();
    if (auto way = icons->Object().FindBelow<ParticleGravitateToPoint2D>(Self::Include); way && Center)
        way->DestPoint = Center->Object().Position();
    // Of many coins the last ones never leave: nobody wants to wait for them.
    constexpr float patience = 1.4f;
    // The last picture leaves after amount - 1 intervals and then lives its own time. With an
    // interval of 0.1 and a life of 0.8, 5 pictures take 0.4 + 0.8 = 1.2 seconds, while 15 would
    // take 2.2 and are cut to 1.4.
    return std::min(patience, float(amount - 1) * interval + icons->iconEmitterRenderer->StartLife.Most());
}

std::shared_ptr<engine::Picture> PettingDripsRewardEffect::GetRewardSprite(std::string_view rewardName) const {
    if (rewardName == "Coins") return CoinsSprite;
    for (auto& [names, icons] :
         {std::pair(&InGameBoosterNames, &InGameBoosterIcons), std::pair(&PregameBoosterNames, &PregameBoosterIcons)}) {
        // A name that isn't found gives the size of the list, and the search goes on in the next
        // one. A name that is found but has no picture at its place ends the search with none.
        auto place = std::size_t(std::ranges::find(*names, rewardName) - names->begin());
        if (place < names->size()) return place < icons->size() ? (*icons)[place] : nullptr;
    }
    return nullptr;
}
