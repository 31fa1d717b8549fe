/*
 * Pins down the configuration that never has news and the way the code of a poll's result is
 * sorted into success, error, busy and timeout.
 */
#include "gs/config/configurationv2/null_configuration_v2.h"

using namespace gs::configurationv2;

namespace {

TEST(NullConfigurationV2, AnswersWithinTheCallThatNothingChanged) {
    NullConfigurationV2 none;
    std::optional<ConfigResult> answer;
    none.Poll([&](const ConfigResult& result) { answer = result; }, -1);
    ASSERT_TRUE(answer);
    EXPECT_TRUE(answer->IsSuccess());
    EXPECT_FALSE(answer->IsError());
    // Without a callback there is nobody to answer.
    none.Poll(nullptr, 0);

    none.GsRoot().Set("polling", 5);
    EXPECT_EQ(none.GsRoot().Count(), 0u) << "each reader has a root of its own";
}

TEST(ConfigResult, TellsBusyAndTimeoutsFromSuccess) {
    using Code = ConfigResult::Code;
    // Codes 0 and 1 are successes and all others errors. Busy (2) and the timeouts (5 and 9) are
    // errors too, so a caller who treats them differently has to ask for them before IsError.
    for (int code = 0; code <= int(Code::ConfigServerError); code++) {
        ConfigResult result{Code(code)};
        EXPECT_EQ(result.IsSuccess(), code <= 1) << code;
        EXPECT_EQ(result.IsError(), code > 1) << code;
        EXPECT_EQ(result.IsBusy(), code == 2) << code;
        EXPECT_EQ(result.IsTimeout(), code == 5 || code == 9) << code;
    }
    EXPECT_EQ(int(ConfigError::BAD_SORT_DIR), 43) << "the service's own numbers";
}
}
