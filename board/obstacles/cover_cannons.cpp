/*
 * Cannons count down in Tick and, when fired, cover the cells before them in a line. CoverCannons
 * drives them after a move. A cannon that breaks clears AllowTickCoverCannons, and the next such
 * step then passes without ticking.
 */
#include "board/obstacles/cover_cannons.h"
#include "board/rules/board_model.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"

static const engine::Register<CoverCannonModel> coverCannon("CoverCannonModel");
static const engine::Register<CoverCannons> coverCannons("CoverCannons");

CoverCannonModel::CoverCannonModel() {
    _type = BlockTypes::COVERCANNON;
    TileLayer = TileModel::STATIONARY_LAYER;
    _pointValue = GameConst::SCORE_SIMPLE_OBSTACLE;
}

void CoverCannonModel::TakeOver(const CoverCannonModel& from) {
    LayeredBlockModel::TakeOver(from);
    Ticks = from.Ticks;
    MyDir = from.MyDir;
}

void CoverCannonModel::Describe(engine::Fields& fields) {
    LayeredBlockModel::Describe(fields);
    ENGINE_FIELDS(MyDir);
}

std::string CoverCannonModel::ShortName() const { return "covercannon_" + engine::ToLower(engine::NameOf(MyDir)); }

// The name "covercannon_left" gives LEFT. One without a bar, or with an unknown direction, gives
// DOWN.
Direction CoverCannonModel::GetDirFromStr(std::string_view name) {
    auto bar = name.find('_');
    if (bar == name.npos) return Direction::DOWN;
    return engine::EnumOf<Direction>(name.substr(bar + 1), engine::Case::Ignored).value_or(Direction::DOWN);
}

void CoverCannonModel::Tick() {
    Ticks--;
    UpdateTicks.Invoke();
}

void CoverCannonModel::Fire() {
    auto* board = MyDir == Direction::NONE ? nullptr : MyBoardModel();
    int distance = 0;
    for (auto cell = BoardPos + Step(MyDir); board && board->IsActiveRange(cell.x, cell.y); cell += Step(MyDir)) {
        auto* tile = board->GetTile(cell);
        // Inactive cells and belts stay uncovered, but the line goes on past them and distance
        // counts them: plain, belt, plain gives 0 and 2.
        if (tile && tile->Active && !tile->HasConveyor()) {
            if (tile->HasStationaryBlock()) break;
            tile->AddCoverFromCannon(distance);
        }
        distance++;
    }
    Ticks = NUM_TICKS;
    FireEvent.Invoke();
}

bool CoverCannonModel::Break(float delay, bool ignoreEffect) {
    // Keeps the object alive through the base call, since its members are used afterwards.
    auto self = Keep();
    auto* board = MyBoardModel();
    LayeredBlockModel::Break(delay, ignoreEffect);
    if (Broken && board) {
        board->CoverCannons.AllowTickCoverCannons = false;
        board->CoverCannons.Remove(*this);
    }
    return Broken;
}

std::optional<float> CoverCannons::StepAfterMove() {
    // Reads the flag and sets it again at once, so a break costs a single step.
    if (!std::exchange(AllowTickCoverCannons, true)) return {};
    bool fired = TickAll([](CoverCannonModel& cannon) { cannon.Fire(); });
    if (!fired) return {};
    return 1;
}
