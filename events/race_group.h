#pragma once
#include "gs/data/value.h"
#include "social/friends/basic_leaderboard_item.h"
#include <functional>
#include <optional>

// What all races have in common in which the server puts the player into a group of others.

// The group in an answer of the server, the best first. None for an answer without one.
std::optional<std::vector<BasicLeaderboardModel>> ReadRaceGroup(const gs::data::Dictionary& answer);

// Null when the player isn't among them.
const BasicLeaderboardModel* FindLocalPlayer(const std::vector<BasicLeaderboardModel>& group);

// Without a network the last answer lacks what the player has reached since.
void CountOwnScore(std::vector<BasicLeaderboardModel>& group, std::int64_t score);

// Claims what the final rank of a race is worth. The server notes that, so the rank is noted here first: when the app or
// the answer is lost in between, the next claim is refused as a second one, and what the note says is paid.
struct RaceClaim {
    std::string EventId;

    // The key in the player's state that holds the rank until it is paid. -1 stands for none.
    std::string Note;

    // Takes the final group, and answers the player's rank in it.
    std::function<int(const gs::data::Dictionary&)> Rank;

    // The rank is to be paid now. The answer is null when an earlier claim had come through.
    std::function<void(const gs::data::Dictionary&)> Pay;

    // The player has never been in a group, so there is nothing to wait for.
    std::function<void()> GiveUp;

    // All is as it was, and another try may succeed.
    std::function<void()> Fail = [] {};

    // Nobody is called back once the owner is gone.
    void Send(engine::OwnerRef owner) const;
};
