#pragma once

// Asks the player what to do when something can't be loaded: to try again, or to begin anew.
class LoadFailure {
public:
    // From now on, for the rest of the run.
    static void Watch();

private:
    static void Ask();
    static void TryAgain();
    static void Reset();
};
