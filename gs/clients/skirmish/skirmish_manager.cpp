/*
 * Sends scores and asks for opponents. Both calls pack their arguments into a dictionary and leave
 * the answer to a CodedErrorHelper, which is set up for SkirmishError.
 */
#include "gs/clients/skirmish/skirmish_manager.h"
#include "gs/clients/coded_error.h"
#include "gs/data/data.h"

namespace gs::skirmish {

using data::Data;

namespace {
// The second type is what the constructor takes, so the two have to change together.
const di::Register<AsyncOpSkirmishManager, async::AsyncOpManager> registered("gs.skirmish.AsyncOpSkirmishManager");
}

void AsyncOpSkirmishManager::setScore(const std::string& level, int score, const std::string& scoreType,
                                      engine::OwnerRef owner, Success success, Failure failure) {
    // The level travels as challengeId, here and in getChallenger. A score of 300 for level "12"
    // becomes {"challengeId": "12", "score": 300, "scoreType": ...}.
    std::make_shared<CodedErrorHelper<SkirmishError>>(_manager, owner, std::move(success), std::move(failure))
        ->CallAsyncOp("skirmish.setScore", Data::Obj("challengeId", level, "score", score, "scoreType", scoreType));
}

void AsyncOpSkirmishManager::getChallenger(const std::string& level, const std::string& scoreType,
                                           float competitiveness, engine::OwnerRef owner, Success success,
                                           Failure failure) {
    // The competitiveness goes out as given, with no range applied here.
    std::make_shared<CodedErrorHelper<SkirmishError>>(_manager, owner, std::move(success), std::move(failure))
        ->CallAsyncOp("skirmish.getChallenger",
                      Data::Obj("challengeId", level, "scoreType", scoreType, "competitiveness", competitiveness));
}
}
