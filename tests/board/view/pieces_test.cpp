/*
 * Plays single pieces and small boards through engine time and compares what is seen with what the
 * models say. Tests either spawn a view for a model directly or draw a board, change its tiles and
 * call PopulateBoard so that the views follow. Time moves only when a test runs frames or seconds,
 * so many checks sit just before and just after the moment at which something is due. Views come
 * from a pool shared within a test, which is why several tests look for traces of an earlier use.
 */
#include "board/level/in_game_model.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/specials/special_pieces.h"
#include "board/view/block_pictures.h"
#include "board/view/layered_block_view.h"
#include "effects/line_effect_controller.h"
#include "engine/audio/audio.h"
#include "engine/base/json.h"
#include "engine/render/particles.h"
#include "engine/render/picture.h"
#include "engine/render/renderer.h"
#include "tests/board/view/board_scene.h"

namespace {

class PiecesTest : public BoardSceneTest {
protected:
    // The squash of a landing is read from the y scale of the child "localPos", which is 1 at
    // rest.
    static float HeightOf(const Ref<BlockView>& piece) { return piece->Object().Child("localPos")->LocalScale().y; }

    // Lets a piece fall along cells and answers after how long it landed.
    float FallTime(const Ref<BlockView>& piece, std::vector<Vector2> path, float frame) {
        bool landed = false;
        // The handler refers to a local variable, so it has to be cleared before this method
        // returns. The same piece can then fall again with a new handler.
        piece->BlockLandedEvent.Register(engine::Nobody, [&] { landed = true; });
        Vector2 end = path.back();
        piece->FallTo({end.x, end.y, 0}, BoardUtil::GetGravity(), 0, 0, path, 0);
        // Time is counted in game time, in whole frames. A piece that never lands ends the loop
        // after 3 seconds, and the checks on the result then fail.
        double start = engine::Time->GameTime();
        while (!landed && engine::Time->GameTime() < start + 3) engine::RunFrames(1, frame);
        EXPECT_EQ(Vector2(piece->Object().Position().x, piece->Object().Position().y), end);
        piece->BlockLandedEvent.Clear();
        return float(engine::Time->GameTime() - start);
    }
    FallCount falls;
};

TEST_F(PiecesTest, FallsTakeTheirTimeAtAnyFrameRate) {
    struct Case {
        std::vector<Vector2> path;
        float time;
    };
    auto red = NewBlock("red");
    auto piece = Spawn(*red);
    // One step down takes 0.32 seconds and three take 0.555. The last path also has three steps,
    // but its second one is diagonal, from (2, 2) to (1, 1), and it takes longer.
    for (auto& [path, time] : {Case{{{0, 3}, {0, 2}}, 0.32f}, Case{{{0, 3}, {0, 2}, {0, 1}, {0, 0}}, 0.555f},
                               Case{{{2, 3}, {2, 2}, {1, 1}, {1, 0}}, 0.779f}})
        for (float frame : {1 / 60.f, 1 / 30.f}) {
            float took = FallTime(piece, path, frame);
            EXPECT_GE(took, time - 1e-3f);
            // A landing is noticed at the end of a frame, so it may seem up to one frame late but
            // not early. At 30 frames a second the first case may take from 0.319 to about 0.354
            // seconds.
            EXPECT_LE(took, time + frame + 1e-3f);
        }
    EXPECT_NEAR(FallingBlock::GetFallSpeed(19.5f, 3), 10.82f, 0.01f);
}

TEST_F(PiecesTest, APieceLandsFlatThenTallAndComesToRest) {
    auto red = NewBlock("red");
    auto piece = Spawn(*red);
    FallTime(piece, {{0, 5}, {0, 4}, {0, 3}, {0, 2}, {0, 1}, {0, 0}}, 1 / 60.f);
    // Three extremes are taken in order: the flattest height, the tallest after that, and the
    // lowest after the tallest. Each search starts once the one before has passed a threshold
    // close to its expected value, such as 0.84 for 0.835. Without this order the height of 1 at
    // the start would blur the later two.
    float least = 1, most = 0, leastAfter = 1;
    for (int frame = 0; frame < 28; frame++) {
        engine::RunFrames(1);
        float height = HeightOf(piece);
        least = std::min(least, height);
        if (least < 0.84f) most = std::max(most, height);
        if (most > 1.05f) leastAfter = std::min(leastAfter, height);
    }
    EXPECT_NEAR(least, 0.835f, 0.003f);
    EXPECT_NEAR(most, 1.058f, 0.003f);
    EXPECT_NEAR(leastAfter, 0.98f, 0.003f);
    // The bounce must end at exactly 1, not merely near it, or small errors would stay with the
    // piece.
    engine::RunSeconds(0.1f);
    EXPECT_EQ(HeightOf(piece), 1);
}

TEST_F(PiecesTest, APieceThatRumblesTwiceAtOnceComesToRest) {
    auto red = NewBlock("red");
    auto piece = Spawn(*red);
    // The second, shorter rumble starts while the first is under way. After 0.6 seconds both are
    // over, and nothing may be left on the schedule for this piece.
    for (float seconds : {0.5f, 0.4f}) piece->Rumble(14, seconds, 14, 0);
    engine::RunSeconds(0.6f);
    EXPECT_FALSE(engine::Schedule->IsBusy(&piece->Object()));
}

TEST_F(PiecesTest, ABoardCountsItsPiecesInTheAir) {
    auto red = NewBlock("red"), blue = NewBlock("blue");
    Ref<BlockView> pieces[] = {Spawn(*red), Spawn(*blue)};
    const Vector2 path[] = {{0, 2}, {0, 1}, {0, 0}};
    for (auto& piece : pieces) {
        // Both pieces share one counter: a fall raises it, and landing or despawning lowers it
        // again.
        piece->SetFallCount(falls);
        piece->FallTo({}, BoardUtil::GetGravity(), 0, 0, path, 0);
    }
    EXPECT_EQ(falls.MovingBlockCount, 2);
    // Despawning in mid-fall has to give back the piece's count, since it will not land any more.
    // Otherwise the board would wait for a piece that is gone.
    pieces[0]->DespawnBlock();
    EXPECT_EQ(falls.MovingBlockCount, 1);
    engine::RunSeconds(1);
    EXPECT_EQ(falls.MovingBlockCount, 0);
    // Without gravity no fall would end.
    pieces[1]->FallTo({}, 0, 0, 0, path, 0);
    // No frame has run since the call, so the piece reached its goal within FallTo and isn't
    // counted as moving.
    EXPECT_EQ(falls.MovingBlockCount, 0);
    EXPECT_EQ(pieces[1]->Object().Position(), Vector3());
}

TEST_F(PiecesTest, PooledViewsForgetTheirLastUse) {
    const char* colors[] = {"blue", "red", "green", "orange", "purple", "yellow"};
    std::vector<BlockPtr> models;
    // Colours go round in sixes, so models[0] is blue and models[1] is red. The checks at the end
    // rely on this.
    for (int i = 0; i < 81; i++) models.push_back(NewBlock(colors[i % 6]));
    int afterTheFirst = 0;
    std::vector<Ref<BlockView>> views;
    for (int round = 0; round < 50; round++) {
        views.clear();
        for (auto& model : models) views.push_back(Spawn(*model));
        // One is in the middle of everything when it goes.
        views[0]->PlaySwappingAnimation(false);
        views[0]->SlideTo({3, 3, 0}, 1);
        views[0]->Jiggle(2, 1, 1, 0);
        // The type changes while the view is showing the model, and it changes back only after the
        // view has gone. A view that kept anything of the rocket would show it at its next use.
        models[0]->SetType(BlockTypes::ROCKET);
        engine::RunFrames(2);
        for (auto& view : views) view->DespawnBlock();
        models[0]->SetType(BlockTypes::MATCH);
        // The first round fills the pool with all that is needed at once. The 49 rounds after it
        // must manage with the same objects, so the total may not grow.
        if (!round) afterTheFirst = manager->GamePiecePool->GetTotalCount();
    }
    EXPECT_EQ(manager->GamePiecePool->GetTotalCount(), afterTheFirst);
    for (auto& view : views) {
        EXPECT_FALSE(engine::Schedule->IsBusy(&view->Object()));
        EXPECT_FALSE(view->Model());
    }
    // The models outlive their views. A handler left behind would add up here with each round and
    // call a view that serves another model.
    for (auto& model : models) EXPECT_EQ(model->Events->BreakEvent.Count(), 0);

    auto again = Spawn(*models[0]);
    auto& picture = again->GetChildTransform();
    EXPECT_EQ(picture->LocalRotation(), engine::Quaternion());
    EXPECT_EQ(picture->LocalScale(), Vector3(1, 1, 1));
    EXPECT_EQ(again->GetSpriteSortingLayer(), "GamePiece");
    EXPECT_EQ(again->GetSpriteRenderer()->Image()->Name(), "Blue");
    // A slide left over from the earlier use would carry the piece towards (3, 3) within this
    // second.
    engine::RunSeconds(1);
    EXPECT_EQ(again->Object().Position(), Vector3());

    // The sorting layer of an attachment depends on where it came from. The piece is despawned
    // before the second call, so that call also shows that the layer isn't kept from the first.
    auto layerOfPaw = [&](bool fromRainbow) {
        auto piece = Spawn(*models[1]);
        piece->AddAttachment(BlockModel::BlockModifier::METER, fromRainbow);
        auto layer = piece->Attachment()->Object().Find<engine::Sprite>()->SortingLayer();
        piece->DespawnBlock();
        return layer;
    };
    EXPECT_EQ(layerOfPaw(true), "Booster");
    EXPECT_EQ(layerOfPaw(false), "GamePiece");
}

TEST_F(PiecesTest, LayersGoWhenTheirHitsShow) {
    Show(DrawnBoard("rgb gbr brg"));
    auto* tile = board->GetTile(1, 1);
    tile->AddBlock(NewBlock("box_3"));
    view->PopulateBoard();
    Ref<LayeredBlockView> box = dynamic_cast<LayeredBlockView*>(ViewAt(1, 1, TileModel::STATIONARY_LAYER).Get());
    ASSERT_TRUE(box);
    auto picture = [&] { return box->GetSpriteRenderer()->Image()->Name(); };
    EXPECT_EQ(picture(), "Crate3");
    auto block = box->Model();
    // The hit dealt first is due last. The picture follows the delays: after 0.15 seconds only the
    // second hit shows, as Crate2, and after 0.45 seconds both do, as Crate1.
    block->Break(0.4f, false);
    block->Break(0.1f, false);
    engine::RunSeconds(0.15f);
    EXPECT_EQ(picture(), "Crate2");
    engine::RunSeconds(0.3f);
    EXPECT_EQ(picture(), "Crate1");

    // An animal finishes it with a single hit.
    static_cast<LayeredBlockModel&>(*block).Breaks = 3;
    BlockModel animal(BlockColors::NONE, BlockTypes::HIPPO);
    tile->AddBlock(NewBlock("flan_3"));
    view->PopulateBoard();
    auto flan = ViewAt(1, 1);
    ASSERT_TRUE(flan);
    // The source decides how much one hit does: with an animal as source, the flan is gone
    // although its name asks for three layers. The animal is a local that outlives the seconds run
    // below.
    tile->Break(0.1f, {.source = &animal});
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(flan->Object().ActiveInTree());
}

TEST_F(PiecesTest, AnAnimalIsSeenOnceAndCoversWhatStoodThere) {
    Show(DrawnBoard("rgbr gbrg brgb rgbr"));
    // Both boxes stand on cells that the animal will cover, so their views have to go when it
    // arrives.
    for (int x : {1, 2}) board->GetTile(x, 1)->AddBlock(NewBlock("box_2"));
    view->PopulateBoard();
    auto hippo = std::dynamic_pointer_cast<LargeObstacleModel>(NewBlock("hippo"));
    hippo->BoardPos = {1, 1};
    hippo->SetFacing(Direction::DOWN);
    board->LargeObstacles.AddLargeObstacleAt(1, 1, hippo, true);
    view->PopulateBoard();
    int seen = 0;
    // The whole scene is searched rather than one cell. This finds boxes left behind as well as an
    // animal shown once for every cell it covers.
    for (auto& shown : engine::FindComponents<BlockView>())
        if (shown->Model()->TileLayer == TileModel::STATIONARY_LAYER) seen++;
    EXPECT_EQ(seen, 1);
    auto shown = ViewAt(1, 1, TileModel::STATIONARY_LAYER);
    ASSERT_TRUE(shown);
    // Half a cell in both directions is the middle of a square of two by two cells, counted from
    // the centre of its lowest corner cell.
    EXPECT_EQ(shown->Object().LocalPosition(), Vector3(0.5f, 0.5f, 0));
}

TEST_F(PiecesTest, TwoBreakersThatFlyToOneCellAreSeenAsOne) {
    Show(DrawnBoard("rgb gbr"));
    auto* tile = board->GetTile(1, 1);
    auto cell = view->GetTile(1, 1, true);
    auto count = [&] { return cell->Object().FindAllBelow<BlockView>().size(); };
    // The cell's views are counted before anything arrives, so the test needn't know how many
    // belong to it at rest.
    auto before = count();
    for (int i = 0; i < 2; i++) {
        tile->AddBlock(NewBlock("any_row_breaker"));
        tile->Events.Invoke(&TileEvents::SpawnBlockFromFlyingBonusEvent, 1.f);
        // The second breaker sets out 0.3 seconds after the first, with the same flight value of
        // 1, so the two overlap.
        engine::RunSeconds(0.3f);
    }
    engine::RunSeconds(2);
    EXPECT_EQ(count(), before);
}

// It reaches as far as it clears, and on the cell to which a rocket carried it.
TEST_F(PiecesTest, ARowBreakerBlastsOnceWhereItIsDue) {
    Show(DrawnBoard("rgbrgbrgb gbrgbrgbr brgbrgbrg"));
    // The metal rock, three cells to the left of the breaker, stops the beam on that side. The
    // right side is free up to the edge of the board at x = 8.
    board->GetTile(1, 1)->AddBlock(NewBlock("metal_rock_1"));
    board->GetTile(4, 1)->AddBlock(NewBlock("any_row_breaker"));
    view->PopulateBoard();
    auto beams = [] { return engine::FindComponents<LineEffectController>(); };
    board->GetTile(4, 1)->SwappableBlock()->Keep()->Break(0.3f, false);
    // The blast is due after 0.3 seconds: there is nothing to see at 0.28 and one beam at 0.33.
    engine::RunSeconds(0.28f);
    EXPECT_EQ(beams().size(), 0u);
    engine::RunSeconds(0.05f);
    ASSERT_EQ(beams().size(), 1u);
    Vector3 place = beams()[0]->Object().Position();
    EXPECT_EQ(Vector2(place.x, place.y), Vector2(4, 1));
    int lit = 0;
    for (auto& effect : engine::FindComponents<EffectController>()) {
        Vector3 there = effect->Object().Position();
        lit += effect->Object().Name().starts_with("Highlight") && Vector2(there.x, there.y) == Vector2(4, 1);
    }
    EXPECT_EQ(lit, 1);
    // Both limits start at the wrong end, so the first head seen replaces them. The loop tests
    // that a beam is left before each use of beams()[0], and either head may be missing by then.
    float left = 9, right = 0;
    for (int frame = 0; frame < 30 && !beams().empty(); frame++, engine::RunFrames(1))
        for (auto& head : {beams()[0]->UpHead, beams()[0]->DownHead})
            if (head) {
                left = std::min(left, head->Position().x);
                right = std::max(right, head->Position().x);
            }
    EXPECT_NEAR(left, 1, 0.6f);
    EXPECT_GT(right, 8);
    engine::RunSeconds(2);

    board->GetTile(0, 0)->AddBlock(NewBlock("any_row_breaker"));
    view->PopulateBoard();
    auto carried = board->GetTile(0, 0)->SwappableBlock()->Keep();
    carried->Break(0, true);
    // The break on the breaker's own cell must not blast there. The beam is due 1.3 seconds after
    // this call, at the cell it is carried to.
    carried->BreakAsButterflyCombo(board->GetTile(4, 2), board.get(), 1.3f);
    engine::RunSeconds(0.1f);
    // The view shows another piece by now.
    board->GetTile(8, 0)->AddBlock(NewBlock("any_row_breaker"));
    view->PopulateBoard();
    // Together with the 0.1 seconds above this makes 1.25, just short of 1.3. The next tenth
    // passes the mark, and the beam must then be at (4, 2), not where either breaker was placed.
    engine::RunSeconds(1.15f);
    EXPECT_EQ(beams().size(), 0u);
    engine::RunSeconds(0.1f);
    ASSERT_EQ(beams().size(), 1u);
    place = beams()[0]->Object().Position();
    EXPECT_EQ(Vector2(place.x, place.y), Vector2(4, 2));
}

// Nine sounds at once are only louder, and take the sources of all others.
TEST_F(PiecesTest, ManyPiecesAreOneSound) {
    engine::Instantiate("Prefabs/Audio");
    engine::RunFrames(1);
    engine::Audio->Recording = true;
    std::vector<BlockPtr> models;
    const Vector2 path[] = {{0, 1}, {0, 0}};
    for (int i = 0; i < 9; i++) {
        models.push_back(NewBlock("red"));
        Spawn(*models.back())->FallTo({}, BoardUtil::GetGravity(), 0, 0, path, 0);
    }
    engine::RunSeconds(0.5f);
    // The exchange takes the list and leaves an empty one, so the count below holds only sounds of
    // the bursts.
    EXPECT_EQ(std::exchange(engine::Audio->Played, {}).size(), 1u) << "they land";
    // The event is raised directly, without breaking the models, so all nine views hear of a burst
    // with the same delay.
    for (auto& model : models) model->Events.Invoke(&PieceEvents::BreakEvent, 0.1f);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(engine::Audio->Played.size(), 1u) << "they burst";
}

TEST_F(PiecesTest, MenusFindThePictureOfABlock) {
    using enum BlockTypes;
    struct Case {
        BlockTypes type;
        BlockColors color;
        const char* picture;
    };
    for (auto& [type, color, picture] :
         {Case{MATCH, BlockColors::RED, "Red"}, Case{ROCKET, BlockColors::BLUE, "BlueRocket"},
          Case{ROCKET, BlockColors::NONE, "AnyRocket"}, Case{MYSTERY_BOX, BlockColors::NONE, "Gift"},
          Case{ICE, BlockColors::NONE, "Ice3"}, Case{GOLD, BlockColors::NONE, "Egg"},
          Case{HIPPO, BlockColors::NONE, "Frog"}, Case{FRUIT_BASKET, BlockColors::NONE, "Fruit"},
          Case{MAGIC_HAT, BlockColors::NONE, "Parakeet"}}) {
        // A missing picture is compared as an empty name. The case then fails with a readable
        // message instead of reading through null, and the rest still run.
        auto found = BlockView::GetSpriteFromBlockTypeAndColor(type, color);
        EXPECT_EQ(found ? found->Name() : "", picture);
    }
    EXPECT_EQ(LevelEditorUtil::GetSpriteForBlockType("rocks_2")->Name(), "MossSides15");
    // The log is watched from here on, so the one line expected belongs to the unknown name.
    LogLines log;
    EXPECT_FALSE(LevelEditorUtil::GetSpriteForBlockType("clock"));
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Could not get sprite for block named: clock"});
}

// A cell that isn't played fades with all that stands on it, and comes back as it was.
TEST_F(PiecesTest, CellsFade) {
    auto drawn = DrawnBoard("rgb gbr brg");
    // This is set before the board is shown, so that the cell has a NoShuffleIcon that can fade
    // along with the piece.
    drawn->GetTile(1, 1)->CanShuffle = false;
    drawn->GetTile(1, 1)->AddBlock(NewBlock("any_rocket"));
    Show(drawn);
    auto tile = view->GetTile(1, 1, true);
    auto piece = tile->GetSwappableBlock();
    auto glow = piece->Object().FindBelow<engine::Emitter>();
    // The first round changes at once and the second over time. Both wait 0.4 seconds and must end
    // alike, and the second starts from what the first restored.
    for (bool animate : {false, true}) {
        tile->SetInactive(false, 0.25f, animate);
        engine::RunSeconds(0.4f);
        EXPECT_EQ(piece->GetAlpha(), 0.25f);
        EXPECT_EQ(tile->NoShuffleIcon->GetAlpha(), 0.25f);
        EXPECT_EQ(tile->MySpriteRenderer()->Alpha(), 1) << "the ground stays";
        // A glow isn't faded but switched off, and SetActive has to switch it on again.
        EXPECT_FALSE(glow->Object().ActiveInTree());
        tile->SetActive(animate);
        engine::RunSeconds(0.4f);
        EXPECT_EQ(piece->GetAlpha(), 1);
        EXPECT_EQ(tile->NoShuffleIcon->GetAlpha(), 1);
        EXPECT_TRUE(glow->Object().ActiveInTree());
    }
}

// Boards of several areas show one at a time, with all that glows on its pieces.
TEST_F(PiecesTest, NothingGlowsOutsideOfTheAreaInPlay) {
    auto rocket = NewBlock("any_rocket");
    InGameModel level;
    BoardUtil::SetInGameModel(level);
    for (int areas : {1, 2}) {
        // The number of areas is set before the piece is spawned, since the masks are checked
        // right after. The second round may get the pooled piece of the first, whose masks must
        // then change from None to Inside.
        level.TotalFocalPoints = areas;
        auto mode = areas > 1 ? engine::MaskMode::Inside : engine::MaskMode::None;
        auto piece = Spawn(*rocket);
        auto glows = piece->Object().FindAllBelow<engine::Emitter>();
        // Without this check a piece with no emitters would pass the loop below unnoticed.
        EXPECT_GT(glows.size(), 0u);
        for (auto& glow : glows) EXPECT_EQ(glow->Masks(), mode);
        EXPECT_EQ(piece->GetSpriteRenderer()->Masks(), mode);
        piece->DespawnBlock();
    }
}

TEST_F(PiecesTest, EveryBlockHasAView) {
    for (auto& path : engine::Resources->Paths("Blocks")) {
        // Resources are loaded by their path without the ending, while the parser is given the
        // full path. The top-level keys of each file are the names of blocks.
        auto file =
            engine::Json::Parse(engine::Resources->Load<engine::Text>(path.substr(0, path.rfind('.')))->Content, path);
        for (auto& name : file.keys) {
            auto block = NewBlock(name);
            // A name that yields no block ends up as a null view, so it is reported by the
            // assertion below like a block without a template.
            auto made = block ? manager->SpawnGameObjectWithModel(*block) : nullptr;
            auto shown = made ? made->Find<BlockView>() : nullptr;
            ASSERT_TRUE(shown) << name
                               << " is invisible: content/Board/GameResources.template lists no view of that name";
            EXPECT_FALSE(shown->SpritesFromAtlas.empty()) << name;
        }
    }
}
}
