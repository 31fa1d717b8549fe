#pragma once
#include <memory>
#include <string>

class JsonWriter;
namespace engine {
class Fields;
struct Json;
}

// Counts one kind of collectible that spawners drop into a level, shoes or wildboxes, and says when the next one may
// come.
// The board counts: a spawned piece moves from NotSpawned to OnBoard and sets MovesSinceLastCollect to 0, a move raises
// that again.
class DropdownManager {
public:
    DropdownManager() = default;

    // The copy counts its moves anew.
    DropdownManager(const DropdownManager& other);
    DropdownManager& operator=(const DropdownManager&) = delete;
    void Describe(engine::Fields& fields);

    // How many the whole level drops.
    int TotalDropdowns = 0;
    int OnBoard = 0;
    int NotSpawned = 0;
    int MaxDropdownsOnBoard = 0;

    // How many moves lie between two of them.
    int MovesToSpawnDropdownAfterCollect = 0;
    int MovesSinceLastCollect = 0;

    bool ShouldSpawnDropdown() const;

    // Whether they drop the same, whatever their moves.
    bool Equals(const DropdownManager* other) const;

    // With a writer it appends to that, and answers nothing.
    std::string ToJson(bool compressed, JsonWriter* writer = nullptr) const;

    // Answers none when the level drops none.
    static std::shared_ptr<DropdownManager> FromJsonData(const engine::Json& data);
};
