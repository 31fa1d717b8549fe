/*
 * Follows pictures from their files to pixels and sprite corners. Some tests write files into a
 * content folder and load them by name without the ending, to check what is read from their heads.
 * Others build drawings straight from SVG text and compare the pixels of two drawings that should,
 * or should not, look the same. The last ones cut pictures out of textures and check the geometry
 * that a sprite makes of size, pivot and flips.
 */
#include "engine/render/draw_list.h"
#include "engine/render/drawing.h"
#include "engine/render/picture.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

namespace {
using PictureTest = ContentFolderTest;
}

// All that layout and game code ask of a picture is known without drawing it.
TEST_F(PictureTest, HeadsAreRead) {
    // The defaults are what a file without data of its own must give: the pivot in the middle and
    // no border.
    struct Case {
        const char *file, *bytes;
        Vector2 size, pivot{0.5f, 0.5f};
        Vector4 border{};
    };
    // The view box gives the size where width and height are missing, and stroke-width must not be
    // taken for a width. A single border number counts for all four sides.
    Case cases[] = {
        {"Plain.svg",
         R"(<?xml version="1.0"?><!-- art --><svg xmlns="x" width="120px" height="80"><rect/></svg>)",
         {120, 80}},
        {"Box.svg", R"(<svg viewBox="0 0 12.5,8" stroke-width="3"/>)", {12.5f, 8}},
        {"Panel.svg",
         "<svg\n\twidth='60'\n\theight='40'\n\tdata-pivot='0.5 0'\n\tdata-border='24'>",
         {60, 40},
         {0.5f, 0},
         {24, 24, 24, 24}},
        {"Ribbon.svg", R"(<svg width="60" height="40" data-border="1 2 3 4"/>)", {60, 40}, {0.5f, 0.5f}, {1, 2, 3, 4}},
    };
    for (auto& [file, bytes, size, pivot, border] : cases) Write(std::string("Art/") + file, bytes);
    // The length is passed because the bytes contain zeros, which would end a plain string early.
    // Width and height are the last two groups of four, highest byte first: 0 0 1 0 is 256, and 0
    // 0 0 0x80 is 128.
    Write("Art/Photo.png", std::string_view("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\1\0\0\0\0\x80", 24));
    // The first segment, 4 bytes long with its length field, has to be skipped to reach the one
    // with the size. There the height comes before the width: 0x20 is 32 high, 0x30 is 48 wide.
    Write("Art/Photo2.jpg", std::string_view("\xff\xd8\xff\xe0\0\4ab\xff\xc0\0\x11\x08\0\x20\0\x30\3", 18));
    for (auto& [file, bytes, size, pivot, border] : cases) {
        std::string name(file, std::strlen(file) - 4);
        auto picture = Resources->Load<Picture>("Art/" + name);
        ASSERT_TRUE(picture) << file;
        EXPECT_EQ(picture->Name(), name);
        EXPECT_EQ(picture->Size(), size) << file;
        EXPECT_EQ(picture->Pivot(), pivot) << file;
        EXPECT_EQ(picture->Border(), border) << file;
        // Asking twice must give the same texture, not a second one.
        EXPECT_EQ(picture->InTexture(), picture->InTexture());
        EXPECT_EQ(picture->TextureRect(), (Rect{0, 0, 1, 1}));
    }
    EXPECT_EQ(Resources->Load<Picture>("Art/Photo")->Size(), (Vector2{256, 128}));
    EXPECT_EQ(Resources->Load<Picture>("Art/Photo2")->Size(), (Vector2{48, 32}));
    EXPECT_EQ(Logged(), "");
}

TEST_F(PictureTest, BrokenFilesAreNoPictures) {
    // Nothing at all, no size, sizes that are zero, negative, not finite or far too large, and
    // heads that are cut off: each must load as null.
    const char* broken[] = {"",
                            "text",
                            "<svg>",
                            "<svg width='0' height='10'/>",
                            "<svg width='-5' height='10'/>",
                            "<svg width='nan' height='inf'/>",
                            "<svg width='99999999' height='10'/>",
                            "\x89PNG",
                            "\xff\xd8\xff\xe0\xff\xff",
                            "<svg width='"};
    for (std::size_t i = 0; i < std::size(broken); i++) Write("Art/" + std::to_string(i) + ".svg", broken[i]);
    for (std::size_t i = 0; i < std::size(broken); i++)
        EXPECT_FALSE(Resources->Load<Picture>("Art/" + std::to_string(i))) << broken[i];
}

// A file that the build left unfinished hides nothing.
TEST_F(PictureTest, WhatTheBuildHasDrawnShowsAtThatSize) {
    auto art = [](const char* color) {
        return R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="4" data-drawn="ahead"><rect width="8" height="4" fill=")" +
               std::string(color) + "\"/></svg>";
    };
    Drawing red(art("red"), "red"), blue(art("blue"), "blue");
    auto drawn = red.Draw(8, 4).rgba;
    // The pixels for 8 x 4 now lie in a file at this path, and drawing at that size must not look
    // different for it.
    std::string ahead = red.DrawAhead(8, 4);
    EXPECT_EQ(red.Draw(8, 4).rgba, drawn);
    // With blue's pixels in red's file, red comes out blue at 8 x 4, which proves that the file is
    // used. At 16 x 8 there is no such file, so red is drawn from its own shapes.
    Files->Copy(blue.DrawAhead(8, 4), ahead);
    EXPECT_EQ(red.Draw(8, 4).rgba, blue.Draw(8, 4).rgba);
    EXPECT_NE(red.Draw(16, 8).rgba, blue.Draw(16, 8).rgba);
    Files->Write(ahead, "x");
    EXPECT_EQ(red.Draw(8, 4).rgba, drawn);
}

// Widths and heights are rounded each by itself, so a size seldom has exactly the picture's shape.
TEST_F(PictureTest, FillsEverySize) {
    Drawing wide(
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="48" height="24"><rect width="48" height="24" fill="red"/></svg>)",
        "wide");
    // The shape is 2 to 1; 61 x 30 is a little too wide for it and 59 x 30 a little too narrow.
    for (auto [width, height] : {std::pair(48, 24), {61, 30}, {59, 30}, {1, 1}, {97, 48}}) {
        Pixels drawn = wide.Draw(width, height);
        ASSERT_EQ(drawn.rgba.size(), std::size_t(width * height * 4)) << width;
        // The last byte is the alpha of the bottom right pixel, the first to stay empty if the
        // drawing fell short of the size.
        EXPECT_GT(drawn.rgba.back(), 100) << width;
    }
}

// Drawing programs write either form.
TEST_F(PictureTest, EndsOfGradientsMayBeShares) {
    auto draw = [](const std::string& gradient, const std::string& shape) {
        // The first word is the tag's name, needed again to close the element.
        std::string kind = gradient.substr(0, gradient.find(' '));
        std::string svg = R"(<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><)" + gradient +
                          R"( id="fill"><stop offset="0" stop-color="red"/><stop offset="1" stop-color="blue"/></)" +
                          kind + ">" + shape + "</svg>";
        return Drawing(svg, gradient).Draw(40, 40).rgba;
    };
    std::string square = R"-(<rect x="10" y="10" width="20" height="20" fill="url(#fill)"/>)-";
    struct {
        const char *shares, *percent;
    } cases[] = {
        {R"(linearGradient x1="0" y1="0" x2="0" y2="1")", R"(linearGradient x1="0%" y1="0%" x2="0%" y2="100%")"},
        {R"(radialGradient gradientUnits="objectBoundingBox" cx="0.5" cy=".5" r="0.5")",
         R"(radialGradient cx="50%" cy="50%" r="50%")"}};
    for (auto& [shares, percent] : cases) EXPECT_EQ(draw(shares, square), draw(percent, square)) << shares;
    // Measured in the picture's units this gradient ends at y = 1, so the square from 10 to 30
    // lies wholly beyond it and gets one colour.
    auto inPixels = draw(R"(linearGradient gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="0" y2="1")", square);
    EXPECT_NE(inPixels, draw(cases[0].percent, square)) << "these are no shares";
}

TEST_F(PictureTest, AGroupOfShapesCanBeLeftOut) {
    auto head = [](const std::string& hat) {
        return R"(<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"><g><rect width="20" height="9"/></g>)" +
               hat + R"(<g><rect y="15" width="20" height="5" fill="blue"/></g></svg>)";
    };
    // The hat holds a group of its own. Cutting at the first closing tag would leave the 4 x 20
    // bar behind.
    Drawing whole(
        head(R"(<g id="Hat"><g><rect width="9" height="9" fill="red"/></g><rect width="4" height="20"/></g>)"),
        "whole");
    Drawing bare(head(""), "bare");
    EXPECT_NE(whole.Draw(20, 20).rgba, bare.Draw(20, 20).rgba);
    ASSERT_TRUE(whole.Without("Hat"));
    EXPECT_EQ(whole.Without("Hat")->Draw(20, 20).rgba, bare.Draw(20, 20).rgba);
    // Only the whole id counts, not its beginning. A group that is never closed can't be left out
    // either.
    EXPECT_FALSE(whole.Without("Ha"));
    EXPECT_FALSE(Drawing(R"(<svg width="9" height="9"><g id="Hat"><g></g>)", "cut off").Without("Hat"));
}

// Its pivot stays where its object is, also when it is flipped or stretched.
TEST_F(PictureTest, ASpriteTurnsOverAroundItsPivot) {
    auto sprite = Make("sprite")->Add<Sprite>();
    sprite->Object().SetPosition({5, 5});
    // At 100 pixels a unit this is 1 wide and 2 high, with the pivot a quarter from the left at
    // the bottom. So the left edge is at 5 - 0.25 = 4.75, and flipped at 5 - 0.75 = 4.25.
    sprite->SetImage(Picture::From(Texture::FromPixels(1, 1, {0, 0, 0, 0}), {0, 0, 100, 200}, {0.25f, 0}));
    // An empty size keeps the picture's own. Stretched to 4 x 4 and flipped both ways, the low
    // corner is at 5 - 3 = 2 and 5 - 4 = 1.
    for (auto [flipX, flipY, size, corner] : {std::tuple(false, false, Vector2(), Vector2{4.75f, 5}),
                                              {true, false, {}, {4.25f, 5}},
                                              {false, true, {}, {4.75f, 3}},
                                              {true, true, {4, 4}, {2, 1}}}) {
        sprite->FlipX = flipX;
        sprite->FlipY = flipY;
        sprite->Size = size;
        DrawList list;
        list.Begin(nullptr, {}, {0, 0, 9, 9});
        sprite->Paint(list);
        Vector2 low{99, 99};
        for (auto& vertex : list.vertices)
            low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
        EXPECT_EQ(low, corner) << flipX << flipY;
        // The bounds must agree with the painted corners, flips included.
        Bounds bounds = sprite->WorldBounds();
        EXPECT_EQ((bounds.center - bounds.size / 2).XY(), corner) << flipX << flipY;
    }
}

TEST_F(PictureTest, IsAPartOfATexture) {
    auto texture = Texture::FromPixels(8, 4, std::vector<std::uint8_t>(8 * 4 * 4));
    auto part = Picture::From(texture, {2, 1, 4, 2}, {0, 1}, "part");
    EXPECT_EQ(part->Size(), (Vector2{4, 2}));
    EXPECT_EQ(part->Pivot(), (Vector2{0, 1}));
    // Shares of the 8 x 4 texture: 2/8, 1/4, 4/8 and 2/4.
    EXPECT_EQ(part->TextureRect(), (Rect{0.25f, 0.25f, 0.5f, 0.5f}));
    EXPECT_EQ(part->InTexture(), texture);
    EXPECT_FALSE(Picture::From(nullptr));
}
