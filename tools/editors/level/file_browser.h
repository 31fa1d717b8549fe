#pragma once
#include "core/engine.h"
#include "engine/ui/controls.h"
#include <functional>

// Asks for a file: a plain list of what lies in a folder. Who chooses none of them takes the folder.
class FileBrowser : public Component {
public:
    using Chosen = std::function<void(std::vector<std::string> paths)>;
    using Extensions = std::vector<std::string>;
    void Describe(Fields& fields) override;

    // The folder that it begins in when nobody names one.
    static std::string DefaultPath();

    void OpenFileBrowser(const std::string& folder, Chosen output, std::function<void()> closed,
                         const Extensions& extensions);

    // A name without an ending gets the first of them.
    void SaveFileBrowser(const std::string& folder, Chosen output, std::function<void()> closed,
                         const Extensions& extensions);
    void Accept();
    void Cancel();

    // Files directly in a folder, whose names hold the pattern.
    static std::vector<std::string> GetFilePaths(const std::string& folder, std::string_view pattern = "");
    static bool IsFolder(const std::string& path);

    // Each folder that was chosen stands for the files in it with that ending.
    static std::vector<std::string> FilesOf(const std::vector<std::string>& chosen, std::string_view ending);

    Ref<SceneObject> List;
    Ref<engine::Label> Folder;
    Ref<engine::TextField> Name;
    std::shared_ptr<Template> Row;

private:
    void Open(const std::string& folder, Chosen output, std::function<void()> closed, const Extensions& extensions);
    void Show(const std::string& folder);
    void AddRow(const std::string& name);
    std::string _folder;
    Chosen _output;
    std::function<void()> _closed;
    Extensions _extensions;
};
