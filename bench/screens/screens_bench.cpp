#include "tests/support/shown_screen.h"
#include <GLES3/gl31.h>
#include <SDL.h>
#include <ctime>
#include <map>

// The screens whose draw calls tests count, with what each asks of a phone. The time of a frame is ours alone, since the
// driver of the graphics chip gets its orders here and drops them; beside other programs the median still holds. Only in
// the frame whose pixels are counted does it draw.

namespace {
bool counts = false;
std::map<GLuint, std::int64_t> textures, buffers;

template <class Function> Function* Driver(const char* name) {
    return reinterpret_cast<Function*>(SDL_GL_GetProcAddress(name));
}

double Milliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// What the driver has taken to make textures. Without a graphics chip it fills all of their memory.
double made = 0;
struct Making {
    double begin = Milliseconds();
    ~Making() { made += Milliseconds() - begin; }
};

// All that the engine keeps on the chip has four bytes a pixel.
void Weigh(std::map<GLuint, std::int64_t>& kept, GLenum binding, GLsizei width, GLsizei height, GLsizei layers) {
    GLint name = 0;
    glGetIntegerv(binding, &name);
    kept[GLuint(name)] = 4ll * width * height * layers;
}

double Megabytes() {
    std::int64_t bytes = 0;
    for (auto& [name, size] : textures) bytes += glIsTexture(name) ? size : 0;
    for (auto& [name, size] : buffers) bytes += glIsRenderbuffer(name) ? size : 0;
    return double(bytes) / 1e6;
}

// How often a frame shades each pixel of the screen, on average.
double Shaded() {
    GLuint counter = 0, found = 0;
    glGenBuffers(1, &counter);
    glBindBufferBase(GL_ATOMIC_COUNTER_BUFFER, 0, counter);
    counts = true;
    glDisable(GL_RASTERIZER_DISCARD);
    glBufferData(GL_ATOMIC_COUNTER_BUFFER, sizeof found, &found, GL_DYNAMIC_READ);
    engine::RunFrames(1);
    glEnable(GL_RASTERIZER_DISCARD);
    counts = false;
    glMemoryBarrier(GL_BUFFER_UPDATE_BARRIER_BIT);
    if (auto* shaded = glMapBufferRange(GL_ATOMIC_COUNTER_BUFFER, 0, sizeof found, GL_MAP_READ_BIT))
        found = *static_cast<const GLuint*>(shaded);
    glDeleteBuffers(1, &counter);
    return double(found) / engine::Screen->Width() / engine::Screen->Height();
}

std::string Counting(std::string code, bool isPixel) {
    // What the engine writes into the first line of each shader knows no counters.
    std::string head = "#version 310 es\n";
    if (isPixel && code.find("discard") == code.npos) head += "layout(early_fragment_tests) in;\n";
    if (isPixel) head += "#define main Shade\n";
    code.replace(0, code.find('\n') + 1, head);
    if (isPixel)
        code += "\n#undef main\nlayout(binding = 0) uniform atomic_uint Shaded;\n"
                "void main() { atomicCounterIncrement(Shaded); Shade(); }\n";
    return code;
}
}

extern "C" {
void glShaderSource(GLuint shader, GLsizei, const GLchar* const* text, const GLint*) {
    GLint kind = 0;
    glGetShaderiv(shader, GL_SHADER_TYPE, &kind);
    std::string code = Counting(*text, kind == GL_FRAGMENT_SHADER);
    const char* all = code.c_str();
    Driver<decltype(glShaderSource)>("glShaderSource")(shader, 1, &all, nullptr);
}
void glTexStorage2D(GLenum kind, GLsizei levels, GLenum format, GLsizei width, GLsizei height) {
    Making making;
    Weigh(textures, GL_TEXTURE_BINDING_2D, width, height, 1);
    Driver<decltype(glTexStorage2D)>("glTexStorage2D")(kind, levels, format, width, height);
}
void glTexStorage3D(GLenum kind, GLsizei levels, GLenum format, GLsizei width, GLsizei height, GLsizei layers) {
    Making making;
    Weigh(textures, GL_TEXTURE_BINDING_2D_ARRAY, width, height, layers);
    Driver<decltype(glTexStorage3D)>("glTexStorage3D")(kind, levels, format, width, height, layers);
}
void glRenderbufferStorage(GLenum kind, GLenum format, GLsizei width, GLsizei height) {
    Making making;
    Weigh(buffers, GL_RENDERBUFFER_BINDING, width, height, 1);
    Driver<decltype(glRenderbufferStorage)>("glRenderbufferStorage")(kind, format, width, height);
}
void glTexSubImage2D(GLenum, GLint, GLint, GLint, GLsizei, GLsizei, GLenum, GLenum, const void*) {}
void glTexSubImage3D(GLenum, GLint, GLint, GLint, GLint, GLsizei, GLsizei, GLsizei, GLenum, GLenum, const void*) {}
void glBufferData(GLenum kind, GLsizeiptr size, const void* data, GLenum use) {
    static auto* real = Driver<decltype(glBufferData)>("glBufferData");
    // What is sent once is there when it counts.
    if (counts || use == GL_STATIC_DRAW) real(kind, size, data, use);
}
void glDrawElements(GLenum kind, GLsizei count, GLenum type, const void* indices) {
    static auto* real = Driver<decltype(glDrawElements)>("glDrawElements");
    if (counts) real(kind, count, type, indices);
}
}

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    ShownScreen::Width = 2340;
    ShownScreen::Height = 1080;
    ShownScreen::Clock = [] { return Milliseconds() - made; };
    ShownScreen::Weigh = [] { std::printf("%4.0f MB of pictures, %.1f screens shaded", Megabytes(), Shaded()); };
    return RUN_ALL_TESTS();
}
