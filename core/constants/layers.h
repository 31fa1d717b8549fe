/*
 * Collects layer names as plain strings in two groups, UL_ for object layers and SPRITE_LAYER_ for
 * sorting layers, so that a layer is chosen by a checked constant and not by a loose literal.
 */
#pragma once

// Object layers and sorting layers by name, as content/Layers.json lists them.

namespace GameConst {
constexpr auto UL_DEFAULT = "Default";
constexpr auto UL_WORLD = "World";
constexpr auto UL_WORLD_CHARACTER = "WorldCharacter";
constexpr auto UL_CUTSCENE = "Cutscene";
constexpr auto UL_CUTSCENE_ENVIRONMENT = "CutsceneEnvironment";
constexpr auto UL_WORLD_PREGAME = "WorldPregame";
constexpr auto UL_GATE = "Gate";
constexpr auto UL_GATE2 = "Gate2";
constexpr auto UL_BLUR = "BlurredBackground";
constexpr auto UL_BOARD = "Board";
constexpr auto UL_UI = "UI";
constexpr auto UL_ANIMAL_UI = "AnimalUI";
constexpr auto UL_FTUE = "FTUE";
constexpr auto UL_FTUE_CHARACTER = "FTUECharacter";
constexpr auto UL_EDITOR = "Editor";
// The same text as UL_WORLD, so both constants mean one layer: what is done to one holds for the
// other.
constexpr auto UL_SAFARI = "World";
constexpr auto UL_DIALOG_SCENE = "DialogScene";
constexpr auto UL_UI_RENDER_TO_TEXTURE = "UIRenderToTexture";
constexpr auto UL_BOARD_BACKGROUND = "BoardBackground";
constexpr auto UL_TOTEM = "Totem";
// The words stand in the other order than in the constant: FTUEWorld, not WorldFTUE.
constexpr auto UL_WORLD_FTUE = "FTUEWorld";
constexpr auto UL_CARD_CHEST = "CardChest";
constexpr auto UL_ANIMAL_RANK_UP = "AnimalRankUp";
constexpr auto UL_FOGMASK = "FogMask";
constexpr auto UL_ANIMALINTERACT = "AnimalInteract";
constexpr auto UL_WORLD_ONLY = "WorldOnly";
constexpr auto UL_POSTGAME = "Postgame";
constexpr auto UL_PETTINGDRIPS = "PettingDrips";
// Equal in text to UL_FTUE and SPRITE_LAYER_FTUE. Object layers and sorting layers are separate
// lists, so equal names don't make them one layer.
constexpr auto Layer_FTUE = "FTUE";
constexpr auto SPRITE_LAYER_DEFAULT = "Default";
constexpr auto SPRITE_LAYER_FTUE = "FTUE";
constexpr auto SPRITE_LAYER_BOOSTER = "Booster";
// The order of these lines ranks nothing, since the strings carry no position.
constexpr auto SPRITE_LAYER_FOREGROUND = "Foreground";
constexpr auto SPRITE_LAYER_FOREGROUND_2 = "Foreground2";
constexpr auto SPRITE_LAYER_GAMEPIECE_OVER = "GamePieceOver";
constexpr auto SPRITE_LAYER_GAMEPIECE = "GamePiece";
constexpr auto SPRITE_LAYER_GAMEPIECE_UNDER = "GamePieceUnder";
constexpr auto SPRITE_LAYER_GAMEPIECE_LAST = "GamePieceLast";
constexpr auto SPRITE_LAYER_BACKGROUND = "Background";
constexpr auto SPRITE_LAYER_ABOVE_FTUE = "AboveFTUE";
}
