/*
 * Fills the two kinds of friend rows. The map row copies what is given and writes name, level and
 * animal, skipping missing parts. The ranking row lets its base class do the work first and then
 * adds colours for the rank and for the player.
 */
#include "social/friends/friend_rows.h"
#include "animals/animal_icon.h"
#include "core/text/localizer.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "social/friends/name_field_detection.h"
#include "ui/text_fixer.h"

static const Register<SocialMapFriendController> mapFriend("SocialMapFriendController");
static const Register<LeaderboardFriendController> leaderboardFriend("LeaderboardFriendController");

void SocialMapFriendController::Describe(Fields& fields) { ENGINE_FIELDS(NameLabel, LevelLabel, Animal); }

void SocialMapFriendController::InitWithSocialPlayer(const SocialPlayer& player, int maxDisplayLevel) {
    _mySocialFriend = player.MySocialFriend;
    _myPlayerData = player.MyPlayerData;
    if (_mySocialFriend && NameLabel && NameLabel->Label) {
        NameLabel->Label->SetText(_mySocialFriend->Name);
        // The label's text has just changed, so the font has to be checked again.
        NameLabel->TextUpdated();
    }
    if (!_myPlayerData) return;
    if (LevelLabel) {
        // The level shown is the one after the highest: 41 gives 42, but 40 if the last level is
        // 40. The inner max keeps the upper bound from falling below 0, which std::clamp doesn't
        // allow.
        int level = std::clamp(_myPlayerData->HighestLevel + 1, 0, std::max(maxDisplayLevel, 0));
        FixedText(LevelLabel, Localizer::Key("level_title_v0", {std::to_string(level)}));
    }
    if (Animal) Animal->Init(*_myPlayerData, false, false);
}

void LeaderboardFriendController::Describe(Fields& fields) {
    BasicLeaderboardItem::Describe(fields);
    ENGINE_FIELDS(RankBacker);
}

void LeaderboardFriendController::SetRank() {
    BasicLeaderboardItem::SetRank();
    SetRankColor(Rank);
}
void LeaderboardFriendController::SetRankColor(int rank) {
    constexpr Color medals[] = {_goldColor, _silverColor, _bronzeColor};
    // Rank 1 takes medals[0] and rank 3 medals[2]. Others, 0 included, get the score colour, so
    // the index stays within the array.
    if (RankBacker) RankBacker->SetTint(rank >= 1 && rank <= 3 ? medals[rank - 1] : _scoreColor);
}

void LeaderboardFriendController::setLocal() {
    BasicLeaderboardItem::setLocal();
    if (!ScoreText || !NameText || !NameText->Label) return;
    for (auto& label : {ScoreText, NameText->Label}) label->SetTint(IsLocal ? _meColor : _scoreColor);
}
