/*
 * Keeps the players' scores on boards and answers the "ldrbd." operations. An operation on a board
 * makes a Board for one player, which joins the board's settings with the places that all players
 * share. ForEach lets the same code serve one board or several. Scores are taken between start and
 * end. After that a reward is first claimed and then acknowledged, which closes it.
 */
#include "backend/profile.h"
#include "gs/data/data.h"
#include <algorithm>

// Boards with the scores of all players. Which ones there are stands in events.json under "boards":
//     {id: {"clientExpr": the formula of the score, "startTime", "endTime", "reward"}}
// A board without an end goes on for ever.

namespace backend {
namespace {

using gs::data::Data;

constexpr const char* Subject = "boards";

// The codes that clients know.
enum Code {
    InvalidLeaderboard = 0,
    NotStarted = 1,
    Over = 2,
    NotCalculated = 4,
    AlreadyAcked = 5,
    ServerScoreMissing = 6,
    NotOver = 8
};
[[noreturn]] void Refuse(Code code, const char* why) { throw Refusal{code, "LeaderboardError", why}; }

// One board, as one player asks for it.
class Board {
public:
    // An unknown board is refused here, so the other methods can rely on settings and places. The
    // empty entry for a new board isn't saved by itself, but goes along with the next change.
    Board(Player& player, const std::string& id) : _player(player) {
        const Value* settings = player.All().Offered("boards").Find(id);
        if (!settings || !settings->IsDictionary()) Refuse(InvalidLeaderboard, "There is no such board");
        _settings = settings->AsDictionary();
        auto boards = player.Shared(Subject);
        if (!boards.Has(id)) boards.Set(id, Dictionary::New());
        _places = boards.Find(id)->AsDictionary();
    }

    void TakeScore(const Value& score) {
        if (_player.Now() < Data::Opt<std::int64_t>(_settings, "startTime")) Refuse(NotStarted, "It hasn't begun");
        if (IsOver()) Refuse(Over, "It is over");
        // Without an integer the old score stays and the client still gets a normal answer. An
        // integer replaces the old score even if it is lower.
        if (!score.IsInteger()) return;
        Own().Set("score", score.Signed());
        _player.SaveShared(Subject);
    }

    // All players, the best first: {"id", "score", "rank", "display"}.
    std::vector<Dictionary> Ranked() const {
        std::vector<Dictionary> all;
        for (auto [id, place] : _places)
            all.push_back(Data::Obj("id", id, "score", Data::Opt<std::int64_t>(place, "score")));
        // Equal scores keep the order in which the places are stored.
        std::ranges::stable_sort(all, std::greater(), ScoreOf);
        for (std::size_t i = 0; i < all.size(); i++) {
            bool isEqual = i > 0 && ScoreOf(all[i]) == ScoreOf(all[i - 1]);
            // Equal scores share a rank, and the next one counts all before it: 50, 40, 40, 10 get
            // the ranks 1, 2, 2, 4.
            all[i].Set("rank", isEqual ? Data::Get<int>(all[i - 1], "rank") : int(i) + 1);
        }
        return all;
    }

    Value Reward() {
        if (!IsOver()) Refuse(NotOver, "It isn't over yet");
        // This has to come before Own(), which would create the missing place and so put the
        // player on a finished board.
        if (!_places.Has(_player.treeKey)) Refuse(ServerScoreMissing, "The player isn't on the board");
        if (Data::Opt<bool>(Own(), "isAcked")) Refuse(AlreadyAcked, "The reward was claimed before");
        // Claiming doesn't close the reward. It can be fetched again until it is acknowledged, for
        // instance after a lost answer.
        Own().Set("isClaimed", true);
        _player.SaveShared(Subject);
        auto answer = Data::Obj("reward", Data::Opt<Value>(_settings, "reward"));
        for (auto& place : Ranked())
            if (Data::Get<std::string>(place, "id") == _player.treeKey) answer.Set("rank", *place.Find("rank"));
        return answer;
    }

    void Acknowledge() {
        // Has() comes first here as well, so that asking creates no place. The claim stays set, so
        // a repeated acknowledgement succeeds again.
        bool isClaimed = _places.Has(_player.treeKey) && Data::Opt<bool>(Own(), "isClaimed");
        if (!isClaimed) Refuse(NotCalculated, "Get the reward first");
        Own().Set("isAcked", true);
        _player.SaveShared(Subject);
    }

private:
    static std::int64_t ScoreOf(const Dictionary& place) { return Data::Get<std::int64_t>(place, "score"); }

    bool IsOver() const {
        auto end = Data::Opt<std::int64_t>(_settings, "endTime");
        // The end time itself counts as over: from that millisecond on scores are refused and
        // rewards are open.
        return end && _player.Now() >= end;
    }

    // {"score", "isClaimed", "isAcked"}
    Dictionary Own() {
        // Places are kept under the player's treeKey, and the ids in the answers are these keys.
        if (!_places.Has(_player.treeKey)) _places.Set(_player.treeKey, Dictionary::New());
        return _places.Find(_player.treeKey)->AsDictionary();
    }

    Player& _player;
    Dictionary _settings, _places;
};

// Does something with the board that is asked for, or with each of several. Then each has an answer under its id.
template <class F> Value ForEach(Player& player, const Dictionary& params, F call) {
    // One board answers directly, several under "leaderboards" by their ids. An unknown id refuses
    // the whole request, though boards before it in the list have already been handled.
    if (!params.Has("leaderboardsIds")) {
        auto id = Data::Get<std::string>(params, "leaderboardId");
        return call(id, Board(player, id));
    }
    auto answers = Dictionary::New();
    for (const Value& id : Data::Get<List>(params, "leaderboardsIds"))
        if (id.IsText()) answers.Set(id.Text(), call(std::string(id.Text()), Board(player, std::string(id.Text()))));
    return Data::Obj("leaderboards", answers);
}

Value Shown(Player& player, const Dictionary& place) {
    // The place comes from Ranked(), which builds new dictionaries, so the display isn't saved
    // with the scores.
    place.Set("display", DisplayOf(player.All(), Data::Get<std::string>(place, "id")));
    return place;
}

const Operation all("ldrbd.getBoards", [](Player& player, const Dictionary&) {
    return Value(Data::Obj("leaderboards", player.All().Offered("boards")));
});

const Operation best("ldrbd.fetchTop", [](Player& player, const Dictionary& params) {
    // Negative numbers become 0 before the cast, which would turn -1 into a huge value. Offset 2
    // and size 2 give the third and fourth place, and without a size the list is empty.
    auto first = std::size_t(std::max(0, Data::Opt<int>(params, "offset")));
    auto count = std::size_t(std::max(0, Data::Opt<int>(params, "size")));
    return ForEach(player, params, [&](const std::string&, const Board& board) {
        auto users = List::New();
        auto ranked = board.Ranked();
        for (std::size_t i = first; i < ranked.size() && users.Count() < count; i++)
            users.Add(Shown(player, ranked[i]));
        return Value(Data::Obj("users", users));
    });
});

const Operation some("ldrbd.fetch", [](Player& player, const Dictionary& params) {
    auto ids = Data::Get<List>(params, "ids");
    return ForEach(player, params, [&](const std::string&, const Board& board) {
        auto users = List::New();
        // The answer follows the ranking, not the order of the ids that were asked for. Ids
        // without a place are left out, and an id that is given twice appears twice.
        for (auto& place : board.Ranked())
            for (const Value& id : ids)
                if (id.IsText() && id.Text() == Data::Get<std::string>(place, "id")) users.Add(Shown(player, place));
        return Value(Data::Obj("users", users));
    });
});

const Operation update("ldrbd.update", [](Player& player, const Dictionary& params) {
    return ForEach(player, params, [&](const std::string& id, Board board) {
        auto scores = Data::Opt<Dictionary>(params, "scores");
        // "scores" holds a score for each board's id. Without it, the one "score" goes to every
        // board of the request.
        const Value* score = scores ? scores.Find(id) : params.Find("score");
        board.TakeScore(score ? *score : Value());
        return Value(Data::Obj());
    });
});

const Operation reward("ldrbd.getReward", [](Player& player, const Dictionary& params) {
    return Board(player, Data::Get<std::string>(params, "leaderboardId")).Reward();
});
const Operation acknowledge("ldrbd.ackReward", [](Player& player, const Dictionary& params) {
    Board(player, Data::Get<std::string>(params, "leaderboardId")).Acknowledge();
    return Value(Data::Obj());
});
}
}
