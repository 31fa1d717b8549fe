#include "engine/base/registry.h"
#include "gs/data/data.h"
#include "gs/state/op_services.h"

namespace gs::quest {
namespace {

// Puts the states of all quests into the player's tree, where that changes by operations only.
class UpdateQuestsOp : public SyncOp {
public:
    void execute(const data::Dictionary& state, const data::Dictionary& parameters, SyncOpServices&) override {
        state.Set("quests", data::Data::Clone(parameters));
    }
};
const engine::Register<UpdateQuestsOp> operation("gs.quest.UpdateQuestsOp");
}
}
