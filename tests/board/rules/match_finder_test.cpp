/*
 * Checks how the finder groups equal pieces into matches, what a match earns and which moves it
 * considers. Small drawn boards with exact texts from Matches cover shapes and places. Two tests
 * on random boards hold the quick ways, AnyMove and MakesPlainThree, against a slower full search.
 * Those two work on the finder's grid, a picture of the board in which pieces are swapped on trial
 * and swapped back, so the order of swap, question and swap back matters.
 */
#include "board/model/board_config.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/hints/hint.h"
#include "board/rules/turn/match_finder.h"
#include "gs/data/format.h"
#include "tests/support/drawn_board.h"
#include <set>

class MatchFinderTest : public BoardTest {
protected:
    // Every match with the number of its pieces and what it earns: "MATCH_4_ROW 4 any_column_breaker (2, 0)".
    static std::string Matches(const BoardModel& board) {
        std::string text;
        MatchFinder finder;
        for (auto& combo : finder.GetAllMatchesOnBoard(board)) {
            if (!text.empty()) text += ", ";
            text += std::string(engine::NameOf(combo->type)) + " " + std::to_string(combo->matches.size());
            // A plain three earns nothing, so its text ends with the number of pieces.
            if (combo->type == MatchCombo::MatchTypes::MATCH_3) continue;
            auto earned = MatchFinder::BlockFromCombo(*combo);
            // Longer matches may earn nothing as well, when none of their pieces gives a place;
            // the result is then null.
            text +=
                earned ? gs::data::Format(" {0} ({1}, {2})", earned->ToString(), earned->X(), earned->Y()) : " nothing";
        }
        return text;
    }
};

TEST_F(MatchFinderTest, ShapesAndWhatTheyEarn) {
    // Rows are drawn from the top, so the last one has y = 0. A capital letter marks the piece
    // that moved last, and the earned piece comes there: rrRr gives (2, 0). Four in a row earn a
    // column breaker, four in a column a row breaker.
    struct {
        // Without squares the matches are the same where it is left out.
        std::string_view drawing, matches, withoutSquares = {};
    } cases[] = {
        {"rr.r .r..", ""},
        {"r.r.r .r.r.", ""},
        {"bbrRrbb", "MATCH_3 3"},
        {"rrRr", "MATCH_4_ROW 4 any_column_breaker (2, 0)"},
        {"r R r r", "MATCH_4_COLUMN 4 any_row_breaker (0, 2)"},
        {"Rr rr", "MATCH_4_SQUARE 4 any_rocket (0, 1)", ""},
        {"r* rr", ""},
        {"rrr rrR", "MATCH_4_SQUARE 6 any_rocket (2, 0)", "MATCH_3 6"},
        {"rr rR rr", "MATCH_4_SQUARE 6 any_rocket (1, 1)", "MATCH_3 6"},
        {"rrr.. ..rrR", "MATCH_3 6"},
        {"r.. r.. rRr", "MATCH_L 5 any_bomb_breaker (1, 0)"},
        {".r. .r. rRr", "MATCH_T 5 any_bomb_breaker (1, 0)"},
        {".r. rRr .r.", "MATCH_T 5 any_bomb_breaker (1, 1)"},
        {"r... r... rRrr", "MATCH_L 6 any_bomb_breaker (1, 0)"},
        {"rrRrr", "MATCH_5 5 rainbow (2, 0)"},
        {"rrRrrr", "MATCH_6_7 6 rainbow (2, 0)", "MATCH_5 6 rainbow (2, 0)"},
        {"rrRrr ..r.. ..r..", "MATCH_6_7 7 rainbow (2, 2)", "MATCH_5 7 rainbow (2, 2)"},
        {"r.... r.... Rrrrr", "MATCH_5 7 rainbow (0, 0)"},
        // All have moved at the same time, so the first piece counts.
        {"rrrr", "MATCH_4_ROW 4 any_column_breaker (0, 0)"},
        {"rr.. rrRr", "MATCH_4_ROW 6 any_column_breaker (2, 0)", "MATCH_4_ROW 4 any_column_breaker (2, 0)"},
        {"rrrb gggb yyyb", "MATCH_3 3, MATCH_3 3, MATCH_3 3, MATCH_3 3"},
    };
    for (auto& [drawing, matches, withoutSquares] : cases) {
        auto board = DrawnBoard(drawing);
        // The switch for squares lies in the shared BoardConfig, so it is set before each search
        // and does not depend on the case before.
        BoardConfig::instance().Match4 = true;
        EXPECT_EQ(Matches(*board), matches) << drawing;
        BoardConfig::instance().Match4 = false;
        // A view that was left out has null data, while an empty text has not. That keeps "same as
        // with squares" apart from "no match at all".
        EXPECT_EQ(Matches(*board), withoutSquares.data() ? withoutSquares : matches) << drawing << " without squares";
    }
}

// It looks closer only where a match can be. Whoever tries each pair of neighbours finds no more.
TEST_F(MatchFinderTest, NoMoveThatMatchesIsLeftOut) {
    int matches = 0;
    for (int seed = 1; seed <= 300; seed++) {
        engine::Random->Seed(std::uint64_t(seed));
        BoardModel board(7, 6);
        board.ForAllTiles([](TileModel& tile) {
            tile.AddBlock(std::make_shared<BlockModel>(BlockColors(engine::Random->Range(0, 4)), BlockTypes::MATCH));
            float share = engine::Random->Share();
            // One share decides about all covers: below 0.05 a cage, from there to 0.1 a vine,
            // above 0.95 a web builder. So no piece gets two.
            if (share < 0.1f) tile.AddBlock(NewBlock(share < 0.05f ? "cage_1" : "vine"));
            if (share > 0.95f) tile.AddBlock(NewBlock("web_builder"));
        });
        MatchFinder finder;
        // The grid is the finder's own, taken by reference, so HasMatch sees the swaps that are
        // made in it.
        auto& grid = finder.LookAt(board);
        std::set<std::pair<int, int>> tried;
        // Returning false asks for the next move, so all candidates are collected. minmax puts the
        // smaller cell first, which is also the order of the pairs looked up below.
        finder.AnyMove([&](int from, int to, bool) {
            tried.insert(std::minmax({from, to}));
            return false;
        });
        board.ForAllTiles([&](TileModel& tile) {
            // Looking only one cell and one row further meets each pair of neighbours once.
            for (int from = grid.CellAt(tile.BoardPos); int to : {from + 1, from + grid.Row()}) {
                if (!grid.SimpleSwap(from, to)) continue;
                bool isMatch = finder.HasMatch(from) || finder.HasMatch(to);
                // The second swap undoes the first. Without it the following pairs would be tried
                // on a changed grid.
                grid.SimpleSwap(from, to);
                matches += isMatch;
                // This goes one way only: AnyMove may offer moves that match nothing, but has to
                // offer each one that does.
                EXPECT_TRUE(!isMatch || tried.contains({from, to})) << seed << " " << tile.ToString();
            }
        });
    }
    // Makes sure that the check above had enough matches to look at.
    EXPECT_GT(matches, 1000);
}

// Hints rely on it for most moves, and look closer only at the others.
TEST_F(MatchFinderTest, WhatMakesAPlainThreeEarnsNothing) {
    int plain = 0, others = 0;
    for (int seed = 1; seed <= 200; seed++) {
        engine::Random->Seed(std::uint64_t(seed));
        BoardModel board(7, 6);
        board.ForAllTiles([](TileModel& tile) {
            float share = engine::Random->Share();
            // About a tenth become shoes and a tenth row breakers; the rest are plain pieces. All
            // are still without a colour here.
            tile.AddBlock(NewBlock(share < 0.1f ? "any_shoe" : share < 0.2f ? "any_row_breaker" : "any"));
            // A piece that comes under it matches no more.
            if (share > 0.97f) tile.AddBlock(NewBlock("web_builder"));
        });
        using enum BlockColors;
        board.StartingColors.ReplaceAnyBlocks({{RED, 1}, {BLUE, 1}, {GREEN, 1}, {YELLOW, 1}});
        MatchFinder finder;
        auto& grid = finder.LookAt(board);
        finder.AnyMove([&](int from, int to, bool canMatch) {
            if (!canMatch) return false;
            grid.SimpleSwap(from, to);
            auto* match = finder.GetMatch(finder.GetConnectedObjects(to));
            // The full way goes from the connected pieces to the match and its priority as a hint.
            // Without a match the pointer is null, and the move counts among the others.
            bool isLeast = match && Hint::PriorityOf(match->type, match->pieces) == Hint::RANDOM_MATCH;
            // Asked while the pieces are still swapped, for the cell the piece has moved to.
            EXPECT_EQ(finder.MakesPlainThree(to), isLeast) << seed << ": " << from << " to " << to;
            (isLeast ? plain : others)++;
            // AnyMove goes on with the same grid, so it has to be as before when the callback
            // returns.
            grid.SimpleSwap(from, to);
            return false;
        });
    }
    // Both answers have to occur often, or a function that always gives the same one could pass.
    EXPECT_GT(plain, 500);
    EXPECT_GT(others, 200);
}

TEST_F(MatchFinderTest, WhatTakesNoPart) {
    auto board = DrawnBoard("rrrrr rrrrr");
    // The blanket lies over the fifth of a row, which neither joins the other four nor is found again.
    board->GetTile(4, 0)->SetBlanket(true);
    // The bound is left out of the area, so 1 means that only row 0 is played.
    board->ActiveMaxY = 1;
    EXPECT_EQ(Matches(*board), "MATCH_4_ROW 4 any_column_breaker (0, 0)");
    // Without (1, 0) the row falls into one piece and a pair, too few for a match.
    board->GetTile(1, 0)->SwappableBlock()->SetMatchable(false);
    EXPECT_EQ(Matches(*board), "");
    // With LastMove at 0 for the whole row no piece gives a place, so the four still match but
    // earn nothing.
    for (int x = 0; x < 5; x++) board->GetTile(x, 0)->SwappableBlock()->LastMove = 0;
    board->GetTile(1, 0)->SwappableBlock()->SetMatchable(true);
    EXPECT_EQ(Matches(*board), "MATCH_4_ROW 4 nothing");
    EXPECT_TRUE(MatchFinder().MatchExists(*board));
    // A null piece is allowed and has no match.
    EXPECT_FALSE(MatchFinder().BlockHasMatch(*board, nullptr));
}

// A chest stays where it is, and a gift leaves its own piece there. Another piece of the match makes room.
TEST_F(MatchFinderTest, ChestsAndGiftsKeepTheirPlace) {
    for (auto name : {"red_wildbox", "red_mystery_box"}) {
        SCOPED_TRACE(name);
        auto board = DrawnBoard("rr.r");
        auto put = [&](int x) {
            auto box = NewBlock(name);
            // The box has moved later than the others, so the earned piece would come to it if its
            // place could be used.
            box->LastMove = 100;
            board->GetTile(x, 0)->AddBlock(box);
        };
        put(2);
        EXPECT_EQ(Matches(*board), "MATCH_4_ROW 4 any_column_breaker (0, 0)");
        put(0);
        EXPECT_EQ(Matches(*board), "MATCH_4_ROW 4 any_column_breaker (1, 0)");
        board->GetTile(1, 0)->AddBlock(NewBlock("cage_1"));
        EXPECT_EQ(Matches(*board), "MATCH_4_ROW 4 any_column_breaker (3, 0)") << "not from the cage";
        // Now boxes lie on all four cells, so the match remains but there is no place for what it
        // would earn.
        put(1);
        put(3);
        EXPECT_EQ(Matches(*board), "MATCH_4_ROW 4 nothing");
    }
}

TEST_F(MatchFinderTest, KindsThatActTogether) {
    using enum BlockTypes;
    // A rainbow acts with a plain piece, a shoe or another rainbow, but not with a drop. A rocket
    // acts with a bomb, while beside a shoe it does not.
    struct {
        BlockTypes a, b;
        bool special;
    } cases[] = {{RAINBOW, MATCH, true},       {SHOE, RAINBOW, true},        {RAINBOW, RAINBOW, true},
                 {ROCKET, BOMB_BREAKER, true}, {MATCH, MATCH, false},        {ROCKET, SHOE, false},
                 {RAINBOW, DROP, false},       {BOMB_BREAKER, MATCH, false}, {X_BREAKER, WILDBOX, false}};
    for (auto& [a, b, special] : cases) {
        EXPECT_EQ(MatchFinder::IsSpecialMatch(a, b), special) << engine::NameOf(a) << " " << engine::NameOf(b);
        // The order of the two must not matter, since either piece can be the one that is moved.
        EXPECT_EQ(MatchFinder::IsSpecialMatch(b, a), special);
    }
}
