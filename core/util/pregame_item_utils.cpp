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
    default: return std::string(engine::NameOf(type));
    }
    Log::Warning("PregameItemUtils", "Unknown pre-game booster type: " + std::string(engine::NameOf(type)));
    return {};
}

std::string PregameItemUtils::ToDescription(PregameItemType type) {
    return Localizer::Key(std::string(engine::NameOf(type)) + "_desc");
}
