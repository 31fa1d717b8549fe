/*
 * Turns the strings of levels, dialogues and layouts into what a stage needs. Three constant
 * tables are searched by level type: one for levels with three moments, one for places that bring
 * their own dialogue type, and one for the clips after a win. The other functions read the names
 * inside a layout, by looking for known parts in them. A string that nothing matches gives null,
 * an empty optional or an empty string, which the caller has to check.
 */
#include "story/dialogue/dialog_scene_names.h"
#include "core/constants/dialog_scenes.h"
#include <algorithm>

using namespace GameConst;
using Stage = EnvDialogSceneController;

template <class T, std::size_t N> static const T* Find(const T (&list)[N], std::string_view type) {
    // The string_view on the left makes this a comparison of the text, not of pointers.
    auto found = std::ranges::find_if(list, [type](auto& entry) { return type == entry.type; });
    return found == std::end(list) ? nullptr : found;
}

const DialogLevel* DialogLevel::Of(std::string_view levelType) {
    // The scenes stand in the order of the moments in MomentOf: before the game, won, lost. The
    // last two entries point to members of the stage controller, so the table can name its
    // templates without having a controller. A null in the last place means that the level has no
    // effects.
    static constexpr DialogLevel levels[] = {{"waffle",
                                              {{{DIALOG_Panda_PreGame_Env, DIALOG_Panda_PreGame_Locators},
                                                {DIALOG_Panda_Win_Env, DIALOG_Panda_Win_Locators},
                                                {DIALOG_Panda_Lose_Env, DIALOG_Panda_Lose_Locators}}},
                                              &Stage::pandaLightRigs,
                                              nullptr},
                                             {"pop",
                                              {{{DIALOG_Parakeet_PreGame_Env, DIALOG_Parakeet_PreGame_Locators},
                                                {DIALOG_Parakeet_Win_Env, DIALOG_Parakeet_Win_Locators},
                                                {DIALOG_Parakeet_Lose_Env, DIALOG_Parakeet_Lose_Locators}}},
                                              &Stage::parakeetLightRigs,
                                              nullptr},
                                             {"hippo",
                                              {{{DIALOG_Frog_PreGame_Env, DIALOG_Frog_PreGame_Locators},
                                                {DIALOG_Frog_Win_Env, DIALOG_Frog_Win_Locators},
                                                {DIALOG_Frog_Lose_Env, DIALOG_Frog_Lose_Locators}}},
                                              &Stage::frogLightRigs,
                                              nullptr},
                                             {"gold",
                                              {{{DIALOG_Penguin_PreGame_Env, DIALOG_Penguin_PreGame_Locators},
                                                {DIALOG_Penguin_Win_Env, DIALOG_Penguin_Win_Locators},
                                                {DIALOG_Penguin_Lose_Env, DIALOG_Penguin_Lose_Locators}}},
                                              &Stage::penguinLightRigs,
                                              nullptr},
                                             // Both run on the same track.
                                             {"path",
                                              {{{DIALOG_Race_PreGame_Env, DIALOG_Path_PreGame_Locators},
                                                {DIALOG_Race_Win_Env, DIALOG_Path_Win_Locators},
                                                {DIALOG_Race_Lose_Env, DIALOG_Path_Lose_Locators}}},
                                              &Stage::pathLightRigs,
                                              &Stage::pathEffects},
                                             {"race",
                                              {{{DIALOG_Race_PreGame_Env, DIALOG_Race_PreGame_Locators},
                                                {DIALOG_Race_Win_Env, DIALOG_Race_Win_Locators},
                                                {DIALOG_Race_Lose_Env, DIALOG_Race_Lose_Locators}}},
                                              &Stage::raceLightRigs,
                                              &Stage::raceEffects}};
    return Find(levels, levelType);
}

std::optional<std::size_t> DialogLevel::MomentOf(std::string_view dialogType) {
    static constexpr std::string_view moments[] = {"pregame", "win", "lose"};
    auto found = std::ranges::find(moments, dialogType);
    // The dialogue types of places, such as "marathon" and "parkunlock", end here, as they have no
    // moment.
    if (found == std::end(moments)) return {};
    return std::size_t(found - moments);
}

const DialogPlace* DialogPlace::Of(std::string_view levelType) {
    static constexpr DialogPlace places[] = {
        {"marathon", "marathon", DIALOG_Marathon_Env, DIALOG_Race_Marathon_Locators},
        {"park2_unlock", "parkunlock", DIALOG_UnlockPark_B_Env, DIALOG_UnlockPark_B_Locators},
        {"park3_unlock", "parkunlock", DIALOG_UnlockPark_C_Env, DIALOG_UnlockPark_C_Locators},
        {"parkS_unlock", "parkunlock", DIALOG_UnlockPark_Special_Env, DIALOG_UnlockPark_Special_Locators}};
    return Find(places, levelType);
}

const DialogWin* DialogWin::Of(std::string_view levelType) {
    // After the type come the clip of the animals that are not counted, the clip of the leaf, and
    // who is counted. Where all are counted the first clip is not used and stays empty. For "gold"
    // the babies get numbered clips and the others share "DialogWinLeaf01".
    static constexpr DialogWin wins[] = {{"path", DIALOG_PathWinLeaf01, DIALOG_PathWinLeaf01, None},
                                         {"race", DIALOG_RaceWinLeaf01, DIALOG_RaceWinLeaf01, None},
                                         {"waffle", "DialogWinLeaf01", DIALOG_PandaLeaf01, None},
                                         {"gold", "DialogWinLeaf01", DIALOG_PenguinLeaf01, Babies},
                                         {"hippo", "", DIALOG_FrogLeaf01, All},
                                         {"pop", "", DIALOG_ParakeetLeaf01, All}};
    return Find(wins, levelType);
}

// ---------------------------------------------------------------------- Names in layouts

// The first that the name contains.
template <std::size_t N> static const char* FirstIn(std::string_view name, const char* const (&parts)[N]) {
    // The place in the list decides, not the place in the name. So "baby_penguin" has to stand
    // before "penguin", or each baby would be taken for a grown one.
    for (auto* part : parts)
        if (name.find(part) != name.npos) return part;
    return nullptr;
}

// The order counts: a name may contain several.
static constexpr const char* animals[] = {"baby_penguin", "hare",   "panda",   "parakeet", "frog",
                                          "hippo",        "parrot", "penguin", "tortoise"};

bool DialogNames::IsBoardAnimal(std::string_view name) { return FirstIn(name, animals); }

std::string DialogNames::AnimalOf(std::string_view name, std::string_view dialogType) {
    auto* animal = FirstIn(name, animals);
    // A std::string must not be made from null, so a name without an animal becomes empty.
    std::string found = animal ? animal : "";
    if (found == "parrot") return "frog";
    // Only the "connect" dialogue has its own parakeet; a parrot is a frog in all of them.
    return found == "parakeet" && dialogType == "connect" ? "parakeet_social" : found;
}

std::string DialogNames::AnimationOf(std::string_view name) {
    constexpr std::string_view mark = "_AN_";
    auto at = name.find(mark);
    // For "panda_AN_Idle" the mark is at 5 and the clip starts at 9, which gives "Idle". A second
    // mark further on makes the name ambiguous, so it counts as none.
    bool isOne = at != name.npos && name.find(mark, at + mark.size()) == name.npos;
    return isOne ? std::string(name.substr(at + mark.size())) : "";
}

const char* DialogNames::PropOf(std::string_view name) {
    // The first match wins: a name with both "waffle" and "barrel" gives the waffles.
    if (name.find("waffle") != name.npos) return "PfWafflePile.prefab";
    if (name.find("trophy") != name.npos) return "PfTrophy.prefab";
    return name.find("barrel") != name.npos ? "PfBarrel.prefab" : nullptr;
}
