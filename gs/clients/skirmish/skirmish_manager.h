/*
 * Declares how the game sends a score for a level and asks for an opponent on it. Callers use the
 * SkirmishManager interface, and AsyncOpSkirmishManager implements it on top of an AsyncOpManager.
 * Neither call returns a value, so results and refusals come through the callbacks.
 */
#pragma once
#include "engine/base/enum.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::skirmish {

// The server has refused a request about a challenge. The code says why.
class SkirmishError : public APIError {
public:
    // The numbers are written out because they have to match those in the server's refusals. They
    // start at 1, so 0 has no name.
    ENGINE_INNER_ENUM(SkirmishErrorCode, NO_CHALLENGER = 1, SET_FAILURE = 2, REM_FAILURE = 3)
    using APIError::APIError;
    std::string_view TypeName() const override { return "SkirmishError"; }
    // Unlike PvpError::create, this gives an error for an unnamed number too, so a caller who
    // compares codes has to expect others than these three.
    static std::unique_ptr<SkirmishError> create(int code) { return std::make_unique<SkirmishError>(code); }
};

// Finds somebody to play against, by the scores that players have sent.
class SkirmishManager {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~SkirmishManager() = default;
    // The score type comes after the score here but directly after the level in getChallenger.
    virtual void setScore(const std::string& level, int score, const std::string& scoreType, engine::OwnerRef owner,
                          Success success, Failure failure) = 0;
    virtual void getChallenger(const std::string& level, const std::string& scoreType, float competitiveness,
                               engine::OwnerRef owner, Success success, Failure failure) = 0;
};
inline const di::Register<SkirmishManager> skirmishManagerInterface("gs.skirmish.SkirmishManager");

class AsyncOpSkirmishManager : public di::Service, public SkirmishManager {
public:
    explicit AsyncOpSkirmishManager(async::AsyncOpManager& manager) : _manager(manager) {}
    void setScore(const std::string& level, int score, const std::string& scoreType, engine::OwnerRef owner,
                  Success success, Failure failure) override;
    void getChallenger(const std::string& level, const std::string& scoreType, float competitiveness,
                       engine::OwnerRef owner, Success success, Failure failure) override;

private:
    // Held by reference, so the manager has to outlive this service.
    async::AsyncOpManager& _manager;
};
}
