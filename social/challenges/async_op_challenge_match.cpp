/*
 * Keeps one challenge match as the server describes it, and turns progress and leaderboard
 * requests into operations of the manager. The constructor reads the record and ToObject writes it
 * back under the same keys, so the two must change together. Requests are refused inside the call
 * itself when there is no clan, while answers by way of the manager come in a later frame.
 */
#include "social/challenges/async_op_challenge_match.h"
#include "core/util/read_field.h"
#include "core/util/time.h"
#include "gs/data/data.h"

using CGUtil::ReadField, gs::data::Data, gs::data::Dictionary, gs::data::List;

static constexpr auto ID = "id", PARTICIPATED = "p", EXPIRED = "expired", AMOUNT = "amount";
static constexpr auto LEADERBOARD_ID = "id", LEADERBOARD_RANK = "rank", LEADERBOARD_SCORE = "score",
                      LEADERBOARD_TOTAL = "total";

AsyncOpChallengeMatch::AsyncOpChallengeMatch(AsyncOpChallengeManager& manager, const Dictionary& record)
    : IChallengeMatch(record), _manager(manager), _id(ReadField<std::string>(record, ID)),
      _expired(ReadField<bool>(record, EXPIRED)), _participated(ReadField<bool>(record, PARTICIPATED)) {}

Dictionary AsyncOpChallengeMatch::ToObject() const {
    auto record = Challenge::ToObject();
    record.Set(ID, _id);
    record.Set(PARTICIPATED, _participated);
    record.Set(EXPIRED, _expired);
    return record;
}

// An invalid clock counts as not started. The comparison is strict: with a StartDate of 1000, the
// match has started from 1001 on.
bool AsyncOpChallengeMatch::Started() const {
    return _manager.IsClockValid() && StartDate < CGUtil::GetEpochMilliseconds();
}
bool AsyncOpChallengeMatch::Finished() const { return _expired || EndDate < CGUtil::GetEpochMilliseconds(); }

void AsyncOpChallengeMatch::UpdateProgress(int amount, ProgressCallback callback) {
    if (!_manager.HasClan()) return callback(ChallengeError::NotInClan, false);
    if (Finished()) return callback(ChallengeError::InvalidState, false);
    // The shared pointer to itself keeps the match alive until the answer comes, so a shared
    // pointer must already own it when this is called.
    auto note = [self = shared_from_this(), callback](const Dictionary& payload) {
        if (ReadField<bool>(payload, PARTICIPATED)) {
            self->_participated = true;
            self->_manager.MarkComplete(self->_id);
        }
        // Reports the remembered flag and not the answer's, so a later answer without it can't
        // take the participation back.
        callback(ChallengeError::None, self->_participated);
    };
    // Progress is told for the challenge: the server knows the match.
    _manager.Ask("challenge.update", Data::Obj(ID, ChallengeId, AMOUNT, amount), note,
                 [callback](ChallengeError error) { callback(error, false); });
}

static IChallengeMatch::Leaderboard RowsIn(const Dictionary& payload) {
    IChallengeMatch::Leaderboard rows;
    // Entries that are not dictionaries are left out. A row without a score takes its total
    // instead: one with just a total of 40 gets the score 40.
    for (auto& entry : ReadField<List>(payload, "l", List::New()))
        if (auto row = entry.AsDictionary())
            rows.push_back(
                {ReadField<std::string>(row, LEADERBOARD_ID), ReadField<int>(row, LEADERBOARD_RANK),
                 ReadField<std::int64_t>(row, LEADERBOARD_SCORE, ReadField<std::int64_t>(row, LEADERBOARD_TOTAL))});
    return rows;
}

void AsyncOpChallengeMatch::GetLeaderboard(const char* operation, LeaderboardCallback callback) const {
    if (!_manager.HasClan()) return callback(ChallengeError::NotInClan, {});
    _manager.Ask(
        operation, Data::Obj(ID, ChallengeId),
        [callback](const Dictionary& payload) { callback(ChallengeError::None, RowsIn(payload)); },
        [callback](ChallengeError error) { callback(error, {}); });
}
void AsyncOpChallengeMatch::GetMatchLeaderboard(LeaderboardCallback callback) {
    GetLeaderboard("challenge.leaderboard", std::move(callback));
}
void AsyncOpChallengeMatch::GetClanLeaderboard(LeaderboardCallback callback) {
    GetLeaderboard("challenge.subLeaderboard", std::move(callback));
}
