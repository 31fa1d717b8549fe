#include "engine/scene/read_ahead.h"
#include "engine/base/work.h"
#include "engine/platform/files.h"
#include "engine/scene/template.h"
#include <set>

namespace engine {

namespace {

// A template and all that it names, in the order in which they can be read: each one after those that it needs itself.
struct NamedTemplates {
    std::string folder;
    std::vector<std::string> paths;
    std::set<std::string, std::less<>> known;

    void Add(std::string_view path) {
        if (!known.emplace(path).second) return;
        std::string file = folder + "/" + std::string(path);
        auto text = Files->Read(file + ".template");
        if (!text) text = Files->Read(file + ".scene");
        if (!text) return;
        // Any text that is the path of a template counts. One too many does no harm.
        for (std::size_t begin = text->find('"'), end; begin != text->npos; begin = text->find('"', end + 1)) {
            end = text->find('"', begin + 1);
            if (end == text->npos) break;
            auto name = std::string_view(*text).substr(begin + 1, end - begin - 1);
            if (name.find('/') != name.npos) Add(name);
        }
        paths.emplace_back(path);
    }
};

class TemplatesAhead : public Pending {
public:
    explicit TemplatesAhead(std::string_view path) {
        auto named = std::make_shared<NamedTemplates>(Files->Content());
        auto search = [named, path = std::string(path)] { named->Add(path); };
        RunOnWorker(this, search, [this, named] {
            _paths = std::move(named->paths);
            _isFound = true;
            Step();
        });
    }
    bool Done() const override { return _isFound && _read.size() == _paths.size(); }

private:
    void Step() {
        if (Done()) return;
        _read.push_back(Resources->Peek<Template>(_paths[_read.size()]));
        Post(this, [this] { Step(); });
    }
    std::vector<std::string> _paths;
    std::vector<std::shared_ptr<Template>> _read;
    bool _isFound = false;
};

}

std::shared_ptr<Pending> ReadAhead(std::string_view path) { return std::make_shared<TemplatesAhead>(path); }

}
