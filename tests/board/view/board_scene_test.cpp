/*
 * Checks that BoardScene finds a background by the name of its object as well as by its component.
 */
#include "board/view/board_background.h"
#include "board/view/board_scene.h"
#include "core/util/board_cameras.h"
#include "tests/support/board_test.h"

class BoardScenePartsTest : public BoardTest {};

TEST_F(BoardScenePartsTest, EachIsFoundOnceItIsThere) {
    EXPECT_FALSE(BoardScene::BoardBackground() || BoardScene::BoardView() || BoardCameras::Board());
    SceneObject::Make("Elsewhere")->Add<BoardBackgroundController>();
    EXPECT_FALSE(BoardScene::BoardBackground());
    for (int i = 0; i < 2; i++) {
        auto object = SceneObject::Make("BoardBackground");
        auto made = object->Add<BoardBackgroundController>();
        EXPECT_EQ(BoardScene::BoardBackground(), made.Get());
        // The lookup has to fail at once, before a frame has run. The second round shows that a
        // new object is found after the old one.
        engine::Destroy(object);
        EXPECT_FALSE(BoardScene::BoardBackground());
        engine::RunFrames(1);
    }
}
