/*
 * Shows what lies in one folder as rows of names and hands the chosen path to a callback. Opening
 * and saving share one routine that stores the callbacks and endings; they differ in whether the
 * name field is shown, and that visibility is later read to tell them apart. A click on a row
 * enters a folder, goes up or fills in the name, and Accept joins the shown folder with that name.
 */
#include "tools/editors/level/file_browser.h"
#include "engine/platform/files.h"
#include "engine/render/text/label.h"
#include "engine/ui/scroll_view.h"

static const Register<FileBrowser> registered("FileBrowser");

void FileBrowser::Describe(Fields& fields) {
    ENGINE_FIELDS(List, Folder, Name, Row);
    fields("Accept", &FileBrowser::Accept);
    fields("Cancel", &FileBrowser::Cancel);
}

std::string FileBrowser::DefaultPath() { return engine::Files->Project(); }

std::vector<std::string> FileBrowser::GetFilePaths(const std::string& folder, std::string_view pattern) {
    std::vector<std::string> paths;
    // Folders are the names that end in "/". The empty pattern is found in every name, so it lets
    // all files through.
    for (auto& name : engine::Files->List(folder))
        if (!name.ends_with("/") && name.find(pattern) != name.npos) paths.push_back(folder + "/" + name);
    return paths;
}
bool FileBrowser::IsFolder(const std::string& path) {
    if (!engine::Files->Exists(path)) Log::Error("FileBrowser", "There is no {0}", path);
    return engine::Files->IsFolder(path);
}

std::vector<std::string> FileBrowser::FilesOf(const std::vector<std::string>& chosen, std::string_view ending) {
    std::vector<std::string> files;
    for (auto& path : chosen) {
        auto inIt = IsFolder(path) ? GetFilePaths(path, ending) : std::vector<std::string>{path};
        // GetFilePaths finds the ending anywhere in a name, so "a.json.bak" passes there for
        // ".json" and is dropped here. A file that was chosen directly has to pass as well.
        std::ranges::copy_if(inIt, std::back_inserter(files), [&](auto& file) { return file.ends_with(ending); });
    }
    return files;
}

void FileBrowser::OpenFileBrowser(const std::string& folder, Chosen output, std::function<void()> closed,
                                  const Extensions& extensions) {
    Open(folder, std::move(output), std::move(closed), extensions);
    if (Name) Name->Object().SetActive(false);
}
void FileBrowser::SaveFileBrowser(const std::string& folder, Chosen output, std::function<void()> closed,
                                  const Extensions& extensions) {
    Open(folder, std::move(output), std::move(closed), extensions);
    if (Name) Name->Object().SetActive(true);
}

void FileBrowser::Open(const std::string& folder, Chosen output, std::function<void()> closed,
                       const Extensions& extensions) {
    _output = std::move(output);
    _closed = std::move(closed);
    _extensions = extensions;
    // A name left from the last opening would otherwise be accepted together with the new folder.
    if (Name) Name->SetSilently("");
    Object().SetActive(true);
    Object().SetSiblingIndex(INT32_MAX);
    Show(folder);
}

void FileBrowser::AddRow(const std::string& name) {
    auto row = engine::Instantiate(Row, List);
    if (!row) return;
    if (auto label = row->FindBelow<engine::Label>()) label->SetText(name);
    auto button = row->Find<engine::Button>();
    if (!button) return;
    button->Clicked.Register(this, [this, name] {
        // From "/levels/easy" this goes to "/levels", and from there to the empty folder, which
        // Show writes as "/" and lists without a ".." row.
        if (name == "..") return Show(_folder.substr(0, _folder.rfind('/')));
        if (name.ends_with("/")) return Show(_folder + "/" + name.substr(0, name.size() - 1));
        if (Name) Name->SetSilently(name);
        // While saving, a click just fills in the name. With the field hidden it is the final
        // choice, and the name must be set by then, since Accept reads it from the field.
        if (!Name || !Name->Object().Active()) Accept();
    });
}

void FileBrowser::Show(const std::string& folder) {
    _folder = folder;
    if (Folder) Folder->SetText(folder.empty() ? "/" : folder);
    if (!List) return;
    for (auto& row : List->Children()) engine::Destroy(row);
    if (!folder.empty()) AddRow("..");
    // The added slash turns the empty folder into the root.
    for (auto& name : engine::Files->List(folder + "/")) {
        bool fits = name.ends_with("/") || _extensions.empty() ||
                    std::ranges::any_of(_extensions, [&](auto& extension) { return name.ends_with(extension); });
        if (fits) AddRow(name);
    }
    if (auto view = List->FindAbove<engine::ScrollView>()) view->SetVerticalPosition(1);
}

void FileBrowser::Accept() {
    std::string name = Name ? Name->Text() : "";
    bool isSaving = Name && Name->Object().Active();
    if (name.empty() && isSaving) return;
    bool hasEnding = _extensions.empty() ||
                     std::ranges::any_of(_extensions, [&](auto& extension) { return name.ends_with(extension); });
    // No ending fits, so the list is not empty and has a first one: "one" becomes "one.json" if
    // that is ".json".
    if (!hasEnding && isSaving) name += _extensions.front();
    // Taken out before Cancel, which calls closed: closed runs first and output after it.
    auto output = std::exchange(_output, nullptr);
    Cancel();
    if (output) output({name.empty() ? _folder : _folder + "/" + name});
}
void FileBrowser::Cancel() {
    Object().SetActive(false);
    // Emptied before the call, so a second Cancel finds nothing to call.
    if (auto closed = std::exchange(_closed, nullptr)) closed();
}
