#pragma once
#include "board/view/shows/board_show.h"

class AdditiveRoarburstAbility;
class BasicRoarburstHint;

// The power of the player's animal on the board: how it begins, and how the board goes on when it has ended.
//     view->Show<AnimalPower>().DoRoarburstHint("Ram");
class AnimalPower : public BoardShow {
public:
    using BoardShow::BoardShow;

    // Shows its reach until it is stopped.
    void DoRoarburstHint(std::string_view animalName);
    void StopRoarburstHint();

    // -1 for a full meter, or how much a reward gives. Its end lets the board go on.
    void DoAdditiveRoarburst(int extraRoarburstAmount, int extraRoarburstSecondaryAmount);
    void DoRoarburstAbility(std::string_view animalName);

private:
    void handleAdditiveAbilityFinished();
    void handleUnstuckerAbilityFinished();
    void handleRoarburstAbilityFinished(bool unstucker);

    // Those that run now: one from the meter, and one that was a reward.
    Ref<AdditiveRoarburstAbility> _additiveAbility, _unstuckerAdditiveAbility;
    Ref<BasicRoarburstHint> _roarburstHint;
};
