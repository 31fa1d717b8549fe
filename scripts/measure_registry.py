#!/usr/bin/env python3
"""What described types cost a clean build.

Compiles generated types twice, with and without their Describe and registration, and prints the difference.
Half of them are components, half are records that these hold alone and in a list.
Usage: scripts/measure_registry.py [types]      (1000 by default; the compiler is $CXX or g++)
"""
import os
import pathlib
import resource
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor

ROOT = pathlib.Path(__file__).resolve().parent.parent
FLAGS = ["-std=c++20", "-O2", "-g1", "-fno-math-errno", f"-I{ROOT}"]
SCREENS_PER_FILE = 10

# A typical screen and its record: controls, objects, numbers, an enumeration, a record of its own and a list of it, and what its buttons call.
TYPE = """
ENGINE_ENUM(Mood@, Idle, Busy, Gone)
struct Price@ {
    int Amount = 0;
    std::string Currency;
#ifdef DESCRIBED
    void Describe(Fields& fields) {
        ENGINE_FIELDS(Amount, Currency);
    }
#endif
};
class Screen@ : public Component {
public:
#ifdef DESCRIBED
    void Describe(Fields& fields) override;
#endif
    void OnCreated() override { Title = "created"; }
    void OnUpdate() override { Age += 0.1f; }
    void PlayPressed() { Count++; }
    void ClosePressed() { Count--; }
    void SetOpen(bool open) { IsOpen = open; }
    void Select(const std::string& name) { Title = name; }
private:
    Ref<Screen@> Next;
    Ref<Shared0> Button, Other;
    Ref<Shared1> Label;
    Ref<SceneObject> Panel, Glow;
    std::vector<Ref<SceneObject>> Rows;
    std::vector<Price@> Prices;
    Price@ Cost;
    Mood@ Mood = Mood@::Idle;
    std::string Title;
    float Age = 0;
    int Count = 0;
    bool IsOpen = false;
};
#ifdef DESCRIBED
static const Register<Screen@> registered@("Screen@");
void Screen@::Describe(Fields& fields) {
    ENGINE_FIELDS(Next, Button, Other, Label, Panel, Glow, Rows, Prices, Cost, Mood, Title, Age, Count, IsOpen);
    fields("PlayPressed", &Screen@::PlayPressed);
    fields("ClosePressed", &Screen@::ClosePressed);
    fields("SetOpen", &Screen@::SetOpen);
    fields("Select", &Screen@::Select);
}
#else
Component* Make@() { return new Screen@; }
#endif
"""
HEAD = """#include "engine/scene/component.h"
using namespace engine;
struct Shared0 : Component {};
struct Shared1 : Component {};
"""


def seconds(folder, files, options):
    """Processor seconds of compiling all files."""
    pch = folder / "pch.h"
    pch.write_text(f'#include "{ROOT}/cmake/pch.h"\n')
    compiler = [os.environ.get("CXX", "g++"), *FLAGS, *options]
    subprocess.run([*compiler, "-x", "c++-header", pch, "-o", f"{pch}.gch"], check=True)
    before = resource.getrusage(resource.RUSAGE_CHILDREN)
    with ThreadPoolExecutor(os.cpu_count()) as pool:
        for _ in pool.map(lambda file: subprocess.run([*compiler, "-include", pch, "-c", file, "-o", "/dev/null"], check=True), files):
            pass
    after = resource.getrusage(resource.RUSAGE_CHILDREN)
    return after.ru_utime + after.ru_stime - before.ru_utime - before.ru_stime


def main():
    count = int(sys.argv[1]) if len(sys.argv) > 1 else 1000
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        files = []
        for start in range(0, count // 2, SCREENS_PER_FILE):
            files.append(folder / f"types{start}.cpp")
            files[-1].write_text(HEAD + "".join(TYPE.replace("@", str(i)) for i in range(start, min(start + SCREENS_PER_FILE, count // 2))))
        plain = seconds(folder, files, [])
        described = seconds(folder, files, ["-DDESCRIBED"])
    added = described - plain
    print(f"{count} types: {plain:.1f} s plain, {described:.1f} s described")
    print(f"describing them adds {added:.1f} s of processor time, or {added / 8:.1f} s on eight cores")


main()
