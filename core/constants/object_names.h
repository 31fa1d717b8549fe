/*
 * Keeps the names by which scene objects, locators and menu parts are looked up as strings, so
 * that a name changed in a scene or model has to be changed here by hand, as the compiler can't
 * notice the difference.
 */
#pragma once

// Objects that code finds by name or tag: roots and cameras of the scene, places on a figure, parts of menus and of the
// level editor.

namespace GameConst {
// The top panel has two names, this one for portrait and the next for landscape, so code that
// handles the panel has to choose between them or cover both.
constexpr auto UO_INGAMETOPPANEL = "InGamePortrait";
constexpr auto UO_INGAMETOPPANEL_LANDSCAPE = "InGameLandscape";
constexpr auto UO_COMMONROOT = "CommonRoot";
constexpr auto UO_GAMEROOT = "GameRoot";
constexpr auto UO_BOARDROOT = "BoardRoot";
constexpr auto UO_BOARDVIEW = "InGameView";
constexpr auto UO_BOARDROOT_TEMP = "BoardRoot_Temp";
constexpr auto UO_GOALHELPER = "GoalHelper";
constexpr auto UO_GAMEBOARD = "Board";
constexpr auto UO_WORLDCAMERA = "WorldCamera";
constexpr auto UO_UICAMERA = "UICamera";
constexpr auto UO_WORLDCAMERA_DIMMER = "WorldCamDimmer";
constexpr auto UO_WORLD_CHARACTER_LIGHTRIG = "World_Character_LightRig";
constexpr auto UO_WORLD_ENVIRONMENT_LIGHTRIG = "World_Environment_LightRig";
constexpr auto UO_WORLDUICAMERA = "WorldUICamera";
constexpr auto UO_BOARDLIGHTRIG = "BoardLightRig";
constexpr auto UO_BOARDCAMERA = "BoardCamera";
// The text says Background, not BackBoard. It names a camera, while UO_BoardBackground below names
// another object.
constexpr auto UO_BACKBOARDCAMERA = "BackgroundCamera";
constexpr auto UO_DEBUGOBJ = "PointObject";
constexpr auto UO_SCENECAMERA = "SceneCam";
constexpr auto UO_BoardBackground = "BoardBackground";
constexpr auto UO_BoardCameraMove = "BoardCameraLocal";
constexpr auto WORLD_ROOT_OBJECT = "WorldRoot";
constexpr auto TITLE_SCREEN = "TitleScreen";
constexpr auto BLACK_SCREEN = "BlackScreen";
constexpr auto EDITOR_SCALING_PANEL = "ScalingPanel";
constexpr auto EDITOR_CAMERA = "Main Camera";
// Starts with a small letter, as shoesPanel does, while PlacePanel and LevelEditorMainPanel start
// with a capital. Copy the letters exactly.
constexpr auto EDITOR_LOOT_PANEL = "lootPanel";
constexpr auto EDITOR_MAIN_PANEL = "LevelEditorMainPanel";
constexpr auto EDITOR_BLOCK_SELECTOR = "BlockSelector";
constexpr auto EDITOR_PLACE_PANEL = "PlacePanel";
constexpr auto EDITOR_SHOES_PANEL = "shoesPanel";
constexpr auto EDITOR_SPDROP_MAXONBOARD = "MaxOnBoardInput";
constexpr auto EDITOR_SPDROP_TOTALDROP = "TotalDrops";
constexpr auto FTUE_CAMERA = "FTUECamera";
constexpr auto LEVEL_1_MOVES_FTUE = "basic_match_moves";
// Only the beginning of a name: a locator's own ending has to follow it, so an exact search for
// this text alone doesn't find a longer name.
constexpr auto RAINBOW_TENDRIL_LOCATOR_PREFIX = "tendrilLocator";
constexpr auto OBJ_GLOBALMAP = "TestMap_Aerial";
constexpr auto TIMER_TEXT_LABEL = "timerText";
constexpr auto COCOON_TEXT = "cocoonLayerText";
constexpr auto SCORE_TEXT_LABEL = "scoreText";
constexpr auto TAG_SPAWN_ENTRY_TYPE = "SpawnEntryType";
constexpr auto TAG_NUMBER_TEXT = "NumberTextAttachment";
// The same text as WORLD_ROOT_OBJECT, but meant as a tag and not as an object's name. Changing one
// leaves the other as it was.
constexpr auto TAG_WORLD_ROOT = "WorldRoot";
constexpr auto ACCESSORY_LOCATOR = "hat_locator";
constexpr auto HEAD_LOCATOR = "head";
constexpr auto SPINE_LOCATOR = "spine_2";
constexpr auto ROOT_LOCATOR = "root";
constexpr auto SHADOW_PLANE = "Shadow_Plane";
constexpr auto EGG_GEO = "egg";
constexpr auto BAMBOO_GEO = "bamboo";
constexpr auto ENVELOPE_GEO = "Envelope";
constexpr auto HEART_GEO = "heart_geo";
constexpr auto WOOD_GEO = "wood_geo";
constexpr auto RoarburstCooldownTimer = "RoarburstCooldownTimer";
// This and the next are endings with their own hyphen: put after "abc" it gives "abc-UpPos".
constexpr auto TASK_UPGRADE_POSITION = "-UpPos";
constexpr auto TASK_LEAF_POSITION = "-LeafPos";
}
