#pragma once
#include "core/engine.h"
#include "services/social/challenge_service.h"

class AnimalIcon;
class ImageUpdater;
class NameFieldDetection;
class RedeemableItem;
struct ClanModel;
struct ClanPlayerModel;
namespace engine {
class Image;
class Label;
class Picture;
}

// A clan or a member of one in a list that ranks them: place, name, portrait or badge, and two numbers. A press tells more
// of it. Each part may be missing.
class ClanLeaderboardElement : public Component {
public:
    using Rewards = std::vector<std::shared_ptr<RedeemableItem>>;

    void Describe(Fields& fields) override;
    void OnEnabled() override;

    // A member by level.
    void InitPlayerElement(int place, std::shared_ptr<ClanPlayerModel> player);

    // How much a member or a clan has collected in an event, with the piece that is the goal. The rewards aren't shown.
    void InitPlayerElement(const ChallengeLeaderboardData& row, std::shared_ptr<ClanPlayerModel> player,
                           const Rewards& rewards, const std::string& goal);
    void InitClanElement(const ChallengeLeaderboardData& row, std::shared_ptr<ClanModel> clan, const Rewards& rewards,
                         const std::string& goal);

    // What is given, as it stands.
    void InitIntroClanElement(const std::string& clanName, const std::string& badge, const std::string& score,
                              const std::shared_ptr<engine::Picture>& goal, const std::string& rank);

    void ElementPressed();

    std::shared_ptr<ClanModel> MyClanModel;
    std::shared_ptr<ClanPlayerModel> MyPlayerModel;

    Ref<engine::Label> PlaceLabel;
    Ref<SceneObject> TrophyTop3Object;

    // Says that this is the player, or the player's own clan.
    Ref<SceneObject> OwnMark;

    Ref<NameFieldDetection> ClanNameLabel, NameLabel;
    Ref<ImageUpdater> ProfilePicture;
    Ref<class AnimalIcon> AnimalIcon;
    Ref<engine::Image> ClanBadge, Resource1Icon, Resource2Icon;
    Ref<engine::Label> Resource1Label, Resource2Label;

private:
    // Places up to this one have a cup, and there is none for those who take no part.
    static constexpr int TOP_PRIZE_RANK = 3, NONPARTICIPANT_RANK = 0;

    void ShowMember(std::shared_ptr<ClanPlayerModel> player);
    void ShowGoal(const std::string& goal);
    void ShowBadge(const std::string& badge);
    void HandleRank(int rank);
    void RefreshResources();

    std::int64_t _res1Amount = 0;
    int _res2Amount = 0;
    bool _entryInitialized = false, _isPackEntry = false;
};
