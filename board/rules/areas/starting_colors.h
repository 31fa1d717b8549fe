#pragma once
#include "board/level/files/weights.h"
#include "board/model/mechanic.h"

// Level files leave many pieces without a colour. They get one before the first move, so that nothing matches yet and a
// move is left.
class StartingColors : public Mechanic {
public:
    using Mechanic::Mechanic;

    // Each cell draws its colour by itself, so that boards which differ in one cell differ there alone. For pictures.
    static inline constinit engine::Global<bool> GoByCell;

    // Colours what lies on the part of the board that is played, and the groups of all areas.
    void ReplaceAnyBlocks(const ColorRatio& ratio);

    // Marks up to that many plain pieces for a live event.
    void AddStartingBahBahs(int most, float spawnRate, int minX, int maxX, int minY, int maxY);

    // Cells that get the same colour, by the number of their group. There are none any more once they have it.
    using Groups = engine::OrderedMap<std::vector<Vector2Int>>;
    std::shared_ptr<Groups> RandomColorPieceGroups = std::make_shared<Groups>();
    void AddToRandomGroup(int number, Vector2Int cell);
    void RemoveFromRandomGroup(Vector2Int cell);
    void ShiftRandomGroupsForResize(Vector2Int by);

private:
    void ReplaceRandomBlocks(const ColorRatio& ratio, int poolSize);
};
