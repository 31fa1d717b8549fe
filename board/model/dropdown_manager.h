#pragma once
#include <memory>
#include <string>

class JsonWriter;
namespace engine {
class Fields;
struct Json;
}

// Counts one kind of collectible that spawners drop into a level, shoes or wildboxes, and says when the next one may come.
// The board counts: a spawned piece moves from NotSpawned to OnBoard and sets MovesSinceLastCollect to 0, a move raises that again.
class DropdownManager {
public:
    DropdownManager() = default;
    DropdownManager(const DropdownManager& other); // counts its moves anew
    DropdownManager& operator=(const DropdownManager&) = delete;
    void Describe(engine::Fields& fields);

    int TotalDropdowns = 0; // in the whole level
    int OnBoard = 0;
    int NotSpawned = 0;
    int MaxDropdownsOnBoard = 0;
    int MovesToSpawnDropdownAfterCollect = 0; // from one to the next
    int MovesSinceLastCollect = 0;

    bool ShouldSpawnDropdown() const;
    bool Equals(const DropdownManager* other) const; // whatever their moves

    std::string ToJson(bool compressed, JsonWriter* writer = nullptr) const;        // appends to the writer, if there is one, and answers nothing
    static std::shared_ptr<DropdownManager> FromJsonData(const engine::Json& data); // none when the level drops none
};
