/*
 * Checks the texts that an error context logs and how long texts are shortened. The local manager
 * collects each error line, and Take hands them out and empties the collection, so each
 * expectation sees only what came since the last one. The context keeps a stack of frames, written
 * innermost first, with one current step.
 */
#include "gs/core/log/error_context.h"
#include "gs/core/log/string_utils.h"
#include "gs/data/errors.h"

using namespace gs;
using log::StringUtils;

namespace {

TEST(ErrorContext, TellsWhatWasBeingDone) {
    struct Lines : log::LogManager {
        bool IsLogEnabled(const std::string&, log::LogLevel level) override { return level == log::LogLevel::Error; }
        void Log(log::LogLevel, const std::string&, std::string_view text, std::span<const data::Value>) override {
            all.append(text).append("\n");
        }
        std::string Take() { return std::exchange(all, {}); }
        std::string all;
    } lines;
    LoggerFactory::SetManager(&lines);
    auto logger = LoggerFactory::GetLogger("test");

    log::ErrorContext context(logger);
    // The argument holds a placeholder itself, which must come out as it is: arguments aren't
    // formatted again.
    context.Push("write {0}", "a{0}");
    context.Push("move");
    context.Report("M", nullptr);
    context.Step("first");
    // A new step replaces the last one, and the Pop below clears it.
    context.Step("step {0}", 2);
    context.Report("M", std::make_exception_ptr(IOError("disk full")));
    context.Pop();
    context.Report("{1}", nullptr);
    EXPECT_EQ(lines.Take(), "M,step=,ctx=move;write a{0},err=null,info=n/a\n"
                            "M,step=step 2,ctx=move;write a{0},err=err(IOError,disk full,),info=n/a\n"
                            "{1},step=,ctx=write a{0},err=null,info=n/a\n");
    // This removes the last frame. The second Pop finds none and logs a line instead of failing,
    // as does a Report without a frame.
    context.Pop();
    context.Pop();
    context.Report("M", std::make_exception_ptr(IOError("disk full")));
    EXPECT_EQ(lines.Take(), "pop() frames=\nreport() msg=M err=no frame for err(IOError,disk full,)\n");

    // An error thrown while asking for the info takes its place in the line and doesn't leave
    // Report.
    log::ErrorContext asking(logger, []() -> std::string { throw IOError("no idea"); });
    asking.Push("A");
    asking.Report("M", nullptr);
    EXPECT_EQ(lines.Take(), "M,step=,ctx=A,err=null,info=err(IOError,no idea,)\n");
}

TEST(StringUtils, ShortensTexts) {
    struct Case {
        const char* text;
        int offset, width;
        const char* expected;
    } cases[] = {
        {"abcdefg", 0, 7, "abcdefg"},
        {"abcdefgh", 0, 7, "abcd..."},
        {"äöüäöüäö", 0, 8, "äöüäöüäö"},
        {"äöüäöüäöü", 0, 8, "äöüäö..."},
        {"abcdefghijklmno", 4, 10, "abcdefg..."},
        {"abcdefghijklmno", 5, 10, "...fghi..."},
        {"abcdefghijklmno", 8, 10, "...ijklmno"},
        {"äbcdefghijklmnö", 99, 10, "...ijklmnö"},
    };
    for (auto& [text, offset, width, expected] : cases)
        EXPECT_EQ(StringUtils::Abbreviate(text, offset, width), expected);
    // The width is refused although the text would fit.
    EXPECT_THROW(StringUtils::Abbreviate("abc", 0, 3), ArgumentError);
    // Away from the start both sides need an ellipsis, and two of them fill all six characters.
    EXPECT_THROW(StringUtils::Abbreviate("abcdefghij", 5, 6), ArgumentError);
    EXPECT_EQ(StringUtils::MD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
}
}
