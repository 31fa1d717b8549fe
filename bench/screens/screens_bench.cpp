#include "tests/support/shown_screen.h"
#include <ctime>

// The screens whose draw calls tests count, with the time that a frame of each takes: ours alone, since the driver of the
// graphics chip gets its orders here and drops them. Beside other programs the median still holds.

extern "C" {
void glBufferData(GLenum, GLsizeiptr, const void*, GLenum) {}
void glDrawElements(GLenum, GLsizei, GLenum, const void*) {}
void glTexStorage2D(GLenum, GLsizei, GLenum, GLsizei, GLsizei) {}
void glTexStorage3D(GLenum, GLsizei, GLenum, GLsizei, GLsizei, GLsizei) {}
}

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    ShownScreen::Clock = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    };
    return RUN_ALL_TESTS();
}
