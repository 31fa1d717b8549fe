/*
 * Turns a player's entry into a visible row. Init copies the model and settles whether it is the
 * local player before anything is drawn, because name and animal depend on that. An entry without
 * a contact gets only its score and rank, so the methods after that check may use the contact
 * freely. The local player's details come from the game's own state, those of others from what is
 * known of them.
 */
#include "social/friends/basic_leaderboard_item.h"
#include "animals/animal_icon.h"
#include "app/config/animals/player_icon_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_names.h"
#include "app/store/inventory_cosmetics.h"
#include "core/util/objects.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/player_display_data_tracker.h"
#include "services/social/social_service.h"
#include "social/friends/name_field_detection.h"

static const Register<BasicLeaderboardItem> registered("BasicLeaderboardItem");

bool BasicLeaderboardModel::IsLocal() const {
    auto& contact = Player.MySocialFriend;
    // Without a server nobody has an id, and the player is the only one.
    return contact && (contact->Id == ServiceManager::QuboClient().ClientId() ||
                       ServiceManager::SocialService().IsLocal(*contact));
}

std::shared_ptr<engine::Picture> BasicLeaderboardModel::Icon() const {
    const PlayerIconData* icon = nullptr;
    if (IsLocal()) {
        icon = InventoryManager::GetCurrentPlayerIcon();
    } else if (auto icons = InventoryManager::GetIcons(false); !icons.empty() && Player.MyPlayerData) {
        // Others may send any number.
        int count = int(icons.size()), place = Player.MyPlayerData->PlayerIcon % count;
        // In C++ the remainder keeps the sign. With 10 icons, 23 gives place 3, and -3 gives -3,
        // which becomes 7.
        icon = icons[std::size_t(place < 0 ? place + count : place)];
    }
    return icon ? icon->Icon : nullptr;
}

void BasicLeaderboardItem::Describe(Fields& fields) {
    ENGINE_FIELDS(ScoreText, RankText, NameText, FavoriteAnimalIcon, ProfilePicture);
}

void BasicLeaderboardItem::Init(const BasicLeaderboardModel& model) {
    MyModel = model;
    Rank = model.Rank;
    Score = model.Score;
    setLocal();
    SetRank();
    SetScore();
    if (!model.Player.MySocialFriend) return;
    ShowName();
    ShowIcon();
    ShowAnimal();
}

void BasicLeaderboardItem::setLocal() { IsLocal = MyModel.IsLocal(); }
// A score of 0 or less shows a dash instead of the rank.
void BasicLeaderboardItem::SetRank() { CGUtil::SetText(RankText, Score > 0 ? std::to_string(Rank) : "-"); }
void BasicLeaderboardItem::SetScore() { CGUtil::SetText(ScoreText, Score); }

// Without a name in the game, the first word of the one in the social network.
static std::string NameOf(const SocialPlayer& player) {
    constexpr int longest = 24;
    std::string name = player.MyPlayerData ? player.MyPlayerData->PlayerName : "";
    if (name.empty()) {
        name = player.MySocialFriend->Name;
        // Blanks in front give empty words, which are skipped: "  Red Fox" becomes "Red". A name
        // of nothing but blanks stays as it is.
        for (auto word : engine::Split(player.MySocialFriend->Name, ' ')) {
            if (word.empty()) continue;
            name = word;
            break;
        }
    }
    // 24 characters still fit. Of 25, the first 24 are shown, followed by two dots.
    return engine::CountCharacters(name) > longest ? std::string(engine::FirstCharacters(name, longest)) + ".." : name;
}

void BasicLeaderboardItem::ShowName() {
    // An empty name in the contact leaves the label untouched, even for the local player.
    if (!NameText || !NameText->Label || MyModel.Player.MySocialFriend->Name.empty()) return;
    NameText->Label->SetText(IsLocal ? PlayerState::GetPlayerName() : NameOf(MyModel.Player));
    NameText->TextUpdated();
}

void BasicLeaderboardItem::ShowIcon() {
    // Without an icon the picture of the template stays.
    if (auto icon = ProfilePicture ? MyModel.Icon() : nullptr) ProfilePicture->SetPicture(icon);
}

void BasicLeaderboardItem::ShowAnimal() {
    if (!FavoriteAnimalIcon) return;
    if (IsLocal) return FavoriteAnimalIcon->Init(PlayerState::GetFavoriteAnimal(), false, false);
    // The tracker's data goes first, then what came with the entry. With neither, the animal stays
    // as it is.
    auto* known = ServiceManager::PlayerDisplayDataTracker().PlayerOf(MyModel.Player.MySocialFriend->Id);
    if (!known && MyModel.Player.MyPlayerData) known = &*MyModel.Player.MyPlayerData;
    if (known) FavoriteAnimalIcon->Init(*known, false, false);
}
