/*
 * Works out whether a player who keeps losing gets free help, and shows it. The number of losses
 * in a row leads to a tier, and the tier and the player's current animal lead to the power. Show()
 * fills the icons and picks between one icon and a panel of two, and PowerIcon() and PowerPlace()
 * read that choice back, so they need Show() to have run.
 */
#include "board/screens/out_of_moves/oom_help.h"
#include "app/config/animals/animal_config.h"
#include "app/config/game_config.h"
#include "app/game/difficulty_aids.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/view/block_view.h"
#include "core/constants/state_keys.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

static const Register<OOMHelp> registered("OOMHelp");

void OOMHelp::Describe(Fields& fields) {
    ENGINE_FIELDS(HardlevelUnstuckerExtraMovesIcon, HardlevelUnstuckerRoarburstReward, HardlevelUnstuckerExtraReward1,
                  HardlevelUnstuckerExtraReward2, HardlevelUnstuckerExtraRewardPanel, HardlevelUnstuckerRewardLabel);
}

int OOMHelp::CurrentUnstuckerTier() {
    // A value of -1 means not worked out yet. After that the answer stays, even when a purchase
    // resets the losses.
    if (_currentUnstuckerTier != -1) return _currentUnstuckerTier;
    _currentUnstuckerTier = 0;
    // On the path without end nobody is stuck: each run ends like this, and the longest wins.
    if (BoardUtil::IsInfinitePath()) return _currentUnstuckerTier;
    auto config = UnstuckerConfig::instance();
    int losses = PlayerState::GetInt(GameConst::CONSECUTIVE_REAL_LOSSES);
    bool isKnown = PlayerState::MaxLevelCompleted() >= GameConfig::instance().LevelToShowInGameMeter;
    // Help comes at each full multiple, and the check for more than 0 guards the division. With 3
    // fails and a highest tier of 2, losses of 3 give tier 1, 6 and 9 give 2, and 4 gives none. No
    // losses pass the test too, but 0 / 3 is tier 0, which is no help.
    if (config && isKnown && config->FailsUntilUnstucker > 0 && losses % config->FailsUntilUnstucker == 0)
        _currentUnstuckerTier = std::min(losses / config->FailsUntilUnstucker, config->MaxUnstuckerTier);
    return _currentUnstuckerTier;
}

const UnstuckerTier* OOMHelp::Tier() {
    auto config = UnstuckerConfig::instance();
    return config && CurrentUnstuckerTier() != 0 ? config->GetUnstuckerTier(CurrentUnstuckerTier()) : nullptr;
}
const UnstuckerRoarburstReward* OOMHelp::Power() {
    auto* tier = Tier();
    return tier ? tier->GetReward(PlayerState::GetCurrentAnimal()) : nullptr;
}

bool OOMHelp::ShowsTwoKinds() const {
    return HardlevelUnstuckerExtraRewardPanel && HardlevelUnstuckerExtraRewardPanel->Active();
}
const Ref<engine::Image>& OOMHelp::PowerIcon() const {
    return ShowsTwoKinds() ? HardlevelUnstuckerExtraReward1 : HardlevelUnstuckerRoarburstReward;
}
Ref<SceneObject> OOMHelp::PowerPlace() const {
    if (ShowsTwoKinds()) return HardlevelUnstuckerExtraRewardPanel;
    return PowerIcon() ? &PowerIcon()->Object() : nullptr;
}

void OOMHelp::Show() {
    auto* animal = AnimalConfig::Find(PlayerState::GetCurrentAnimal());
    // An unknown animal borrows the lion's pictures. Power() still asks for the player's own
    // animal.
    if (!animal) animal = AnimalConfig::Find(AnimalConfig::LION);
    if (animal && animal->AdditiveRoarburst) ShowPower(*animal->AdditiveRoarburst);
    auto* tier = Tier();
    if (tier && tier->ExtraMovesIcon && HardlevelUnstuckerExtraMovesIcon)
        HardlevelUnstuckerExtraMovesIcon->SetPicture(tier->ExtraMovesIcon);
    auto* reward = Power();
    if (reward) CGUtil::SetText(HardlevelUnstuckerRewardLabel, Localizer::Times(reward->GetRewardAmount()));
}

void OOMHelp::ShowSnowballs() {
    auto pile = engine::Resources->Load<Template>("Prefabs/RoarburstSnowballPile");
    auto picture = pile ? pile->Root().Child("snowball_pile") : nullptr;
    auto sprite = picture ? picture->Find<engine::Sprite>() : nullptr;
    // Without the sprite the icon keeps the picture it has.
    if (!sprite || !HardlevelUnstuckerRoarburstReward) return;
    HardlevelUnstuckerRoarburstReward->SetPicture(sprite->Image());
    HardlevelUnstuckerRoarburstReward->Object().SetLocalScale(1);
}

// Two icons show it when it throws two kinds of pieces.
void OOMHelp::ShowPower(const AdditiveRoarburstConfig& power) {
    auto& output = power.Output;
    auto show = [](const Ref<engine::Image>& image, BlockTypes type) {
        if (image) image->SetPicture(BlockView::GetSpriteFromBlockTypeAndColor(type, BlockColors::NONE));
    };
    if (!output.empty()) {
        // The first kind goes to the single icon and to the panel, as the choice between them is
        // made only below.
        show(HardlevelUnstuckerRoarburstReward, output.front());
        show(HardlevelUnstuckerExtraReward1, output.front());
    } else if (power.Type == AdditiveRoarburstConfig::AdditiveRoarburstType::SNOWBALL) {
        ShowSnowballs();
    }
    // With an empty output the search never calls the test, so front() isn't touched.
    auto other = std::ranges::find_if(output, [&](BlockTypes type) { return type != output.front(); });
    // The second kind counts only among the first three pieces. A, A, B shows two icons; A, A, A,
    // B shows one.
    bool hasTwo = other != output.end() && other - output.begin() < 3;
    if (hasTwo) show(HardlevelUnstuckerExtraReward2, *other);
    CGUtil::SetActive(HardlevelUnstuckerRoarburstReward, !hasTwo);
    CGUtil::SetActive(HardlevelUnstuckerExtraRewardPanel, hasTwo);
}
