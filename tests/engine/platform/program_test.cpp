#include "engine/platform/program.h"
#include <gtest/gtest.h>

using engine::RunProgram;

TEST(ProgramTest, TellsWhatItWroteAndHowItEnded) {
    // More than a pipe holds, on both at once.
    auto many = RunProgram({"/bin/bash", "-c", "for i in {1..30000}; do echo out $i; echo error $i >&2; done; exit 3"});
    EXPECT_EQ(many.Status, 3);
    EXPECT_TRUE(many.Output.starts_with("out 1\n") && many.Output.ends_with("out 30000\n"));
    EXPECT_TRUE(many.Errors.ends_with("error 30000\n"));
    EXPECT_EQ(RunProgram({"/bin/bash", "-c", "kill -9 $$"}).Status, 128 + 9);
    // Arguments arrive as they are, and nobody is there to answer a question.
    EXPECT_EQ(RunProgram({"printf", "%s", "a 'b' $(c)"}).Output, "a 'b' $(c)");
    EXPECT_EQ(RunProgram({"/bin/bash", "-c", "read line; echo $?; echo >/dev/tty"}).Output, "1\n");
    EXPECT_THROW(RunProgram({"/no/such/program"}), std::runtime_error);
}
