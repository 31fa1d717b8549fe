/*
 * Builds a board of overlapping colliders and checks which of them are found at a point, the
 * uppermost first. The order follows the sprites that belong to the colliders, not the colliders
 * themselves, and a mask of layers can narrow the choice.
 */
#include "engine/input/picks.h"
#include "engine/render/renderer.h"
#include "engine/scene/template.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

// Everything at one point, in the order in which it is drawn.
TEST_F(ContentFolderTest, CollidersAtAPoint) {
    // These names are used by the template and the mask below. A sorting layer that stands later
    // in the list is drawn above those before it.
    Write("Layers.json", R"({"objectLayers": ["Default", "Board"], "sortingLayers": ["Default", "GamePiece", "UI"]})");
    auto board = Instantiate(Template::Read(R"({
        "name": "Board",
        "children": [
            {"name": "Piece", "BoxCollider": {}, "Sprite": {"SortingLayer": "GamePiece"}},
            {"name": "Cell", "BoxCollider": {"Size": [4, 4]}, "Sprite": {}},
            {"name": "Near", "position": [0, 0, -1], "BoxCollider": {}, "Sprite": {"SortingLayer": "GamePiece"}},
            {"name": "Twin", "BoxCollider": {}, "Sprite": {"SortingLayer": "GamePiece"}},
            {"name": "Boxed", "BoxCollider": {}, "children": [{"Sprite": {"SortingLayer": "UI", "SortingOrder": 2}}, {"Sprite": {}}]},
            {"name": "Grouped", "SortingGroup": {}, "children": [{"name": "Part", "BoxCollider": {}, "Sprite": {"SortingLayer": "UI", "SortingOrder": 9}}]},
            {"name": "Off", "BoxCollider": {"enabled": false}, "Sprite": {}},
            {"name": "Aside", "position": [3, 0], "angles": [0, 0, 45], "BoxCollider": {"Size": [2, 2], "Offset": [1, 0]}, "Sprite": {}},
            {"name": "Flat", "scale": [1, 0, 1], "BoxCollider": {}, "Sprite": {}},
            {"name": "Other", "layer": "Board", "BoxCollider": {}, "Sprite": {"SortingLayer": "UI", "SortingOrder": 1}}
        ]
    })",
                                            "Board.template"));
    auto namesAt = [](Vector2 point, LayerMask mask = AllLayers) {
        std::string names;
        for (auto& collider : CollidersAt(point, mask)) names += (names.empty() ? "" : " ") + collider->Object().Name();
        return names;
    };
    // Boxed counts by the higher of its two sprites, UI 2, and so comes before Other with UI 1.
    // Near is closer than its equals, and Twin follows Piece on the board, so it lies above it.
    // Part ranks with its group, in spite of its own UI 9. Off is disabled, and Flat has no height
    // to hit.
    EXPECT_EQ(namesAt({0.4f, 0.4f}), "Boxed Other Near Twin Piece Part Cell");
    EXPECT_EQ(namesAt({0.4f, 0.4f}, MaskOf({"Board"})), "Other");
    // The box is turned about 3 0 and its middle lies at 3.71 0.71, so its top corner reaches
    // 2.12. Without the turn it would end at a height of 1.
    EXPECT_EQ(namesAt({3.71f, 2}), "Aside") << "turned, with its offset";
    EXPECT_EQ(namesAt({3, 1.5f}), "");
    // No frame runs after this, so an object that is marked to go has to be left out before it is
    // gone.
    Destroy(board->Child("Boxed"));
    board->Child("Other")->SetActive(false);
    EXPECT_EQ(namesAt({0.4f, 0.4f}), "Near Twin Piece Part Cell") << "not what is going or hidden";
    EXPECT_EQ(Logged(), "");
}
