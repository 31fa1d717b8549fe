/*
 * Holds task ids, speaking occasions and placeholders as plain strings in one namespace, where
 * nothing but the constant's name tells the kinds apart.
 */
#pragma once

// Story tasks by id, and the occasions on which animals speak.

namespace GameConst {
// The numbers are shifted by one: PARK_UNLOCK_1 is the text for park2 and PARK_UNLOCK_2 that for
// park3.
constexpr auto PARK_UNLOCK_1 = "park2_unlock";
constexpr auto PARK_UNLOCK_2 = "park3_unlock";
constexpr auto PARK_UNLOCK_S = "parkS_unlock";
constexpr auto END_OF_CONTENT = "endofcontent";
constexpr auto RATE_US = "rateus";
constexpr auto CONNECT_THANKS = "connectthanks";
constexpr auto CONNECT_BENEFITS = "connectbenefits";
constexpr auto PLAY_MORE = "playmore";
// A separate word from the numbered park ids above, without underscore or number.
constexpr auto PARK_UNLOCK = "parkunlock";
constexpr auto WIN = "win";
constexpr auto PREGAME = "pregame";
constexpr auto LOSE = "lose";
constexpr auto SOCLOSE = "soclose";
constexpr auto CONNECT = "connect";
constexpr auto NOTIF_REMINDER = "reminder";
constexpr auto PLAYER = "player";
constexpr auto CAMERA = "camera";
constexpr auto CH1_TASK1 = "ch1_savethornvale";
constexpr auto CH1_TASK2 = "ch1_liamheal";
constexpr auto CH1_TASK3 = "ch1_liamdoor";
constexpr auto CH1_LAST_TASK = "ch1_emmaclean";
constexpr auto CH1_MAILBOX = "ch1_emmamailbox";
constexpr auto CH1_YARD = "ch1_emmayard";
constexpr auto CH7_CHOOSE_RECORDS_TASK = "ch7_chooserecords";
constexpr auto CH9_FOUNTAIN_RITUAL_TASK = "ch9_fountain_ritual";
constexpr auto CH10_HATCH_EGG_TASK = "ch10_hatch_egg";
// The # and the capitals set this apart from PLAYER, whose text is plain "player". The two are not
// interchangeable.
constexpr auto PLAYER_REPLACE = "#PLAYER";
constexpr auto BABY_REPLACE = "#BABY";
}
