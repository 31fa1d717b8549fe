#pragma once
#include <map>
#include <string>

struct sqlite3;

namespace backend {

// Texts by name in an SQLite file, which nobody else can open meanwhile. Whatever the disk refuses is a std::runtime_error,
// and leaves the file as it was.
class Database {
public:
    explicit Database(const std::string& path);
    ~Database();
    Database(const Database&) = delete;

    // Nothing was ever written.
    bool IsNew() const;

    std::map<std::string, std::string> Read() const;

    // Writes all of them in one transaction.
    void Write(const std::map<std::string, std::string>& texts);

    void Run(const char* statement);

private:
    [[noreturn]] void Fail() const;
    sqlite3* _file = nullptr;
};
}
