#pragma once
#include "gs/core/async/async_op_manager.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/state/persist/persistence.h"
#include "services/social/challenges.h"
#include <optional>
#include <set>

class AsyncOpChallengeMatch;
namespace gs {
class Client;
}

// The game's side of the clans' challenges. The list of them comes along with any answer of the server, once this has
// asked for it; the match of each one that runs is fetched, and kept until its reward was taken.
//
// The game asks for the list when the clan connects. After that each request names the time of the list that is known
// here, and the server answers with a newer one when there is any.
class AsyncOpChallengeManager : public engine::Owner,
                                public IChallengeManager,
                                public gs::persist::Persistable,
                                public gs::oob::OOBSource {
public:
    // The client must have started.
    explicit AsyncOpChallengeManager(gs::Client& client);
    ~AsyncOpChallengeManager() override;

    std::vector<std::shared_ptr<Challenge>> UpcomingChallenges() const override;
    std::vector<std::shared_ptr<IChallengeMatch>> CurrentMatches() const override;
    std::shared_ptr<IChallengeMatch> GetMatch(std::string_view challengeId) const override;
    void GetRewards(std::string_view challengeId, RewardsCallback callback) override;
    void ConfirmReward(std::string_view challengeId, Callback callback) override;

    // The server has confirmed that the player took part. Only then there is something to collect.
    void MarkComplete(const std::string& matchId);

    // For its matches: has the server do something. Exactly one of the callbacks comes, in a later frame.
    using Success = std::function<void(const gs::data::Dictionary& payload)>;
    void Ask(const char* operation, const gs::data::Dictionary& data, Success success, Callback failure);
    bool HasClan() const;
    bool IsClockValid() const;

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const gs::data::Dictionary& blob) override;
    gs::data::Dictionary persist(const std::string& key) override;
    gs::data::Value oobBuildRequest() override;
    void oobProcessResponse(const gs::data::Value& part) override;

private:
    // What the next request carries: nothing, the time of the known list, or a request for a new one.
    ENGINE_INNER_ENUM(OOBState, IDLE, ACK, REQUEST)

    void OnConnect();
    void OnDisconnect();
    void TellOfChange();
    void ProcessUpcoming(const gs::data::List& list);
    void FetchPendingMatches();
    void TakeMatch(const std::string& challengeId, const gs::data::Dictionary& payload);

    std::shared_ptr<AsyncOpChallengeMatch> Find(std::string_view challengeId) const;

    // What stands against asking for its reward.
    ChallengeError Check(const std::shared_ptr<AsyncOpChallengeMatch>& match) const;

    gs::Client& _client;
    engine::OwnerRef _clientLife;
    std::shared_ptr<gs::persist::PersistenceHandle> _stored;

    // When the server made the last list, in its own time. Not stored, so that a new start asks again.
    std::int64_t _ts = 0;
    OOBState _oobState = OOBState::IDLE;

    // None is in both.
    std::vector<std::shared_ptr<Challenge>> _upcomingChallenges;
    std::vector<std::shared_ptr<AsyncOpChallengeMatch>> _currentMatches;

    // For which clan these matches are. Empty while nobody has said so.
    std::string _clanId;

    // Those of the last list whose matches are to be fetched.
    std::set<std::string> _pendingChallengeIds;

    // The matches in which the player took part, by their own ids.
    std::set<std::string> _completedChallengeMatches;
};
