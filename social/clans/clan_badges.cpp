/*
 * Ties a drop-down list to a fixed set of badges by position alone: Populate fills names and
 * pictures in the order of All, and the other methods turn an index into a badge or back, so they
 * need a list filled that way.
 */
#include "social/clans/clan_badges.h"
#include "core/text/localizer.h"
#include "core/util/clan_utils.h"
#include "engine/ui/drop_down.h"
#include "engine/ui/image.h"

const std::vector<std::string>& ClanBadges::All() {
    static const std::vector<std::string> all{"badgeFrog", "badgeHedgehog", "badgeBear",  "badgePaw",  "badgeLeaf",
                                              "badgeStar", "badgeDrop",     "badgeHeart", "badgeMoon", "badgeMountain"};
    return all;
}

void ClanBadges::Populate(const Ref<engine::DropDown>& list) {
    if (!list) return;
    std::vector<std::string> names;
    list->Pictures.clear();
    for (auto& badge : All()) {
        names.push_back(Localizer::Key("clan_" + badge));
        list->Pictures.push_back(ClanUtils::LoadBadge(badge));
    }
    list->SetOptions(std::move(names));
}

std::string ClanBadges::Chosen(const Ref<engine::DropDown>& list) {
    return All()[std::clamp<std::size_t>(std::size_t(list ? list->Index() : 0), 0, All().size() - 1)];
}
void ClanBadges::Choose(const Ref<engine::DropDown>& list, const std::string& badge) {
    // badgeStar is found at 5. An unknown badge gives the end, 10, and 10 % 10 chooses the first
    // entry instead of an index past the list.
    if (list) list->SetSilently(int(std::ranges::find(All(), badge) - All().begin()) % int(All().size()));
}
void ClanBadges::Show(const Ref<engine::DropDown>& list, const Ref<engine::Image>& image) {
    if (image) image->SetPicture(ClanUtils::LoadBadge(Chosen(list)));
}
