/*
 * Fills the view of one reward and animates it when the player gets it. InitFromReward may be
 * called again on a used view: it first undoes an earlier dismissal, for which both ways of
 * dismissing store the size. DismissReward leads through Swell to Burst, while DismissRewardSimple
 * shrinks the view without effects.
 */
#include "ui/reward_view.h"
#include "app/store/reward_kinds.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "ui/text_fixer.h"

static const Register<RewardView> registered("RewardView");

void RewardView::Describe(Fields& fields) {
    ENGINE_FIELDS(Icon, SpriteRender, Amount, TitleLabel, InfoPanel, OwnedObj);
    fields("Tapped", &RewardView::Tapped);
}

void RewardView::InitFromReward(std::shared_ptr<RedeemableItem> reward) {
    Reward = std::move(reward);
    if (!Icon) Icon = Object().Find<engine::Image>();
    if (!Amount) Amount = Object().FindBelow<engine::Label>(Self::Skip, Hidden::Include);
    // A server may name kinds that only a later version has a picture of.
    bool isKnown = Reward && !dynamic_cast<NullRedeemableItem*>(Reward.get());
    Object().SetActive(isKnown);
    // Comes before the return, so that a view without a known reward gets its size back too.
    ComeBack();
    if (!isKnown) return;
    setSprite();
    if (TitleLabel) FixedText(TitleLabel, Reward->GetLocalization());
    CGUtil::SetText(Amount, Reward->AmountToString());
    CGUtil::SetActive(OwnedObj, Reward->IsOwned());
}

void RewardView::setSprite() {
    if (Icon)
        Icon->SetPicture(Reward->GetRewardSprite());
    else if (SpriteRender)
        SpriteRender->SetImage(Reward->GetRewardSprite());
}

// What tells about a reward has to be read on a small tray, too.
static float FullSize(const SceneObject& tray) {
    auto canvas = tray.FindAbove<engine::Canvas>();
    float scale = tray.WorldScale().x;
    // Makes up for a tray that is drawn smaller than its canvas: at 0.6 of the canvas scale the
    // panel grows to about 1.67. A larger tray stays at 1, and a scale of 0 is kept out of the
    // division.
    return canvas && scale > 0 ? std::max(1.f, canvas->Root()->Object().WorldScale().x / scale) : 1;
}

void RewardView::Tapped() {
    constexpr float growing = 0.3f, shown = 2, shrinking = 0.1f;
    // Some rewards have no name to tell.
    if (!InfoPanel || InfoPanel->Active() || (TitleLabel && TitleLabel->Text().empty())) return;
    InfoPanel->SetLocalScale(0);
    InfoPanel->SetActive(true);
    // The panel is active for about 2.4 seconds, 0.3 + 2 + 0.1, and further taps do nothing until
    // it is hidden again.
    engine::Scale(InfoPanel, FullSize(Object()), growing).With(Ease::OutBack).Then(this, [this] {
        engine::Scale(InfoPanel, 0, shrinking).Delay(shown).Then(this, [this] { InfoPanel->SetActive(false); });
    });
}

// ---------------------------------------------------------------------- The player gets it

// Effects lie beside the view, since they outlive it.
static Ref<EffectController> CreateBeside(SceneObject& view, EffectId id) {
    auto effect = ParticleManager::Play(id, view.Position(), view.Rotation(), -1, view.Parent());
    if (!effect) return {};
    effect->Object().SetLocalScale(1);
    effect->PlayEffect();
    return effect;
}

void RewardView::DismissReward(float delay) {
    _size = Object().LocalScale();
    engine::After(&Object(), delay, [this] { Swell(); });
}

void RewardView::Swell() {
    // Together 1.25 seconds until the burst. RewardsMenu waits just as long in its dismissalTakes,
    // so change both together.
    constexpr float swelling = 0.8f, shrinking = 0.45f;
    // Tweens still running on the view would fight with these over its place and size.
    engine::CancelTweens(&Object());
    _claimedEffect = CreateBeside(Object(), EffectId::RewardCollectionEffect);
    engine::MoveLocalY(&Object(), Object().LocalPosition().y + 1, 0.2f).With(Ease::InOutQuad).PingPong(0);
    engine::Scale(&Object(), Object().LocalScale() * 1.2f, swelling).With(Ease::OutBack);
    engine::Scale(&Object(), 0, shrinking).Delay(swelling).With(Ease::InBack).Then(this, [this] { Burst(); });
}

void RewardView::Burst() {
    SoundManager::PlaySFX(SFXNames::DISMISS_REWARD);
    if (_claimedEffect) _claimedEffect->StopEffect();
    CreateBeside(Object(), EffectId::RewardCollectionEndEffect);
}

void RewardView::DismissRewardSimple(float duration) {
    _size = Object().LocalScale();
    engine::Scale(&Object(), 0, duration).With(Ease::InBack);
}

void RewardView::ComeBack() {
    // Without a dismissal there is no size, and nothing to undo. Taking the size out below makes a
    // second call harmless to a scale set since.
    if (!_size) return;
    engine::CancelTweens(&Object());
    if (_claimedEffect) _claimedEffect->StopEffect();
    Object().SetLocalScale(*std::exchange(_size, std::nullopt));
}

void RewardView::OnDestroyed() {
    // The tweens from Tapped run on the panel, not on the view, and have to end with it.
    if (InfoPanel) engine::CancelTweens(InfoPanel);
}
