#pragma once
#include "core/records/config.h"

// How the files of the main levels are called.
class LevelConfig : public CorvaneConfig {
public:
    static engine::Ref<LevelConfig> instance();

    // Level 12 is "mt_12".
    static std::string LevelNameFromNum(int number);

    void Describe(engine::Fields& fields) override;
    std::string LevelPrefix = "mt";
};

// Another file for a level, played by those who have failed often.
struct LevelTuningConfig {
    std::string Level, LevelAlternate;

    // From so many attempts on.
    int AttemptThreshold = 0;

    void Describe(engine::Fields& fields);
};
