#pragma once
#include "engine/base/global.h"
#include "engine/base/routine.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// What the app ships, asked for by path below content/, with "/" and without extension.

namespace engine {

// Base of everything that is loaded from a file and shared: templates, texts, pictures, sounds. Held by std::shared_ptr; who drops it, releases it.
class Asset : public Owner {
public:
    virtual ~Asset() = default;
    const std::string& Path() const { return _path; }

private:
    friend class ResourceStore;
    std::string _path;
};

class Text : public Asset { // .txt, .json, .csv, .bytes
public:
    std::string Content;
};

// Reads files of some endings into assets of one class. Declared once, at file scope, beside that class. Read runs on a worker where it says so.
struct AssetLoader {
    AssetLoader(const std::type_info& type, const char* endings, std::shared_ptr<Asset> (*read)(std::string bytes, std::string_view path));
    const std::type_info& type;
    const char* endings;                                                      // ".txt .json"
    std::shared_ptr<Asset> (*read)(std::string bytes, std::string_view path); // throws with a text that names file and line
    const AssetLoader* next;
    static const AssetLoader* first;
};

// A load that is under way. It never calls back inside the call that asked.
class AssetLoad : public Pending {
public:
    std::shared_ptr<Asset> Result() const { return _result; }
    template <class T> std::shared_ptr<T> ResultAs() const { return std::dynamic_pointer_cast<T>(_result); }
    bool Done() const override { return _done; }
    bool Failed() const override { return _done && !_result; }
    std::string Error() const override { return _error; }
    void Cancel();

private:
    friend class ResourceStore;
    std::shared_ptr<Asset> _result;
    std::string _error;
    bool _done = false;
};

class ResourceStore {
public:
    // None for a missing path, the wrong kind, or a path with "..", a leading "/" or a backslash. A missing name is logged once, with who asked.
    template <class T> std::shared_ptr<T> Load(std::string_view path) { return std::static_pointer_cast<T>(LoadAs(typeid(T), path, true)); }
    template <class T> std::shared_ptr<T> Peek(std::string_view path) {
        return std::static_pointer_cast<T>(LoadAs(typeid(T), path, false));
    }                                                                                       // a missing one is no fault
    template <class T> std::vector<std::shared_ptr<T>> LoadFolder(std::string_view folder); // of one kind, in name order
    template <class T> std::shared_ptr<AssetLoad> LoadAsync(std::string_view path, OwnerRef owner, Callback<void(std::shared_ptr<T>)> answer = {});
    bool Has(std::string_view path);
    std::vector<std::string> Paths(std::string_view folder = ""); // of everything below the folder, with extensions, in order
    void ReleaseUnused();                                         // drops what nobody holds; also when memory is low
    std::shared_ptr<Asset> LoadAs(const std::type_info& type, std::string_view path, bool complain);
    std::shared_ptr<AssetLoad> LoadAsyncAs(const std::type_info& type, std::string_view path, OwnerRef owner, Callback<void(std::shared_ptr<Asset>)> answer);

    ResourceStore();
    ~ResourceStore();

private:
    struct State;
    std::unique_ptr<State> _state;
};
inline constinit Global<ResourceStore> Resources;
}
