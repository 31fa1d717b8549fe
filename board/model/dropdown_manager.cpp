/*
 * Decides when the next dropdown may fall and carries its settings to and from JSON. The compact
 * form holds three settings and no progress, so a manager that FromJsonData has just made has
 * OnBoard and NotSpawned at 0, and ShouldSpawnDropdown answers false until NotSpawned is filled.
 */
#include "board/model/dropdown_manager.h"
#include "board/level/files/level_json.h"
#include "engine/base/record.h"

DropdownManager::DropdownManager(const DropdownManager& other)
    : TotalDropdowns(other.TotalDropdowns), OnBoard(other.OnBoard), NotSpawned(other.NotSpawned),
      MaxDropdownsOnBoard(other.MaxDropdownsOnBoard),
      MovesToSpawnDropdownAfterCollect(other.MovesToSpawnDropdownAfterCollect) {}

void DropdownManager::Describe(engine::Fields& fields) {
    // MovesSinceLastCollect belongs to the full record, though the copy constructor, Equals and
    // the compact form leave it out.
    ENGINE_FIELDS(TotalDropdowns, OnBoard, NotSpawned, MaxDropdownsOnBoard, MovesToSpawnDropdownAfterCollect,
                  MovesSinceLastCollect);
}

bool DropdownManager::ShouldSpawnDropdown() const {
    // All three must hold. With NotSpawned 4, a maximum of 2, one on the board and a gap of 3, the
    // answer is false at 0 to 2 moves and true from 3.
    return NotSpawned > 0 && OnBoard < MaxDropdownsOnBoard && MovesSinceLastCollect >= MovesToSpawnDropdownAfterCollect;
}

bool DropdownManager::Equals(const DropdownManager* other) const {
    // A null other counts as different.
    return other && TotalDropdowns == other->TotalDropdowns && OnBoard == other->OnBoard &&
           NotSpawned == other->NotSpawned && MaxDropdownsOnBoard == other->MaxDropdownsOnBoard &&
           MovesToSpawnDropdownAfterCollect == other->MovesToSpawnDropdownAfterCollect;
}

std::string DropdownManager::ToJson(bool compressed, JsonWriter* writer) const {
    if (!compressed) return engine::WriteRecord(*this);
    JsonWriter own;
    JsonWriter& write = writer ? *writer : own;
    write.BeginObject();
    write("MaxOnBoard", MaxDropdownsOnBoard);
    write("Total", TotalDropdowns);
    write("MoveToSpawn", MovesToSpawnDropdownAfterCollect);
    write.EndObject();
    return own.Text();
}

std::shared_ptr<DropdownManager> DropdownManager::FromJsonData(const engine::Json& data) {
    auto manager = std::make_shared<DropdownManager>();
    Read(data, "MaxOnBoard", manager->MaxDropdownsOnBoard);
    Read(data, "Total", manager->TotalDropdowns);
    Read(data, "MoveToSpawn", manager->MovesToSpawnDropdownAfterCollect);
    return manager->TotalDropdowns ? manager : nullptr;
}
