#pragma once

namespace gs::system {
class SystemServices;
}

namespace gs::util {

// Tells how long to wait before the next attempt: longer each time, and never the same on all devices at once. Times are
// in milliseconds.
class ExponentialBackOff {
public:
    static constexpr int DEFAULT_INITIAL_BACK_OFF = 10000, DEFAULT_MAX_BACK_OFF = 300000;
    static constexpr float DEFAULT_RANDOMIZATION_FACTOR = 0.5f, DEFAULT_MULTIPLIER = 2;

    explicit ExponentialBackOff(system::SystemServices& sys, int initialBackOff = DEFAULT_INITIAL_BACK_OFF,
                                int maxBackOff = DEFAULT_MAX_BACK_OFF,
                                float randomizationFactor = DEFAULT_RANDOMIZATION_FACTOR,
                                float multiplier = DEFAULT_MULTIPLIER)
        : _sys(sys), _initialBackOff(initialBackOff), _maxBackOff(maxBackOff), _currentBackOff(initialBackOff),
          _randomizationFactor(randomizationFactor), _multiplier(multiplier) {}

    // An attempt has succeeded.
    void Reset() { _currentBackOff = _initialBackOff; }

    // Answers a delay, and makes the next one longer.
    int NextBackOff();

    int GetRandomBackOff() const;
    void IncrementCurrentInterval();

private:
    system::SystemServices& _sys;
    const int _initialBackOff, _maxBackOff;
    int _currentBackOff;
    const float _randomizationFactor, _multiplier;
};
}
