#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "core/engine.h"
#include "core/events/global_event.h"
#include "core/text/localize.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

namespace {

// In place of the moves of a level in which a hare is raced: how many are left until it runs. It sleeps, with a Z for
// each but the last, and wakes just before.
class RaceMovesUI : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(SleepingHare, ReadyHare, Zs, Caption, MovesLabel, Unit);
        fields("Init", &RaceMovesUI::Init);
    }

    void Init() {
        constexpr float untilItComes = 1.5f, growing = 0.5f;
        if (Caption) Caption->SetTerm("hare_runs_in");
        UpdateUI();
        GlobalEvent->MovesPurchased.Register(this, &RaceMovesUI::UpdateUI);
        // Like the bubble over the hare, it counts a move when that has ended.
        if (auto* board = BoardUtil::BoardModel()) {
            board->RivalPostCascadeActionEvent.Register(this, [this](bool) { UpdateUI(); });
            board->RivalAddExtraMovesEvent.Register(this, [this](int, int) { UpdateUI(); });
        }
        Object().SetLocalScale(0);
        After(untilItComes, [this] {
            Object().SetLocalScale(0.1f);
            engine::Scale(&Object(), 1, growing);
        });
    }
    void OnDestroyed() override { GlobalEvent->MovesPurchased.UnRegister(this, &RaceMovesUI::UpdateUI); }

    Ref<engine::Image> SleepingHare, ReadyHare;
    std::vector<Ref<SceneObject>> Zs;

    // Reads "Hare runs in 2 moves".
    Ref<Localize> Caption, Unit;
    Ref<engine::Label> MovesLabel;

private:
    void UpdateUI() {
        auto* board = BoardUtil::BoardModel();
        if (!board) return;
        auto& walkers = board->Walkers;
        int moves = walkers.IsInExtraMovesMode ? walkers.ExtraMoveCount : walkers.GetSwapsUntilRivalRuns();
        bool isAwake = moves <= 1;
        if (ReadyHare) ReadyHare->Object().SetActive(isAwake);
        if (SleepingHare) SleepingHare->Object().SetActive(!isAwake);
        SetZs(isAwake ? 0 : moves - 1);
        CGUtil::SetText(MovesLabel, std::to_string(std::max(moves, 1)));
        if (Unit) Unit->SetTerm(isAwake ? "hare_runs_in_move" : "hare_runs_in_moves");
    }

    // The last ones of the list. More than there are can't be shown.
    void SetZs(int count) {
        int all = int(Zs.size());
        for (int i = 0; i < all; i++) CGUtil::SetActive(Zs[i], count <= all && i >= all - count);
    }
};
const Register<RaceMovesUI> registered("RaceMovesUI");
}
