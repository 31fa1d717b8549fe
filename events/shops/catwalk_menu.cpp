/*
 * Shows the catwalk and two screens that explain parts of it. On opening, the menu compares the
 * count last seen with the present one, and fills the meter stage by stage through FillTier and
 * PassTier until FinishFilling marks the progress as seen. One flag keeps the menu from opening a
 * second screen or closing while one lies above it, and the screens clear it through
 * TopMenuClosed. The first visit also runs a tutorial that lifts one part after another to the
 * front.
 */
#include "app/config/animals/outfit_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_tutorials.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/catwalk_event.h"
#include "events/event_menu.h"
#include "ui/base_meter.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/reward_cluster.h"
#include "ui/steps/common_steps.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"

namespace {

using Item = ForegroundManipulator::MoveableTutorialItem;
using Images = std::vector<Ref<engine::Image>>;

void ShowFirst(const Images& images, int count) {
    // A count above the number of images lights them all, and zero or less lights none.
    for (int i = 0; i < int(images.size()); i++)
        if (images[std::size_t(i)]) images[std::size_t(i)]->Object().SetActive(i < count);
}

// The picture of clothes in vogue. None for what is no piece of clothing.
std::shared_ptr<engine::Picture> IconOf(const std::string& trend) {
    auto outfit = FashionLine::OutfitOf(trend);
    auto clothes = AnimalOutfitConfig::instance();
    return outfit && clothes ? clothes->GetOutfitIcon(*outfit) : nullptr;
}

// The catwalk: its rewards, what is in vogue, how full the present stage is, and a bulb for each one that is done. What
// a level has added fills up before the player's eyes.
class CatwalkMenu : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Meter, FashionLineText, RewardCluster, CurrentStyleIcon, BulbParticle, MeterArrow, LightBulbs,
                      TutorialManip);
        fields("InfoPressed", &CatwalkMenu::InfoPressed);
        fields("StylePressed", &CatwalkMenu::StylePressed);
        fields("ClosePressed", &CatwalkMenu::ClosePressed);
    }

    void OnStart() override {
        _event = CatwalkEvent::instance();
        if (!_event) {
            MenuManager->PopMenu(&Object());
            return;
        }
        if (auto* line = _event->Line()) ShowLine(*line);
        // The lamps must hang before ShowProgress lights them, and both come before the tutorial,
        // which lifts parts of the finished screen.
        HangLamps();
        ShowProgress();
        if (!IsExplained() && TutorialManip && Tutorials::instance()) Explain();
    }
    void OnDestroyed() override;

    void InfoPressed() {
        if (!_hasTopMenu) OpenAbove(GameConst::Menu_FashionInfoMenu);
    }
    void StylePressed() {
        if (_hasTopMenu) return;
        // The tutorial asks for this button at its end, so pressing it closes the panel before the
        // other screen opens.
        Tutorials::EndCurrentTutorial();
        OpenAbove(GameConst::Menu_FashionStyleMenu);
    }
    void ClosePressed() {
        // A running tutorial or a screen above keeps the menu open.
        if (!_hasTopMenu && !Tutorials::IsPlayingTutorial()) Object().Find<MenuBase>()->Close();
    }

    // The screen above it is closed.
    void TopMenuClosed() {
        auto tutorials = Tutorials::instance();
        _hasTopMenu = false;
        // The last panel is played on the way back from either screen, and again after each one
        // until it is noted as completed.
        if (!IsExplained() && tutorials) tutorials->PlayTutorial(GameConst::TUTORIAL_FashionIntro_7, false, true);
    }

    Ref<BaseMeter> Meter;
    Ref<engine::Label> FashionLineText;
    Ref<class RewardCluster> RewardCluster;
    Ref<engine::Image> CurrentStyleIcon;

    // Bursts where a bulb lights up.
    std::shared_ptr<Template> BulbParticle;

    // Points at the meter while that is explained.
    Ref<SceneObject> MeterArrow;

    Images LightBulbs;
    Ref<ForegroundManipulator> TutorialManip;

private:
    void ShowLine(const FashionLine& line);
    void HangLamps();
    void ShowProgress();
    void SetMeter(float fill);
    void LightBulb();
    void Sparkle(int bulb);
    void FillTier();
    void PassTier();
    void FinishFilling();
    int TierCount() const {
        auto* catwalk = _event->GetCatwalk();
        return catwalk ? int(catwalk->ProgressTiers.size()) : 0;
    }
    // The flag follows what was really opened. If no menu comes, it stays false, and the buttons
    // go on working.
    void OpenAbove(const char* menu) { _hasTopMenu = bool(MenuManager->PushMenu(menu, true)); }

    static bool IsExplained() {
        return PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_FashionIntro_7, GameConst::TUTORIAL_FashionIntro);
    }
    void Explain();
    void TutorialCompleted(const std::string& name);

    Ref<CatwalkEvent> _event;

    // One of the two screens that explain more.
    bool _hasTopMenu = false;

    // Stages that still have to fill up, the one that the meter shows, and the bulbs that are lit.
    int _numAnimTicks = 0, _curTier = 0, _numBulbsOn = 0;
};
const Register<CatwalkMenu> menu("ZaduduvAzuzodMenu");

void CatwalkMenu::OnDestroyed() {
    GlobalEvent->TutorialCompleted.UnRegister(this, &CatwalkMenu::TutorialCompleted);
    if (!GameManager->ActionFSM) return;
    // Crates follow a full one, and need the screen for themselves. The win screen leads back to the world by itself.
    if ((!_event || !_event->IsCatwalkComplete()) && !EventMenu::IsAroundLevel()) {
        Chain<ActionSetHUDState>(HUDState::ALL);
        Chain<ActionShowResourcesHUD>(true);
    }
    // The signal is a step of the chain, so listeners hear it after the buttons have been
    // restored, and also when those were left alone.
    Chain<ActionFunction>([] { GlobalEvent->CatwalkMenuClosed.Invoke(); });
    // While it faded, the calendar may have opened.
    GameManager->ActionFSM->PushChainLast();
}

// ---------------------------------------------------------------------- What it shows

void CatwalkMenu::ShowLine(const FashionLine& line) {
    if (RewardCluster) RewardCluster->Init(_event->GetAvailableRewards());
    FixedText(FashionLineText, Localizer::Key(line.Name));
    // The first entry stands for the whole trend. Without a picture for it, the one from the
    // template stays.
    auto icon = line.FashionTrend.empty() ? nullptr : IconOf(line.FashionTrend[0]);
    if (CurrentStyleIcon && icon) CurrentStyleIcon->SetPicture(icon);
}

// One for each stage, as far as there is room.
void CatwalkMenu::HangLamps() {
    constexpr int most = 5;
    auto count = std::size_t(std::min(TierCount(), most));
    // With 3 lamps in the template and 7 stages, two are copied, since 5 is the limit. With 2
    // stages the third lamp is hidden. An empty list has no lamp to copy from and stays empty.
    while (!LightBulbs.empty() && LightBulbs.size() < count) {
        auto last = LightBulbs.back()->Object().Parent();
        auto lamp = engine::Copy(last, last->Parent());
        // The list holds the bulb, which is the first child of its lamp. Copying and hiding work
        // on the lamp around it.
        LightBulbs.push_back(lamp->Children()[0]->Find<engine::Image>());
    }
    for (std::size_t i = 0; i < LightBulbs.size(); i++) LightBulbs[i]->Object().Parent()->SetActive(i < count);
}

void CatwalkMenu::SetMeter(float fill) {
    // The scale comes from _curTier, so that has to be set before the fill.
    if (Meter) Meter->SetFill(fill, _event->GetTierDenominatorForIndex(_curTier));
}

void CatwalkMenu::ShowProgress() {
    int seen = _event->GetLastCollected(), collected = _event->GetCollected();
    bool isNew = _event->IsProgressMade();
    // New progress starts from what the player saw last. With stages of 10 and 20, going from 4 to
    // 14 begins in stage 0 at 0.4 with one stage to fill, and ends in stage 1 at 0.2. Without a
    // finished stage the present count is shown at once.
    _curTier = _event->GetTierIndex(isNew ? seen : collected);
    SetMeter(_event->GetFillForCollected(isNew ? seen : collected));
    _numBulbsOn = _curTier;
    ShowFirst(LightBulbs, _numBulbsOn);
    if (!isNew) return;
    // A full catwalk has no stage index, so the number of stages stands in for it.
    int reached = _event->IsCatwalkComplete() ? TierCount() : _event->GetTierIndex(collected);
    _numAnimTicks = reached - _curTier;
    FillTier();
}

void CatwalkMenu::FillTier() {
    constexpr float filling = 0.75f;
    if (Meter) Meter->AnimateFill(1);
    // The next step comes by time, so the stages go on even without a meter.
    After(filling, [this] { PassTier(); });
}

void CatwalkMenu::PassTier() {
    if (!_event) return;
    _curTier++;
    LightBulb();
    // After the last stage the meter stays full instead of going back to 0. The bulb before the
    // newest one bursts as well: with 3 stages LightBulb bursts index 2, and this one index 1.
    // With a single stage the index is -1, which Sparkle ignores.
    if (_curTier >= TierCount()) {
        Sparkle(_numBulbsOn - 2);
        return FinishFilling();
    }
    SetMeter(0);
    // With two stages to pass, the first call leaves 1 and fills again, and the second leaves 0
    // and finishes.
    if (--_numAnimTicks >= 1)
        FillTier();
    else
        FinishFilling();
}

void CatwalkMenu::LightBulb() {
    // The count of lit bulbs is also the index of the next one, so the burst comes before the
    // count is raised.
    Sparkle(_numBulbsOn);
    ShowFirst(LightBulbs, ++_numBulbsOn);
}
void CatwalkMenu::Sparkle(int bulb) {
    bool isThere = bulb >= 0 && bulb < int(LightBulbs.size()) && LightBulbs[std::size_t(bulb)];
    if (isThere && BulbParticle) engine::Instantiate(BulbParticle, &LightBulbs[std::size_t(bulb)]->Object());
}

void CatwalkMenu::FinishFilling() {
    // GetFillForCollected gives 0 for a full catwalk, which would empty the meter, so that case is
    // left out.
    if (Meter && !_event->IsCatwalkComplete()) Meter->AnimateFill(_event->GetFillForCollected(_event->GetCollected()));
    // Marked as seen only at the end. A menu that closes earlier plays the same progress again
    // when it opens next.
    _event->SyncLastCollected();
}

// ---------------------------------------------------------------------- The first time

void CatwalkMenu::Explain() {
    auto tutorials = Tutorials::instance();
    // The tutorial lifts items through this manipulator, so it is set before the first panel
    // plays.
    tutorials->MyForegroundManipulator = TutorialManip;
    tutorials->PlayTutorial(GameConst::TUTORIAL_FashionIntro_1, false, true);
    // Nobody is held by an explanation that isn't there.
    if (!Tutorials::IsPlayingTutorial()) return;
    tutorials->ForceMoveItemToForeground(Item::FashionRewards);
    GlobalEvent->TutorialCompleted.Register(this, &CatwalkMenu::TutorialCompleted);
}

// The next panel is there already.
void CatwalkMenu::TutorialCompleted(const std::string& name) {
    // The panel is looked for within the name, so the name may have more around it. Each branch
    // prepares the panel after the one that ended: the end of the second lifts the bar and shows
    // the arrow, and the end of the fourth hides the arrow and lifts the style button.
    auto isOver = [&](const char* panel) { return name.find(panel) != name.npos; };
    auto lift = [](Item item) {
        if (auto tutorials = Tutorials::instance()) tutorials->ForceMoveItemToForeground(item);
    };
    if (isOver(GameConst::TUTORIAL_FashionIntro_1)) {
        lift(Item::FashionRewards);
    } else if (isOver(GameConst::TUTORIAL_FashionIntro_2)) {
        lift(Item::FashionBar);
        CGUtil::SetActive(MeterArrow, true);
    } else if (isOver(GameConst::TUTORIAL_FashionIntro_3)) {
        lift(Item::FashionBar);
    } else if (isOver(GameConst::TUTORIAL_FashionIntro_4)) {
        CGUtil::SetActive(MeterArrow, false);
        lift(Item::FashionStyleButton);
    }
}

// ---------------------------------------------------------------------- The screens above it

// Explains a part of the catwalk, and tells that when it closes.
class CatwalkExplanation : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(MainAnim);
        fields("ClosePressed", &CatwalkExplanation::ClosePressed);
    }
    void ClosePressed() {
        auto below = MenuManager->GetMenu(GameConst::Menu_CatwalkMenu);
        // The menu below is told first, so its buttons work again while this screen still plays
        // its way out for a quarter of a second. It may be gone already, and then nobody is told.
        if (auto catwalk = below ? below->Find<CatwalkMenu>() : nullptr) catwalk->TopMenuClosed();
        if (MainAnim) MainAnim->Play("Outro");
        MenuManager->PopMenu(&Object(), 0.25f);
    }
    Ref<engine::Animator> MainAnim;
};

// How one gets along it. Two bulbs stand for each stage that is done.
class CatwalkInfoMenu : public CatwalkExplanation {
public:
    void Describe(Fields& fields) override {
        CatwalkExplanation::Describe(fields);
        ENGINE_FIELDS(LightBulbs);
    }
    void OnStart() override {
        auto event = CatwalkEvent::instance();
        if (!event) return;
        bool isComplete = event->IsCatwalkComplete();
        // With one stage done the first two bulbs are lit, with two stages the first four. A full
        // catwalk has no stage index and lights them all.
        ShowFirst(LightBulbs, isComplete ? int(LightBulbs.size()) : 2 * event->GetTierIndex(event->GetCollected()));
    }
    Images LightBulbs;
};
const Register<CatwalkInfoMenu> infoMenu("ZaduduvAzuzodInfoMenu");

// What is in vogue.
class CatwalkStyleMenu : public CatwalkExplanation {
public:
    void Describe(Fields& fields) override {
        CatwalkExplanation::Describe(fields);
        ENGINE_FIELDS(CurrentStyleIcons);
    }
    void OnStart() override {
        auto event = CatwalkEvent::instance();
        auto* line = event ? event->Line() : nullptr;
        if (!line) return;
        for (std::size_t i = 0; i < CurrentStyleIcons.size(); i++) {
            // Places beyond the end of the trend, and entries without a picture, are hidden: with
            // 4 places and 2 known outfits the last two go.
            auto picture = i < line->FashionTrend.size() ? IconOf(line->FashionTrend[i]) : nullptr;
            if (!CurrentStyleIcons[i]) continue;
            CurrentStyleIcons[i]->Object().SetActive(bool(picture));
            if (picture) CurrentStyleIcons[i]->SetPicture(picture);
        }
    }
    Images CurrentStyleIcons;
};
const Register<CatwalkStyleMenu> styleMenu("ZaduduvAzuzodStyleMenu");
}
