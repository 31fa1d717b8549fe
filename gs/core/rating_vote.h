#pragma once
#include "engine/base/enum.h"
#include "gs/data/value.h"
#include <string>

namespace gs {

ENGINE_ENUM(RatingVoteType, LIKE, RANGE)

// A player's vote on a story. A vote without a story is an APIError.
class RatingVote {
public:
    RatingVote(std::string id, RatingVoteType type);
    virtual ~RatingVote() = default;

    // The vote in the form that the server takes.
    virtual data::Dictionary GetParams() const;

private:
    std::string _id;
    RatingVoteType _type;
};

class LikeRatingVote : public RatingVote {
public:
    explicit LikeRatingVote(std::string id) : RatingVote(std::move(id), RatingVoteType::LIKE) {}
};

class RangeRatingVote : public RatingVote {
public:
    // A score below 0 is an APIError.
    RangeRatingVote(std::string id, double score);

    data::Dictionary GetParams() const override;

private:
    double _score;
};
}
