#pragma once
#include "gs/clients/clan/clan.h"
#include "gs/core/util/exponential_back_off.h"

namespace gs::clan {

class AsyncOpClanManager;

// Keeps a copy of the clan's document. Changes come as deltas, each of which leads from one version to the next. When one is
// missing, the clan fetches what has happened since. Each call is checked here first, so that what can't succeed is refused
// at once; the server checks it again.
class AsyncOpClan : public engine::Owner, public Clan {
public:
    // How often a fetch is repeated.
    static constexpr int MAX_RETRIES = 5;

    // The record is what the server tells of a clan, {"v", "d"}. Without a proper one, the clan is fetched.
    AsyncOpClan(AsyncOpClanManager& manager, std::string userId, std::string clanId, const data::Dictionary& record);

    const std::string& id() const override { return _clanId; }
    bool connected() const override { return IsPlayer(_userId); }
    std::string createdBy() const override { return Get<std::string>("createdBy"); }
    std::int64_t createdAt() const override { return Get<std::int64_t>("createdAt"); }
    std::string updatedBy() const override { return Get<std::string>("updatedBy"); }
    std::int64_t updatedAt() const override { return Get<std::int64_t>("updatedAt"); }
    std::string displayName() const override { return Get<std::string>("name"); }
    std::string displayImage() const override { return Get<std::string>("image"); }
    std::string motto() const override { return Get<std::string>("motto"); }
    std::string description() const override { return Get<std::string>("description"); }
    Visibility visibility() const override { return Visibility(Get<int>("visibility")); }
    JoinPermission joinPermission() const override { return JoinPermission(Get<int>("joinPermission")); }
    std::string language() const override { return data::Data::Opt<std::string>(_document, "language"); }
    std::string country() const override { return data::Data::Opt<std::string>(_document, "country"); }
    Region region() const override { return Region(data::Data::Opt<int>(_document, "region")); }
    data::Dictionary players() const override;
    data::Dictionary pending() const override;
    data::Dictionary banned() const override;
    data::Dictionary data() const override;

    void join(const data::Dictionary& data, engine::OwnerRef owner, Success success, Failure failure) override;
    void leave(engine::OwnerRef owner, Success success, Failure failure) override;
    void accept(const std::string& playerId, const data::Dictionary& data, engine::OwnerRef owner, Success success,
                Failure failure) override;
    void invite(const std::string& playerId, const data::Dictionary& data, engine::OwnerRef owner, Success success,
                Failure failure) override;
    void uninvite(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) override;
    void decline(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) override;
    void promote(const std::string& playerId, Rank rank, engine::OwnerRef owner, Success success,
                 Failure failure) override;
    void demote(const std::string& playerId, Rank rank, engine::OwnerRef owner, Success success,
                Failure failure) override;
    void kick(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) override;
    void ban(const std::string& playerId, std::int64_t duration, const data::Dictionary& data, engine::OwnerRef owner,
             Success success, Failure failure) override;
    void unban(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) override;
    void update(const std::optional<std::string>& playerId, const data::Dictionary& data, engine::OwnerRef owner,
                Success success, Failure failure) override;
    void updateData(const data::Dictionary& data, engine::OwnerRef owner, Success success, Failure failure) override;
    void change(const data::Dictionary& fields, engine::OwnerRef owner, Success success, Failure failure) override;

    // For the manager: under which name the player is in clans now.
    void SetUserId(const std::string& userId);

    // Takes over what leads to a new version.
    void applyDelta(const data::List& delta, std::int64_t version);

    // Fetches what has changed since a version, unless a fetch is under way. -1 fetches the whole document.
    void fetchFromVersion(std::int64_t version);

    // The record {"v", "d"} from which the clan can be made again.
    data::Dictionary toObj() const;

private:
    class Helper;
    template <class T> T Get(const char* field) const { return data::Data::Get<T>(_document, field); }

    // Calls an operation of the server, unless the check throws a ClanError.
    void Call(const char* operation, const data::Dictionary& params, engine::OwnerRef owner, Success success,
              Failure failure, const std::function<void()>& check);

    // What the checks ask. Null if nothing is noted of a player.
    data::Dictionary RecordIn(const char* field, const std::string& playerId) const;
    bool IsPlayer(const std::string& playerId) const { return bool(RecordIn("players", playerId)); }
    bool HasAsked(const std::string& playerId) const;
    bool IsInvited(const std::string& playerId) const;
    Rank RankOf(const std::string& playerId) const;
    bool IsAtLeast(Rank rank) const;
    bool IsAbove(const std::string& playerId) const;
    bool IsLeader(const std::string& playerId) const;
    bool HasOtherLeader() const;

    // A ban that ends at this very moment, or never, holds nobody off, but can still be lifted.
    bool IsHeldOff(const std::string& playerId) const;
    bool CanBeUnbanned(const std::string& playerId) const;

    void AskForDocument();
    void TakeDocument(const data::Dictionary& answer);
    void TryAgain();

    // Changes the document in place, or not at all.
    void Apply(const data::List& delta);
    void TellChange();

    const engine::Ref<AsyncOpClanManager> _cm;
    std::string _userId;
    const std::string _clanId;

    // None before the clan is known. Then the version is -1.
    data::Dictionary _document;
    std::int64_t _version = -1;

    struct Fetching {
        std::int64_t from;
        util::ExponentialBackOff backOff;
        int failures = 0;

        // The newest version that the server has told of meanwhile.
        std::int64_t told = -1;
    };
    std::optional<Fetching> _fetching;
};
}
