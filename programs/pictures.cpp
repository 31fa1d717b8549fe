// Draws the pictures that take long, for screens of 720 and 1080 pixels. Each build runs it, and it draws those that have
// changed:
//     pictures content
#include "engine/platform/files.h"
#include "engine/render/drawing.h"
#include "engine/scene/frame.h"
#include "engine/scene/resources.h"
#include "programs/usage.h"
#include <set>

int main(int count, char** arguments) {
    using engine::Files, engine::Drawing;
    if (count != 2 || AsksForHelp(count, arguments)) return ShowUsage(count, arguments, "pictures CONTENT");
    Files->SetFolders(arguments[1], "", "");
    std::set<std::string> needed;
    for (auto& path : engine::Resources->Paths("Pictures")) {
        if (!path.ends_with(".svg")) continue;
        Drawing drawing(Files->Read(Files->Content() + "/" + path).value(), path);
        for (float scale : {1.f, 1.5f})
            if (drawing.isDrawnAhead)
                needed.insert(drawing.DrawAhead(int(drawing.size.x * scale), int(drawing.size.y * scale)));
    }
    for (auto& name : Files->List(Drawing::FolderAhead()))
        if (std::string file = Drawing::FolderAhead() + "/" + name; !needed.contains(file)) Files->Delete(file);
    engine::ResetEngine();
    return 0;
}
