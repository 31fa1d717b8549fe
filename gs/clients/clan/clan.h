#pragma once
#include "engine/base/enum.h"
#include "engine/base/handlers.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/data/data.h"
#include <memory>

namespace gs::clan {

// The lower the number, the more a player may do.
ENGINE_ENUM(Rank, Leader, Master, Admin, Member, Recruit)

// Who can come in: everybody, those who were accepted or invited, or only those who were invited.
ENGINE_ENUM(JoinPermission, Public, Protected, Private)

ENGINE_ENUM(Visibility, Private, Public)
ENGINE_ENUM(Region, NotAssigned, NorthAmerica, SouthAmerica, Europe, Africa, Asia, Oceania)

struct ClanEventArgs {
    // Always null.
    data::Value data;
};

// One clan as the server last told it: the player's own, or one that was searched for. Players are named by their clan
// user ids. What can't be done fails with a ClanError (clan_error.h). What is done changes this clan once the server tells
// of it, which may be before or after the success.
class Clan {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~Clan() = default;

    engine::Handlers<const ClanEventArgs&> OnChange;

    virtual const std::string& id() const = 0;

    // Whether the player is in it.
    virtual bool connected() const = 0;

    // Before the clan is known, all of these are DataErrors. Times are in milliseconds since 1970.
    virtual std::string createdBy() const = 0;
    virtual std::int64_t createdAt() const = 0;
    virtual std::string updatedBy() const = 0;
    virtual std::int64_t updatedAt() const = 0;
    virtual std::string displayName() const = 0;
    virtual std::string displayImage() const = 0;
    virtual std::string motto() const = 0;
    virtual std::string description() const = 0;
    virtual Visibility visibility() const = 0;
    virtual JoinPermission joinPermission() const = 0;
    virtual std::string language() const = 0;
    virtual std::string country() const = 0;
    virtual Region region() const = 0;

    // The members: {id: {"rank", "joinedAt", ...}}; those who have asked to come in or were invited:
    // {id: {"requestedAt", "invitedAt", ...}}; and those who can't come in: {id: {"bannedTo", ...}}. They can be read only,
    // and follow the clan.
    virtual data::Dictionary players() const = 0;
    virtual data::Dictionary pending() const = 0;
    virtual data::Dictionary banned() const = 0;

    // A copy of whatever else the clan wants to note.
    virtual data::Dictionary data() const = 0;

    // What the player does for himself. The data goes into his record.
    virtual void join(const data::Dictionary& data, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void leave(engine::OwnerRef owner, Success success, Failure failure) = 0;

    // What the player does with others. A ban lasts so many milliseconds.
    virtual void accept(const std::string& playerId, const data::Dictionary& data, engine::OwnerRef owner,
                        Success success, Failure failure) = 0;
    virtual void invite(const std::string& playerId, const data::Dictionary& data, engine::OwnerRef owner,
                        Success success, Failure failure) = 0;
    virtual void uninvite(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void decline(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void promote(const std::string& playerId, Rank rank, engine::OwnerRef owner, Success success,
                         Failure failure) = 0;
    virtual void demote(const std::string& playerId, Rank rank, engine::OwnerRef owner, Success success,
                        Failure failure) = 0;
    virtual void kick(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void ban(const std::string& playerId, std::int64_t duration, const data::Dictionary& data,
                     engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void unban(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) = 0;

    // Changes the record of a player; none means the player himself.
    virtual void update(const std::optional<std::string>& playerId, const data::Dictionary& data,
                        engine::OwnerRef owner, Success success, Failure failure) = 0;

    // Replaces what data() answers.
    virtual void updateData(const data::Dictionary& data, engine::OwnerRef owner, Success success, Failure failure) = 0;

    // Changes any of the fields above, by the names that they have in the clan's document.
    virtual void change(const data::Dictionary& fields, engine::OwnerRef owner, Success success, Failure failure) = 0;

    // One field each.
    void changeName(const std::string& name, engine::OwnerRef owner, Success success, Failure failure) {
        Change("name", name, owner, success, failure);
    }
    void changeImage(const std::string& image, engine::OwnerRef owner, Success success, Failure failure) {
        Change("image", image, owner, success, failure);
    }
    void changeMotto(const std::string& motto, engine::OwnerRef owner, Success success, Failure failure) {
        Change("motto", motto, owner, success, failure);
    }
    void changeDescription(const std::string& description, engine::OwnerRef owner, Success success, Failure failure) {
        Change("description", description, owner, success, failure);
    }
    void changeVisibility(Visibility visibility, engine::OwnerRef owner, Success success, Failure failure) {
        Change("visibility", int(visibility), owner, success, failure);
    }
    void changeJoinPermission(JoinPermission permission, engine::OwnerRef owner, Success success, Failure failure) {
        Change("joinPermission", int(permission), owner, success, failure);
    }
    void changeLanguage(const std::string& language, engine::OwnerRef owner, Success success, Failure failure) {
        Change("language", language, owner, success, failure);
    }
    void changeCountry(const std::string& country, engine::OwnerRef owner, Success success, Failure failure) {
        Change("country", country, owner, success, failure);
    }
    void changeRegion(Region region, engine::OwnerRef owner, Success success, Failure failure) {
        Change("region", int(region), owner, success, failure);
    }

private:
    void Change(const char* field, const data::Value& value, engine::OwnerRef owner, Success& success,
                Failure& failure) {
        change(data::Data::Obj(field, value), owner, std::move(success), std::move(failure));
    }
};

// Clans in data trees, such as "clans" in the result of a search.
using ClanPtr = std::shared_ptr<Clan>;
}

template <> inline constexpr gs::data::Type gs::data::TypeOf<gs::clan::ClanPtr>{"gs.clan.Clan"};
