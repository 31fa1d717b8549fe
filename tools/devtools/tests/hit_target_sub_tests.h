#pragma once
#include "tools/devtools/tests/sub_test.h"

// The cells that a bomb clears besides its own: the square around it, and beyond each side three more.
TestUtil::Cells BombFootprint(int radius);

// Hits the target in some way, and passes once it has broken, whatever else does.
class HitTargetSubTest : public BaseIntegrationSubTest {
public:
    // How, and where from and where to. "MATCH" makes the target part of a match, "ADJACENT" makes one beside it,
    // "double_rainbow" swaps two rainbows. Any other name is the piece that is set off.
    struct Way {
        const char* Breaker;
        Vector2Int Target, From = {0, 0};
    };
    HitTargetSubTest(const Way& way, const char* target);
    std::string SubTestName() const override;

protected:
    void setupIntegrationSubTest() override;

private:
    void PlaceTarget();
    bool IsTarget(std::initializer_list<const char*> names) const;
    void MatchTarget();
    void MatchBesideTarget();
    void SetOff();

    Way _way;
    std::string _targetName;
};

// Sets a breaker off by a match, and expects just the cells that it clears, and those that the target clears in turn.
class BreakerHitsTargetSubTest : public BaseIntegrationSubTest {
public:
    struct Kind {
        const char *Name, *Breaker;

        // Of the match: the cell that its last piece is swapped into, that of the breaker, and the third.
        Vector2Int Line[3];

        // As offsets from the breaker.
        Vector2Int Target;
        TestUtil::Cells Footprint;
    };
    static const Kind Bomb, Column, Row, X, Butterfly, Rainbow;

    // The additional cells lie anywhere on the board.
    BreakerHitsTargetSubTest(const Kind& kind, const char* target, TestUtil::Cells targetFootprint,
                             bool shouldTargetBreak = true, TestUtil::Cells additionalLocations = {});
    std::string SubTestName() const override;

protected:
    void setupIntegrationSubTest() override;

private:
    const Kind& _kind;
    const char* _targetName;
    TestUtil::Cells _targetFootprint, _additionalTargetLocations;
};

// Swaps two breakers, and expects just the cells that they clear together.
class ComboWithSpecialBreakerSubTest : public BaseIntegrationSubTest {
public:
    ComboWithSpecialBreakerSubTest(const char* first, const char* second, TestUtil::Cells footprint)
        : _first(first), _second(second), _footprint(std::move(footprint)) {}
    std::string SubTestName() const override;

protected:
    void setupIntegrationSubTest() override;

private:
    const char *_first, *_second;
    TestUtil::Cells _footprint;
};

// Swaps a rocket with another piece, which each rocket then takes along to one of the cocoons.
class RocketSwapSubTest : public BaseIntegrationSubTest {
public:
    RocketSwapSubTest(const char* targetBlockName, TestUtil::Cells targetFootprint, int rocketCount)
        : _targetBlockName(targetBlockName), _targetBreakerFootprint(std::move(targetFootprint)),
          _rocketCount(rocketCount) {}
    std::string SubTestName() const override;

protected:
    void setupIntegrationSubTest() override;

private:
    const char* _targetBlockName;
    TestUtil::Cells _targetBreakerFootprint;
    int _rocketCount;
};

// Swaps a rocket with a rainbow: each yellow piece becomes a rocket, and flies to one of the cocoons.
class ComboRainbowRocketSwapSubTest : public BaseIntegrationSubTest {
public:
    explicit ComboRainbowRocketSwapSubTest(int rainbowTargetCount) : _rainbowTargetCount(rainbowTargetCount) {}
    std::string SubTestName() const override { return "ComboRainbowRocketSwapSubTest (has no target)"; }

protected:
    void setupIntegrationSubTest() override;

private:
    int _rainbowTargetCount;
};
