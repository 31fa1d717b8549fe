#include "board/obstacles/conveyors.h"
#include "board/model/tile_model.h"
#include "core/log/log.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"

static const engine::Register<ConveyorModel> belt("ConveyorModel");
static const engine::Register<ConveyorBlockerModel> blocker("ConveyorBlockerModel");
static const engine::Register<ConveyorLilyModel> lily("ConveyorLilyModel");
using D = Direction;

ConveyorModel::ConveyorModel() { BeObstacle(BlockTypes::CONVEYOR_BELT, TileModel::CONVEYOR_LAYER); }
ConveyorModel::ConveyorModel(ConveyorType type, int nextX, int nextY) : ConveyorModel() {
    SetMyConveyorType(int(type));
    NextX = nextX, NextY = nextY;
}
void ConveyorModel::TakeOver(const ConveyorModel& from) {
    BlockModel::TakeOver(from);
    _myType = from._myType, _shiftDir = from._shiftDir, NextX = from.NextX, NextY = from.NextY;
}

void ConveyorModel::SetMyConveyorType(int type) {
    constexpr D leaves[] = {D::UP,   D::RIGHT, D::DOWN, D::LEFT, D::NONE, D::NONE, D::RIGHT, D::DOWN,
                            D::LEFT, D::UP,    D::NONE, D::NONE, D::LEFT, D::UP,   D::RIGHT, D::DOWN};
    _myType = type;
    if (type >= 0 && type < int(std::size(leaves)) && leaves[type] != D::NONE) _shiftDir = leaves[type];
}

void ConveyorModel::SetNext() {
    if (_shiftDir == D::NONE) return;
    auto next = BoardPos + Step(_shiftDir);
    NextX = next.x, NextY = next.y;
}

std::string ConveyorModel::PrintMe() const { return "(" + std::to_string(X()) + ", " + std::to_string(Y()) + ")"; }
std::string ConveyorModel::FullString() const {
    return "conveyor_belt_" + engine::ToLower(engine::NameOf(ConveyorType(_myType)));
}

void ConveyorModel::RotateWithBoard(D direction) {
    bool left = _myType == int(ConveyorType::LEFT) || _myType == int(ConveyorType::LEFT_UP) ||
                _myType == int(ConveyorType::LEFT_DOWN);
    int type = _myType + (direction == D::RIGHT ? 1 : direction == D::LEFT ? -1 : left ? -2 : 2);
    // each group of four is a ring
    switch (type) {
    case -1: type = 3; break;
    case 4: type = 0; break;
    case 5: type = 9; break;
    case 10: type = 6; break;
    case 11: type = 15; break;
    case 16: type = 12; break;
    default:
        if (type < -1 || type > 16) Log::Error(this, "Unhandled Rotation case in ConveyorModel type: {0}", type);
    }
    SetMyConveyorType(type);
}

void ConveyorModel::RedirectToNext(D direction) {
    using enum ConveyorType;
    if (direction < D::UP || direction >= D::NONE || direction == _shiftDir) return;
    auto corner = [&](D to) -> ConveyorType {
        auto from = ConveyorType(_myType);
        if (to == D::UP) return from == RIGHT ? RIGHT_UP : from == LEFT ? LEFT_UP : UP;
        if (to == D::DOWN) return from == RIGHT ? RIGHT_DOWN : from == LEFT ? LEFT_DOWN : DOWN;
        if (to == D::LEFT) return from == DOWN ? DOWN_LEFT : from == UP ? UP_LEFT : LEFT;
        return from == DOWN ? DOWN_RIGHT : from == UP ? UP_RIGHT : RIGHT;
    };
    SetMyConveyorType(int(corner(direction)));
}

ConveyorLilyModel::ConveyorLilyModel() {
    _type = BlockTypes::CONVEYOR_LILY;
    TileLayer = TileModel::LILY_LAYER;
}
