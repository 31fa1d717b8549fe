/*
 * Fixes the words of reports as compile-time strings, so that callers share one spelling and a
 * mistyped constant fails to compile, which a mistyped literal would not.
 */
#pragma once

// What reports of use name: buttons, steps between levels, spans of time.

namespace GameConst {
// These constants are plain const char pointers. Comparing two of them with == compares addresses,
// not letters, so compare through std::string_view or strcmp.
constexpr auto Enter_Level_Node = "Enter_LevelNode";
constexpr auto Enter_PlayButton = "Enter_GreenPlayButton";
constexpr auto Open_TaskMenuButton = "Open_TaskMenuButton";
constexpr auto Open_SpiritChestButton = "Open_SpiritChestButton";
// The text begins with Enter_ although the constant begins with Open_. What a report carries is
// the text, so search for that and don't derive it from the constant's name.
constexpr auto Open_CollectionButton = "Enter_CollectionButton";
constexpr auto GoToParkButton = "GoToParkButton";
constexpr auto SettingsButton = "SettingsButton";
constexpr auto MessagesButton = "MessagesButton";
constexpr auto CustomizeButton = "CustomizeButton";
constexpr auto SocialPanel = "SocialPanel";
constexpr auto SupportButton = "SupportButton";
constexpr auto StoreButton = "StoreButton";
constexpr auto BinocularsButton = "BinocularsButton";
constexpr auto CLICK_FULLSCREEN_BUNDLE_PURCHASE = "FullscreenBundlePurchased";
constexpr auto CLICK_FULLSCREEN_BUNDLE_CLOSED = "FullscreenBundleClosed";
constexpr auto CLICK_FULLSCREEN_BUNDLE_OPENED = "FullscreenBundleOpened";
// This value and the five animal ones after it end in an underscore, so a suffix can be appended
// directly: adding "x" here gives "Click_World_Animal_x". The button words below are complete as
// they stand.
constexpr auto CLICK_WORLD_ANIMAL = "Click_World_Animal_";
constexpr auto CLICK_BOARD_ANIMAL = "Click_Board_Animal_";
constexpr auto CLICK_INTERACT_ANIMAL_PET = "Click_Interact_Pet_";
constexpr auto CLICK_INTERACT_ANIMAL_POKE = "Click_Interact_Poke_";
constexpr auto CLICK_INTERACT_ANIMAL_INTERRUPT = "Click_Interact_Interrupt_";
constexpr auto CLICK_INTERACT_ANIMAL_SATISFIED = "Click_Interact_Satisfied_";
constexpr auto CLICK_INTERACT_FOOD_BTN = "Click_Interact_Food_Btn";
constexpr auto CLICK_INTERACT_TOYS_BTN = "Click_Interact_Toys_Btn";
constexpr auto CLICK_INTERACT_HATS_BTN = "Click_Interact_Hats_Btn";
constexpr auto CLICK_INTERACT_OUTFITS_BTN = "Click_Interact_Outfits_Btn";
constexpr auto CLICK_INTERACT_CLOSE_BTN = "Click_Interact_Close_Btn";
// The GC_ words are lower case and run together, unlike the button words above. Keep that form
// when adding one.
constexpr auto GC_LoadMap = "loadmap";
constexpr auto GC_TouchNode = "touchnode";
constexpr auto GC_SelectNode = "selectnode";
constexpr auto GC_CollectNode = "collectnode";
constexpr auto GC_UpgradeNode = "upgradenode";
constexpr auto GC_EnterBoardMode = "enterboardmode";
constexpr auto GC_Play = "play";
constexpr auto GC_ShowGlobal = "global";
constexpr auto GC_Exit = "exit";
constexpr auto GC_Wait = "wait";
constexpr auto POSTGAME_POPUP_CD = "postgamescreen";
constexpr auto POSTGAME_CLICK_CD_THORNVALE = "thornvale";
constexpr auto POSTGAME_CLICK_CD_NEXT_LEVEL = "nextlevel";
constexpr auto POSTGAME_CLICK_CD_CONTINUE = "continue";
constexpr auto TIMER_STARTUP = "Startup";
constexpr auto TIMER_FIRST_LOAD = "FirstLoad";
constexpr auto TIMER_LOAD_LEVEL = "LoadLevel";
constexpr auto TIMER_TRANSITION = "Transition";
constexpr auto TIMER_CHECKLOAD = "CheckLoad";
}
