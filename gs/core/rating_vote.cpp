#include "gs/core/rating_vote.h"
#include "gs/data/data.h"

namespace gs {

RatingVote::RatingVote(std::string id, RatingVoteType type) : _id(std::move(id)), _type(type) {
    if (_id.empty()) throw APIError("story id is undefined");
}

data::Dictionary RatingVote::GetParams() const { return data::Data::Obj("sid", _id, "type", engine::NameOf(_type)); }

RangeRatingVote::RangeRatingVote(std::string id, double score)
    : RatingVote(std::move(id), RatingVoteType::RANGE), _score(score) {
    if (!(score >= 0)) throw APIError("score is undefined for RANGE vote type");
}

data::Dictionary RangeRatingVote::GetParams() const {
    data::Dictionary params = RatingVote::GetParams();
    params.Set("score", _score);
    return params;
}
}
