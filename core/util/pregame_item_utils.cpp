/*
 * Maps booster types to picture names and to localized titles and descriptions. ToSpriteName holds
 * the table of pictures and leaves extra moves to MovesSprite, which chooses by count. ToItemTitle
 * puts a prefix before what TitleKey returns, and ToDescription builds its key from the type's
 * name. Only the picture functions write to the log.
 */
#include "core/util/pregame_item_utils.h"
#include "core/constants/item_kinds.h"
#include "core/log/log.h"
#include "core/text/localizer.h"

static std::string MovesSprite(int count) {
    switch (count) {
    case 1: return "plus1";
    case 2: return "plus2";
    case 3: return "3moves";
    case 5: return "5moves";
    default:
        // A count such as 4 ends here. ToSpriteName returns the empty name as it is, so its own
        // warning doesn't follow.
        Log::Error("PregameItemUtils", "No sprite for {0}:{1}", engine::NameOf(PregameItemType::PregameMoves), count);
        return {};
    }
}

std::string PregameItemUtils::ToSpriteName(PregameItemType type, int count) {
    using enum PregameItemType;
    switch (type) {
    case PregameMoves: return MovesSprite(count);
    case PregameBomb: return "any_bomb_breaker";
    case PregameRainbow:
    case RainbowSpawnBooster: return "rainbow";
    case PregameCross: return "orange_x_breaker";
    case PregameLowLuckyChest: return "storyNavChestBig";
    case PregameLine: return "any_row_breaker";
    case PregameButterfly: return "any_rocket";
    case BombSpawnBooster: return "bomb_line";
    case ButterflyMultiplierBooster: return "butterfly_pregame";
    case None:
    case PostGameMoves:
    case PregameClearDiagonalSpecial:
    case PregameCrocTier1: break;
    // A type without a case uses its own name as that of its picture, so a new type needs either a
    // picture called that or a case here. The four above are listed to get the warning instead.
    default: return std::string(engine::NameOf(type));
    }
    Log::Warning("PregameItemUtils", "Unknown pre-game booster type: " + std::string(engine::NameOf(type)));
    return {};
}

static std::string TitleKey(PregameItemType type, int count) {
    using enum PregameItemType;
    switch (type) {
    case PregameMoves:
        if (count == 1) return "plus1move";
        return count == 2 ? "plus2move" : "";
    case PregameBomb: return "bombbreaker";
    case PregameRainbow: return "rainbow";
    case PregameCross: return "crossbreaker";
    case PregameLine: return "lineblast";
    case PregameButterfly: return "butterfly";
    case PregameTortoiseToken: return "tortoisetoken";
    case PregameClearFrog: return "frogbreaker";
    case PregameClearEgg: return "eggbreaker";
    case PregameClearStormCloud: return "cloudbreaker";
    case PregameClearWaffle: return "bamboobreaker";
    case PregameClearStone: return "stonebreaker";
    case PregameClearCage: return "cagebreaker";
    case PregameClearClay: return "claybreaker";
    case PregameClearCoconut: return "coconutbreaker";
    case PregameClearMysteryPiece: return "mysterypiece";
    case PregameClearVine: return "vine";
    case PregameClearCoverCannon: return "covercannon";
    case PregameFreezeHare: return "freezehare";
    default: return "stunhare";
    }
}
std::string PregameItemUtils::ToItemTitle(PregameItemType type, int count) {
    // PregameMoves with a count of 2 asks for "booster_plus2move". For other types the count makes
    // no difference.
    return Localizer::Key("booster_" + TitleKey(type, count));
}

std::string PregameItemUtils::ToDescription(PregameItemType type) {
    // What NameOf gives is part of the key, so renaming a type there means renaming the key of its
    // text as well.
    return Localizer::Key(std::string(engine::NameOf(type)) + "_desc");
}
