#pragma once
#include "core/engine.h"
#include "core/util/vector2_int.h"

// A panel of a tutorial, at the top of its template in Menus/FTUE_Menu/_UsedTutorials.
class FTUEObject : public Component {
public:
    void Describe(Fields& fields) override;

    // The name of the panel that follows. Empty for the last one.
    std::string NextTutorial;
};

// The dark of a panel, with the cells of the board that it leaves light.
class FTUEScrim : public Component {
public:
    void Describe(Fields& fields) override;
    std::vector<Vector2Int> CustomMaskCoordinates1, CustomMaskCoordinates2, CustomMaskCoordinatesExtra;
};

// The panel that follows a panel. Empty after the last one.
std::string NextTutorialOf(const std::string& tutorial);

// All cells that a tutorial lights, through all of its panels.
std::vector<Vector2Int> LightCellsOfTutorial(const std::string& tutorial);
