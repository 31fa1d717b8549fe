/*
 * Fetches the player's state in other games and keeps it by game id in _xPromoUserStates, where
 * GetCompletionUState looks it up. Activation ends in the callback of the request: once the state
 * is taken, the variables are computed from it and the quest moves to InProgress. A refusal leaves
 * the quest as it was. UpdateXpromoUserStates asks again for games with a quest in progress and
 * drops the other entries.
 */
#include "gs/core/async/async_op_helper.h"
#include "gs/data/data.h"
#include "gs/quest/quest_engine.h"
#include "gs/quest/quest_keys.h"
#include <set>

// Quests that are completed in another game of the same server.

namespace gs::quest {

using data::Data;
using data::Dictionary;

void QuestEngine::XPromoUserStateOp(const std::string& gameId, AsyncOpCallback callback) {
    if (gameId.empty() || !callback) return;
    _asyncOpManager.AsyncOp("quests.userState", Data::Obj("gid", gameId), this, std::move(callback));
}

bool QuestEngine::TakeXPromoState(const std::string& gameId, const Dictionary& answer) {
    // The others are refusals, for instance because the server doesn't know the game.
    if (answer.Has("_error") || async::IsRefusal(answer) || Data::Has(answer, "r.error")) return false;
    _xPromoUserStates[gameId] = Data::Opt<Dictionary>(answer, "r.userState");
    return true;
}

void QuestEngine::ActivateElsewhere(const std::string& gameId, const std::string& questId, bool wasUnderWay) {
    struct Ids {
        std::string game, quest;
    };
    // The parameters are references that may end before the answer comes, so the callback owns
    // copies.
    auto ids = std::make_shared<const Ids>(Ids{gameId, questId});
    XPromoUserStateOp(gameId, [this, ids, wasUnderWay](const Dictionary& answer) {
        if (!TakeXPromoState(ids->game, answer)) return;
        // Looked up only now, since the configuration can have changed while the request was under
        // way.
        Dictionary definition = GetQuestConfig(ids->quest), record = RecordOf(ids->quest, false);
        if (!definition || !record) return;
        auto before = Data::Opt<Dictionary>(record, X_PROMO_VARIABLES_KEY);
        EvalLocals(ids->quest, _xPromoUserStates[ids->game], true, nullptr);
        if (wasUnderWay) KeepVariables(ids->quest, definition, X_PROMO_VARIABLES_KEY, before);
        ChangeAndUpdate(ids->quest, QuestState::InProgress);
    });
}

void QuestEngine::UpdateXpromoUserStates() {
    try {
        // A set, so that several quests of one game lead to one request.
        std::set<std::string> games;
        for (auto& id : KeysOf(questsConfigData)) {
            Dictionary definition = GetQuestConfig(id);
            auto gameId = definition ? Data::Opt<std::string>(definition, X_PROMO_GAME_ID_KEY) : std::string();
            if (!gameId.empty() && StateOf(id) == QuestState::InProgress) games.insert(gameId);
        }
        for (auto& gameId : games)
            XPromoUserStateOp(gameId, [this, gameId](const Dictionary& answer) { TakeXPromoState(gameId, answer); });
        // Without definitions no game would be found above, and the states would all be lost.
        if (questsConfigData)
            std::erase_if(_xPromoUserStates, [&](auto& entry) { return !games.contains(entry.first); });
        logger.Info("Successful xpromo user state update");
    } catch (...) {
        logger.Warn("Error ocurred on xpromo user state update: {0}", std::current_exception());
    }
}
}
