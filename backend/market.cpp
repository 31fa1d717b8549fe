/*
 * Lets players put up items, take, cancel and list them, and claim a daily prize. Each operation
 * builds a Trader, which opens the shared record of the market and starts the player's counters
 * afresh on a new day. It then ends in Done or Refused. Both go through Answer, which saves the
 * record and sets the counters beside the result, so changes have to come before that.
 */
#include "backend/operation.h"
#include "gs/data/data.h"

// Things that players put up for others to take. Beside each result stand the player's counters.

namespace backend {
namespace {

using gs::data::Data;

constexpr const char* Subject = "market";
constexpr std::int64_t Day = 86'400'000;
// Clients are told MostClaims, but no check here uses it: takenBy holds a single name, and that
// alone keeps a second player out.
constexpr int DailyPosts = 5, DailyClaims = 10, MostClaims = 1;
constexpr std::size_t IdLength = 12;

// The codes that clients know.
enum Code {
    InvalidItemId = 0,
    ItemIdNotFound = 1,
    ItemMaxClaimsExceeded = 2,
    ItemNotInState = 4,
    MaxDailyClaimsExceeded = 5,
    MaxDailyPostsExceeded = 6
};

// What one player does there.
class Trader {
public:
    explicit Trader(Player& player) : _player(player) {
        auto market = player.Shared(Subject);
        _items = Data::GetOSD<Dictionary>(market, "items", Data::Obj());
        auto traders = Data::GetOSD<Dictionary>(market, "traders", Data::Obj());
        // A first visit needs an entry, since the next line uses what Find returns without a check
        // for null.
        if (!traders.Has(player.treeKey)) traders.Set(player.treeKey, Data::Obj());
        _own = traders.Find(player.treeKey)->AsDictionary();
        // Whole days since 1970, which change at midnight UTC. At 90,000,000 ms this is day 1.
        std::int64_t today = player.Now() / Day;
        if (Data::Opt<std::int64_t>(_own, "day") == today) return;
        for (const char* counter : {"posts", "claims"}) _own.Set(counter, 0);
        _own.Set("day", today);
    }

    // {"by", "type", "takenBy", "isOff"}, or none.
    Dictionary Item(const std::string& id) const {
        const Value* item = _items.Find(id);
        return item ? item->AsDictionary() : nullptr;
    }
    void PutUp(const std::string& id, const Value& type) {
        _items.Set(id, Data::Obj("by", _player.treeKey, "type", type, "takenBy", "", "isOff", false));
        Count("posts");
    }
    int Counted(const char* counter) const { return Data::Get<int>(_own, counter); }
    void Count(const char* counter) { _own.Set(counter, Counted(counter) + 1); }

    // Whether the player has had the prize of the day. Then it is noted.
    bool HadPrize() {
        // Days are compared, not hours: after a prize at 86,399,999 ms, on day 0, the next is free
        // one millisecond later, on day 1.
        bool isLater = Data::Opt<std::int64_t>(_own, "prizeAt") / Day < _player.Now() / Day;
        if (isLater) _own.Set("prizeAt", _player.Now());
        return !isLater;
    }

    // What others can still take, of some players or, without a list, of all.
    Dictionary Offers(const List& players) const {
        auto offers = Dictionary::New();
        for (auto [id, item] : _items) {
            auto by = Data::Get<std::string>(item, "by");
            // Without a list the player's own items are left out. With one, they count too if the
            // player's key is in it.
            bool isMeant = !players && by != _player.treeKey;
            if (players)
                for (const Value& player : players) isMeant |= player.IsText() && player.Text() == by;
            bool isFree = !Data::Get<bool>(item, "isOff") && Data::Get<std::string>(item, "takenBy").empty();
            if (isMeant && isFree) offers.Set(id, item);
        }
        return offers;
    }

    Dictionary Done(const Dictionary& result = Data::Obj()) {
        result.Set("success", true);
        return Answer(result);
    }
    // The outer status stays true here as well. Clients see the refusal by success and error
    // inside r.
    Dictionary Refused(Code code) { return Answer(Data::Obj("success", false, "error", int(code))); }

private:
    Dictionary Answer(const Dictionary& result) {
        _player.SaveShared(Subject);
        std::int64_t tomorrow = (_player.Now() / Day + 1) * Day;
        return Data::Obj("status", true, "r", result, "postCount", Counted("posts"), "lastClaimedPrizeDate",
                         Data::Opt<std::int64_t>(_own, "prizeAt"), "claimableItems", DailyClaims - Counted("claims"),
                         "nextClaimableItemsReset", tomorrow, "maxDailyClaims", DailyClaims, "maxItemClaims",
                         MostClaims);
    }
    Player& _player;
    Dictionary _items, _own;
};

// Putting up one's own item again succeeds without a second count, even when the day's posts are
// used up, because that check comes first. An id that somebody else has used is invalid.
const WideOperation put("trading.putItem", [](Player& player, const Dictionary& params) {
    Trader trader(player);
    auto id = Data::Get<std::string>(params, "itemId");
    auto known = trader.Item(id);
    bool isOwn = known && Data::Get<std::string>(known, "by") == player.treeKey;
    if (isOwn) return trader.Done();
    if (known || id.size() < IdLength) return trader.Refused(InvalidItemId);
    if (trader.Counted("posts") >= DailyPosts) return trader.Refused(MaxDailyPostsExceeded);
    trader.PutUp(id, Data::Get<Value>(params, "itemTypeId"));
    return trader.Done();
});

const WideOperation claim("trading.claimItem", [](Player& player, const Dictionary& params) {
    Trader trader(player);
    auto item = trader.Item(Data::Get<std::string>(params, "itemId"));
    if (!item) return trader.Refused(ItemIdNotFound);
    auto takenBy = Data::Get<std::string>(item, "takenBy");
    // A repeated claim gets the item again and costs nothing, so this stands before the daily
    // limit.
    if (takenBy == player.treeKey) return trader.Done(Data::Obj("item", item));
    if (!takenBy.empty()) return trader.Refused(ItemMaxClaimsExceeded);
    if (Data::Get<bool>(item, "isOff") || Data::Get<std::string>(item, "by") == player.treeKey)
        return trader.Refused(ItemNotInState);
    if (trader.Counted("claims") >= DailyClaims) return trader.Refused(MaxDailyClaimsExceeded);
    item.Set("takenBy", player.treeKey);
    trader.Count("claims");
    return trader.Done(Data::Obj("item", item));
});

// Someone else's item is answered like an unknown one. A taken item can't be cancelled and claim
// refuses a cancelled one, so no item becomes both. Cancelling twice succeeds.
const WideOperation cancel("trading.cancelItem", [](Player& player, const Dictionary& params) {
    Trader trader(player);
    auto item = trader.Item(Data::Get<std::string>(params, "itemId"));
    if (!item || Data::Get<std::string>(item, "by") != player.treeKey) return trader.Refused(ItemIdNotFound);
    if (!Data::Get<std::string>(item, "takenBy").empty()) return trader.Refused(ItemNotInState);
    item.Set("isOff", true);
    return trader.Done();
});

// One a day. Whether a second request only follows a lost answer, nobody knows.
const WideOperation prize("trading.claimPrize", [](Player& player, const Dictionary&) {
    Trader trader(player);
    // HadPrize notes the prize while the argument is worked out, before Done saves.
    return trader.Done(Data::Obj("isRepeated", trader.HadPrize()));
});

const WideOperation items("trading.getItems", [](Player& player, const Dictionary& params) {
    Trader trader(player);
    auto answer = trader.Done();
    // Both lists go beside r, not into it. Offers only reads, so it doesn't matter that Done has
    // saved already.
    answer.Set("friendItems", trader.Offers(Data::Get<List>(params, "friends")));
    answer.Set("randomItems", trader.Offers(nullptr));
    return answer;
});

const WideOperation posts("trading.getPostCount",
                          [](Player& player, const Dictionary&) { return Trader(player).Done(); });
}
}
