/*
 * Translates challenges between the server's records and Challenge objects. The constructor reads
 * the plain fields and has ProcessRewards group the flat reward lists by rank; ToObject flattens
 * them again with ListOf. Both directions use the same keys, so a changed key also makes stored
 * records unreadable in that field.
 */
#include "services/social/challenges.h"
#include "gs/data/data.h"

using gs::data::Data, gs::data::Dictionary, gs::data::List;

// The names in the server's records, which are stored, too.
static constexpr auto CHALLENGE_ID = "c", STARTDATE = "startdate", ENDDATE = "enddate", CONFIGID = "cid",
                      THRESHOLD = "threshold", CLANREWARD = "clanRewards", PLAYERREWARD = "playerRewards",
                      RANK = "rank", ID = "id", AMOUNT = "amount";

// What is missing or of another type keeps its default.
template <class T> static void Read(const Dictionary& record, const char* key, T& value) {
    if (Data::Has<T>(record, key)) value = Data::Get<T>(record, key);
}

Challenge::Challenge(const Dictionary& record) {
    if (!record) return;
    Read(record, CHALLENGE_ID, ChallengeId);
    Read(record, STARTDATE, StartDate);
    Read(record, ENDDATE, EndDate);
    Read(record, CONFIGID, ConfigId);
    Read(record, THRESHOLD, ParticipationThreshold);
    List clans, players;
    Read(record, CLANREWARD, clans);
    Read(record, PLAYERREWARD, players);
    ClanRankRewards = ProcessRewards(clans);
    PersonalRankRewards = ProcessRewards(players);
}

Challenge::RankRewards Challenge::ProcessRewards(const List& rewards) {
    RankRewards ranks;
    if (!rewards) return ranks;
    for (auto& entry : rewards) {
        auto record = entry.AsDictionary();
        // Rank 0 has a meaning of its own, so an entry without a rank can't simply default to it.
        if (!record || !Data::Has<int>(record, RANK)) continue;
        SerializedRedeemableItem reward;
        Read(record, ID, reward.Id);
        Read(record, AMOUNT, reward.Count);
        // Entries of the same rank add up: two with rank 1 give one key with two rewards, in the
        // order of the list.
        ranks[Data::Get<int>(record, RANK)].push_back(std::move(reward));
    }
    return ranks;
}

// Writes one entry per reward and repeats the rank: two rewards for rank 1 and one for rank 2 make
// three entries, in ascending order of rank.
static List ListOf(const Challenge::RankRewards& ranks) {
    auto list = List::New();
    for (auto& [rank, rewards] : ranks)
        for (auto& [id, amount] : rewards) list.Add(Data::Obj(RANK, rank, ID, id, AMOUNT, amount));
    return list;
}

// Built from the fields, so those that were missing appear with their defaults.
Dictionary Challenge::ToObject() const {
    return Data::Obj(CHALLENGE_ID, ChallengeId, STARTDATE, StartDate, ENDDATE, EndDate, CONFIGID, ConfigId, THRESHOLD,
                     ParticipationThreshold, CLANREWARD, ListOf(ClanRankRewards), PLAYERREWARD,
                     ListOf(PersonalRankRewards));
}
