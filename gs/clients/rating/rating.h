#pragma once
#include "gs/core/async/async_op_manager.h"

namespace gs {
class RatingVote;
}

namespace gs::rating {

// What players think of the stories. A missing callback is an APIError, and so is an empty list of stories.
class Rating {
public:
    using Voted = engine::Callback<void()>;

    // Receives what is known of each story.
    using Counted = engine::Callback<void(const data::List& stories)>;

    using Failure = engine::Callback<void(const std::string& message)>;

    virtual ~Rating() = default;
    virtual void Vote(const RatingVote& vote, engine::OwnerRef owner, Voted success, Failure failure) = 0;
    virtual void GetVotes(const std::vector<std::string>& storyIds, engine::OwnerRef owner, Counted success,
                          Failure failure) = 0;
};
inline const di::Register<Rating> ratingInterface("gs.rating.Rating");

class DefaultRating : public di::Service, public Rating {
public:
    explicit DefaultRating(async::AsyncOpManager& manager) : _manager(manager) {}
    void Vote(const RatingVote& vote, engine::OwnerRef owner, Voted success, Failure failure) override;
    void GetVotes(const std::vector<std::string>& storyIds, engine::OwnerRef owner, Counted success,
                  Failure failure) override;

private:
    async::AsyncOpManager& _manager;
};
}
