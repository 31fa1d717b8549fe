/*
 * Exercises a byte ring and the blocking pipe that carries bytes from a writing thread to a
 * reading one. A writer ends its data with a flush, after which the reader gets what is left and
 * then a count of 0. Disposing of the pipe also ends it, from either side. Each test joins its
 * thread before the pipe goes out of scope.
 */
#include "engine/base/random.h"
#include "gs/core/util/pipeline_stream.h"
#include <gtest/gtest.h>
#include <istream>
#include <sstream>
#include <thread>

using namespace gs;
using util::FIFOBuffer, util::PipelineStream;

namespace {

TEST(FIFOBuffer, GoesRoundItsEnd) {
    FIFOBuffer buffer(8);
    char room[8];
    auto read = [&](std::size_t count) { return std::string(room, buffer.Read({room, count})); };
    buffer.Write(std::string_view("abcdef"));
    EXPECT_EQ(read(4), "abcd");
    // Six bytes in and four out leave "ef"; five more make 7. Eleven bytes have then gone through
    // room for eight, so space freed by the read must be used again.
    buffer.Write(std::string_view("ghijk"));
    EXPECT_EQ(buffer.Length(), 7u);
    EXPECT_EQ(read(8), "efghijk");
    EXPECT_EQ(read(8), "");
    // One byte more than the capacity is refused outright, for writing and reading alike.
    char larger[9];
    EXPECT_THROW(buffer.Write(larger), ArgumentError);
    EXPECT_THROW(buffer.Read(larger), ArgumentError);
}

TEST(PipelineStream, CarriesAnythingBetweenTwoThreads) {
    PipelineStream pipe(4096);
    std::string sent(10'000'000, 0);
    engine::RandomSource random;
    random.Seed(3);
    for (char& byte : sent) byte = char(random.Bits());
    std::vector<std::size_t> pieces;
    // The piece sizes are drawn before the writer starts, because the reading loop draws from the
    // same random source meanwhile. The minimum trims the last piece so that the sizes add up to
    // the whole.
    for (std::size_t all = 0; all < sent.size(); all += pieces.back())
        pieces.push_back(std::min(std::size_t(random.Range(1, 10'000)), sent.size() - all));
    std::thread writer([&] {
        std::size_t at = 0;
        for (std::size_t piece : pieces) {
            pipe.Write({sent.data() + at, piece});
            at += piece;
        }
        // The reading loop stops only on a count of 0, which needs this end mark.
        pipe.Flush();
    });
    std::string received;
    char room[5000];
    while (std::size_t count = pipe.Read({room, std::size_t(random.Range(1, 5000))})) received.append(room, count);
    writer.join();
    // Compared inside EXPECT_TRUE so that a failure does not print ten million bytes twice.
    EXPECT_TRUE(received == sent);
}

TEST(PipelineStream, ServesAsAStream) {
    PipelineStream pipe(64);
    std::thread writer([&] {
        std::ostream out(&pipe);
        // The numbers and spaces come to 20 + 270 + 3600 = 3890 characters, far more than the 64
        // the pipe holds, so writer and reader must take turns.
        for (int i = 0; i < 1000; i++) out << i << ' ';
        out << std::flush;
    });
    std::istream in(&pipe);
    std::ostringstream copy;
    util::StreamExtensions::CopyTo(in, copy);
    writer.join();
    std::istringstream numbers(copy.str());
    int number = 0, count = 0;
    while (numbers >> number) EXPECT_EQ(number, count++);
    EXPECT_EQ(count, 1000);
}

TEST(PipelineStream, AReadWaitsForAllOfItOrForTheEnd) {
    PipelineStream pipe(16);
    char room[10];
    pipe.Write(std::string_view("abcd"));
    // Set before the flush, so that the reader, asking for 10 bytes with 4 there, stays blocked
    // even after the end is marked.
    pipe.SetBlockLastReadBuffer(true);
    std::atomic<bool> isRead = false;
    std::thread reader([&] {
        EXPECT_EQ(pipe.Read(room), 4u);
        isRead = true;
    });
    pipe.Flush();
    // Gives a reader that was wrongly let go the time to set the flag.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_FALSE(isRead) << "the last bytes are held back";
    pipe.SetBlockLastReadBuffer(false);
    reader.join();
    EXPECT_EQ(pipe.Read(room), 0u) << "the end";
}

TEST(PipelineStream, WhoeverEndsItFreesTheOtherSide) {
    PipelineStream pipe(16);
    // The pipe holds 16 bytes and the reader takes at most 10, so a write of 100 cannot finish and
    // must be broken off by Dispose.
    std::thread writer([&] { EXPECT_THROW(pipe.Write(std::string(100, '.')), IOError); });
    char room[10];
    pipe.Read(room);
    pipe.Dispose();
    writer.join();
    PipelineStream other(16);
    std::thread reader([&] { EXPECT_EQ(other.Read(room), 0u); });
    other.Dispose();
    reader.join();
    PipelineStream large(100);
    // Asked of the class, not of an object: making the pipe above is what sets the value.
    EXPECT_EQ(PipelineStream::MaxBufferLength(), 100);
}
}
