/*
 * Script commands that unlock, change and reload outfits and make animals clean or dirty. Handlers
 * run while the script is turned into steps. The changes themselves wait in an ActionFunction
 * until the story reaches them, so what a handler looks up outside of that function is the state
 * before the story's steps have run.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/player/player_animals.h"
#include "app/store/inventory_cosmetics.h"
#include "core/events/global_event.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/story_command.h"

// What scripts can say of the animals' outfits and fur. Animals and outfits that nobody knows change nothing.

namespace {

const StoryCommand giveOutfit("give_outfit", "", {}, [](const StoryLine& line) {
    // Only the ID goes into the step. For an unknown outfit no step is told at all.
    if (auto* outfit = AnimalOutfitConfig::Find(line.Text(1)))
        Tell<ActionFunction>([id = outfit->ID] { InventoryManager::UnlockOutfit(id); });
});

const StoryCommand unlockCurrentOutfit("unlock_current_outfit",
                                       "Unlock an outfit that the given animal is currently wearing", {"Animal,Animal"},
                                       [](const StoryLine& line) {
                                           // The name is copied, because the script's lines are
                                           // gone when the step runs. Which outfit the animal
                                           // wears is asked only then, so an equip_outfit earlier
                                           // in the script counts.
                                           Tell<ActionFunction>([animal = line.Text(1)] {
                                               InventoryManager::UnlockCurrentlyEquippedOutfit(animal);
                                           });
                                       });

const StoryCommand equipOutfit("equip_outfit", "Equip an Animal with an outfit", {"Animal,Animal", "Outfit,String"},
                               [](const StoryLine& line) {
                                   auto* animal = AnimalConfig::Find(line.Text(1));
                                   auto* outfit = AnimalOutfitConfig::Find(line.Text(2));
                                   // Both must be known. With only one of them the animal keeps
                                   // what it wears.
                                   if (animal && outfit)
                                       Tell<ActionFunction>(
                                           [a = animal->ID, o = outfit->ID] { InventoryManager::ChangeOutfit(a, o); });
                               });

// The ram wears a medal, on whichever of these outfits the player has unlocked.
const StoryCommand showMedal("show_rachel_medal_skin", "Specific for rachel to equip skin with medal", {},
                             [](const StoryLine&) {
                                 auto* ram = AnimalConfig::Find(AnimalConfig::RAM);
                                 if (!ram) return;
                                 constexpr int withMedal[] = {20, 21, 22};
                                 // The first unlocked one in the order of the list wins: with 21
                                 // and 22 unlocked it is 21. With none it is 20, which is put on
                                 // without being unlocked here.
                                 auto unlocked = std::ranges::find_if(withMedal, InventoryManager::IsOutfitUnlocked);
                                 int outfit = unlocked == std::end(withMedal) ? withMedal[0] : *unlocked;
                                 Tell<ActionFunction>([ram, outfit] {
                                     // The change comes before the reload, or the ram would be
                                     // loaded again in its old outfit.
                                     InventoryManager::ChangeOutfit(ram->ID, outfit);
                                     GlobalEvent->ReloadWorldAnimalEvent.Invoke(ram);
                                 });
                             });

// Shared by clean_animal and dirty_animal, which differ only in the flag. The capture by value
// copies the string behind the reference, so the step doesn't depend on the script's line.
void Clean(const std::string& animal, bool isClean) {
    if (animal.empty()) return;
    Tell<ActionFunction>([=] { PlayerState::CleanAnimal(animal, AnimalConfig::instance(), isClean); });
}
const StoryCommand cleanAnimal("clean_animal", "Instantaneously clean animal", {"Animal, Animal"},
                               [](const StoryLine& line) { Clean(line.Text(1), true); });
const StoryCommand dirtyAnimal("dirty_animal", "Instantaneously dirty animal", {"Animal, Animal"},
                               [](const StoryLine& line) { Clean(line.Text(1), false); });
}
