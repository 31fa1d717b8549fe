/*
 * Gathers what the player holds and has used, and sends it to analytics as two dictionaries. The
 * balance holds just the stocks that are present in the player's state; the user state asks for
 * the counters of coins, leaves and boosters regardless, and adds outfits, favourite animal and
 * chapter. ItemNames supplies the names from which both the state keys and the reported names are
 * built.
 */
#include "app/flow/balance_report.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/story_progress.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_currency.h"
#include "core/constants/state_keys.h"
#include "engine/base/text.h"
#include "services/analytics.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/social_service.h"

using gs::data::Dictionary;

// The names of all boosters, as the player's state writes them.
static std::vector<std::string> ItemNames() {
    std::vector<std::string> names;
    auto add = [&]<class Enum>(Enum none) {
        // Counts up from 0 until a number has no name, so the values must follow each other
        // without a gap: with none at 5, those from 6 on would be missed. The none value is
        // skipped but doesn't end the loop.
        for (int value = 0; !engine::NameOf(Enum(value)).empty(); value++)
            if (Enum(value) != none) names.push_back(engine::ToLower(engine::NameOf(Enum(value))));
    };
    add(BoosterType::NONE);
    add(PregameItemType::None);
    return names;
}

static Dictionary Outfits() {
    Dictionary outfits = Dictionary::New();
    auto config = AnimalConfig::instance();
    if (!config) return outfits;
    for (auto* animal : config->GetViableAnimals()) {
        // Locked animals are left out, while an unlocked one without an outfit is reported as
        // "None".
        if (!PlayerState::IsAnimalUnlocked(animal->Name)) continue;
        auto* outfit = InventoryManager::GetCurrentOutfitData(animal->ID);
        outfits.Set(animal->Name, outfit ? outfit->Name : "None");
    }
    return outfits;
}

void TrackGameBalance() {
    Dictionary balance = Dictionary::New(), user = Dictionary::New();
    user.Set("coins_earned", PlayerState::GetInt("lifetime.coins.b"));
    user.Set("coins_bought", PlayerState::GetInt("lifetime.coins.p"));
    user.Set("coins_used", PlayerState::GetInt("lifetime.coins.u"));
    user.Set("leaves_earned", PlayerState::GetInt("lifetime.leaves.l"));
    user.Set("leaves_used", PlayerState::GetInt("lifetime.leaves.u"));
    user.Set("leaves", PlayerState::GetLeavesBalance());
    // Keeps a stock of 0 apart from one that was never written.
    if (PlayerState::HasValue("inventory.leaves")) balance.Set("leaves", PlayerState::GetLeavesBalance());

    for (auto& name : ItemNames()) {
        // For a booster named hammer, lifetime.boosters.hammer.p becomes hammer_purchased and
        // inventory.hammer becomes hammer_balance.
        std::string counters = "lifetime.boosters." + name, stock = "inventory." + name;
        user.Set(name + "_purchased", PlayerState::GetInt(counters + ".p"));
        user.Set(name + "_earned", PlayerState::GetInt(counters + ".b"));
        user.Set(name + "_used", PlayerState::GetInt(counters + ".u"));
        user.Set(name + "_balance", PlayerState::GetInt(stock));
        if (PlayerState::HasValue(stock)) balance.Set(name, PlayerState::GetInt(stock));
    }

    user.Set("outfits", Outfits());
    user.Set("favorite", PlayerState::GetFavoriteAnimal());
    user.Set("chapter", StoryUtil::GetPlayerChapter());
    user.Set("client_id", ServiceManager::SocialService().ClientId());
    user.Set("fb_id", "");
    ServiceManager::Analytics().GameBalance(balance);
    ServiceManager::Analytics().GameUserState(user);
}
