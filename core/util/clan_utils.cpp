#include "core/util/clan_utils.h"
#include "core/constants/resource_names.h"
#include "engine/render/picture.h"

// The names come from other players, so an unknown one is no fault of ours.
std::shared_ptr<engine::Picture> ClanUtils::LoadBadge(std::string_view badge) {
    if (badge.empty() || badge == GameConst::BLANK_BADGE) badge = GameConst::DEFAULT_BADGE;
    return engine::Resources->Peek<engine::Picture>(GameConst::CLAN_BADGES + std::string(badge));
}
