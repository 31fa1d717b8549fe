/*
 * Fills one row of a ranking from a member, a clan or ready-made texts, and leads a press on it to
 * the popup. The Init methods store the model and two amounts, then write the parts through shared
 * helpers that put up with missing ones. RefreshResources writes the stored amounts, both at the
 * end of a filling and when the row is enabled again. Two flags tell whether there are stored
 * amounts and whether the row stands for a member.
 */
#include "social/friends/clan_leaderboard_element.h"
#include "animals/animal_icon.h"
#include "board/view/block_pictures.h"
#include "core/util/clan_utils.h"
#include "core/util/objects.h"
#include "engine/base/math.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "services/social/player_display_data_tracker.h"
#include "social/friends/clan_info.h"
#include "social/friends/name_field_detection.h"
#include "social/friends/other_players.h"
#include "ui/picture_updaters.h"

static const Register<ClanLeaderboardElement> registered("ClanLeaderboardElement");

void ClanLeaderboardElement::Describe(Fields& fields) {
    ENGINE_FIELDS(PlaceLabel, TrophyTop3Object, OwnMark, ClanNameLabel, NameLabel, ProfilePicture, AnimalIcon,
                  ClanBadge, Resource1Icon, Resource2Icon, Resource1Label, Resource2Label);
    fields("ElementPressed", &ClanLeaderboardElement::ElementPressed);
}
void ClanLeaderboardElement::OnEnabled() {
    // Before a member or clan has been set the amounts are just zeros, and texts from
    // InitIntroClanElement would be overwritten by them.
    if (_entryInitialized) RefreshResources();
}

// ---------------------------------------------------------------------- Its parts

void ClanLeaderboardElement::HandleRank(int rank) {
    // Rank 3 gives "3" and the cup, rank 4 gives "4" without it, and rank 0 gives an empty place
    // and no cup.
    CGUtil::SetText(PlaceLabel, rank > NONPARTICIPANT_RANK ? std::to_string(rank) : "");
    CGUtil::SetActive(TrophyTop3Object, rank > NONPARTICIPANT_RANK && rank <= TOP_PRIZE_RANK);
}

void ClanLeaderboardElement::RefreshResources() {
    CGUtil::SetText(Resource1Label, _res1Amount);
    CGUtil::SetText(Resource2Label, _res2Amount);
    // The icon's parent is switched, not the icon alone, so whatever stands beside it under that
    // parent goes too. An amount of zero hides it.
    if (Resource2Icon) CGUtil::SetActive(Resource2Icon->Object().Parent(), _res2Amount > 0);
}

void ClanLeaderboardElement::ShowGoal(const std::string& goal) {
    if (goal.empty() || !Resource1Icon) return;
    if (auto picture = LevelEditorUtil::GetSpriteForBlockType(goal)) Resource1Icon->SetPicture(picture);
}

void ClanLeaderboardElement::ShowBadge(const std::string& badge) {
    if (!ClanBadge) return;
    if (auto picture = ClanUtils::LoadBadge(badge)) ClanBadge->SetPicture(picture);
    CGUtil::SetActive(ClanBadge, true);
}

// Does what both kinds of member rows share. The argument is moved into MyPlayerModel, so callers
// must test that field afterwards, not their own pointer.
void ClanLeaderboardElement::ShowMember(std::shared_ptr<ClanPlayerModel> player) {
    MyPlayerModel = std::move(player);
    _isPackEntry = true;
    _entryInitialized = true;
    if (!MyPlayerModel) return;
    auto& id = MyPlayerModel->UniqueID;
    NameFieldDetection::Show(NameLabel, OtherPlayers::NameOf(id));
    // Null as long as the tracker holds no data of this player. The animal can't be drawn without
    // it, while the name and portrait have fallbacks of their own.
    auto* known = ServiceManager::PlayerDisplayDataTracker().PlayerOf(id);
    if (known && AnimalIcon) {
        AnimalIcon->Init(*known, false, false);
        CGUtil::SetActive(AnimalIcon, true);
    }
    CGUtil::SetActive(ClanBadge, false);
    CGUtil::SetActive(OwnMark, OtherPlayers::IsLocal(id));
    OtherPlayers::ShowPortrait(ProfilePicture, id);
}

// ---------------------------------------------------------------------- Its kinds

void ClanLeaderboardElement::InitPlayerElement(int place, std::shared_ptr<ClanPlayerModel> player) {
    ShowMember(std::move(player));
    if (!MyPlayerModel) return;
    _res1Amount = MyPlayerModel->MaxLevel;
    _res2Amount = MyPlayerModel->GiftsGiven;
    // Written directly instead of through HandleRank, because this list gives no cups: place 1
    // shows "1" and the cup is switched off.
    CGUtil::SetText(PlaceLabel, std::to_string(place));
    CGUtil::SetActive(TrophyTop3Object, false);
    RefreshResources();
}

void ClanLeaderboardElement::InitPlayerElement(const ChallengeLeaderboardData& row,
                                               std::shared_ptr<ClanPlayerModel> player, const Rewards&,
                                               const std::string& goal) {
    ShowMember(std::move(player));
    if (!MyPlayerModel) return;
    _res1Amount = row.Score;
    // The level moves to the second number here, since the first is the score. In the list by
    // level it is the first, and gifts are the second.
    _res2Amount = MyPlayerModel->MaxLevel;
    HandleRank(row.Rank);
    ShowGoal(goal);
    RefreshResources();
}

void ClanLeaderboardElement::InitClanElement(const ChallengeLeaderboardData& row, std::shared_ptr<ClanModel> clan,
                                             const Rewards&, const std::string& goal) {
    MyClanModel = std::move(clan);
    _isPackEntry = false;
    _entryInitialized = true;
    if (!MyClanModel) return;
    _res1Amount = row.Score;
    // The average is rounded because the second amount is a whole number.
    _res2Amount = engine::RoundToEven(MyClanModel->AverageLevel);
    HandleRank(row.Rank);
    NameFieldDetection::Show(NameLabel, MyClanModel->ClanName);
    CGUtil::SetActive(AnimalIcon, false);
    auto own = ServiceManager::ClanService().MyClan();
    // Without a clan of one's own the pointer is null and the mark goes off. Clans are compared by
    // id, not by object.
    CGUtil::SetActive(OwnMark, own && own->UniqueID == MyClanModel->UniqueID);
    ShowBadge(MyClanModel->Badge);
    ShowGoal(goal);
    RefreshResources();
}

void ClanLeaderboardElement::InitIntroClanElement(const std::string& clanName, const std::string& badge,
                                                  const std::string& score,
                                                  const std::shared_ptr<engine::Picture>& goal,
                                                  const std::string& rank) {
    // Leaves _entryInitialized alone, so that OnEnabled doesn't replace these texts with amounts
    // that were never set.
    Object().SetActive(true);
    NameFieldDetection::Show(ClanNameLabel, clanName);
    CGUtil::SetActive(ClanNameLabel, true);
    for (auto& [label, text] : {std::pair(Resource1Label, score), std::pair(PlaceLabel, rank)}) {
        CGUtil::SetText(label, text);
        CGUtil::SetActive(label, true);
    }
    if (Resource1Icon) Resource1Icon->SetPicture(goal);
    CGUtil::SetActive(Resource1Icon, true);
    ShowBadge(badge);
}

void ClanLeaderboardElement::ElementPressed() {
    auto info = ClanInfo::instance();
    if (!info) return;
    // A member is shown at once. For a clan the row's own object goes along, so that Open can
    // switch off its button while names are fetched; without a clan Open does nothing.
    if (_isPackEntry)
        info->ShowPlayerInfo(MyPlayerModel);
    else
        ClanInfo::Open(MyClanModel, Object());
}
