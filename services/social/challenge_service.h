#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct ClanModel;

// A row in the standings of an event: a clan in those of all clans, or a member in those of a clan.
struct ChallengeLeaderboardData {
    std::string Id;
    int Rank = 0;
    std::int64_t Score = 0;
};

// How much a clan has collected in an event.
struct ClanLeaderboardData : ChallengeLeaderboardData {
    std::shared_ptr<ClanModel> ClanData;
};

// What a clan plays for together.
class IChallengeService {
public:
    virtual ~IChallengeService() = default;

    // Called once the game services have started.
    virtual void Init() {}

    // The clans that meet in an event, the best first. The answer may come twice: what was known before, then what the
    // server says.
    using Standings = std::vector<ClanLeaderboardData>;
    virtual void GetClansWithMatchLeaderboard(std::string_view /*challengeId*/,
                                              const std::function<void(const Standings&)>& /*callback*/) {}
};
