#include "backend/database.h"
#include <memory>
#include <sqlite3.h>
#include <stdexcept>

namespace backend {
namespace {

using Statement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;

// Null for one that can't be done.
Statement Prepared(sqlite3* file, const char* text) {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(file, text, -1, &statement, nullptr);
    return {statement, sqlite3_finalize};
}

std::string TextAt(const Statement& row, int column) {
    auto* text = reinterpret_cast<const char*>(sqlite3_column_text(row.get(), column));
    return {text, std::size_t(sqlite3_column_bytes(row.get(), column))};
}

void Bind(const Statement& statement, int place, const std::string& text) {
    sqlite3_bind_text64(statement.get(), place, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);
}
}

Database::Database(const std::string& path) {
    try {
        if (sqlite3_open(path.c_str(), &_file)) Fail();
        // Somebody may just be looking into it.
        sqlite3_busy_timeout(_file, 1000);
        // Servers keep all records in memory, so two of them would overwrite each other's. The lock ends with the process.
        Run("PRAGMA locking_mode = EXCLUSIVE");
        Run("PRAGMA journal_mode = WAL");
        Run("PRAGMA synchronous = NORMAL");
    } catch (...) {
        bool isTaken = sqlite3_errcode(_file) == SQLITE_BUSY;
        sqlite3_close(_file);
        if (isTaken) throw std::runtime_error(path + " is in use. Does another server run on this folder?");
        throw;
    }
}
Database::~Database() { sqlite3_close(_file); }

void Database::Fail() const { throw std::runtime_error(std::string("The records: ") + sqlite3_errmsg(_file)); }

void Database::Run(const char* statement) {
    if (sqlite3_exec(_file, statement, nullptr, nullptr, nullptr)) Fail();
}

bool Database::IsNew() const {
    auto table = Prepared(_file, "SELECT 1 FROM sqlite_master");
    int result = sqlite3_step(table.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE) Fail();
    return result == SQLITE_DONE;
}

std::map<std::string, std::string> Database::Read() const {
    std::map<std::string, std::string> texts;
    auto row = Prepared(_file, "SELECT name, text FROM records");
    int result = sqlite3_step(row.get());
    for (; result == SQLITE_ROW; result = sqlite3_step(row.get())) texts[TextAt(row, 0)] = TextAt(row, 1);
    if (result != SQLITE_DONE) Fail();
    return texts;
}

void Database::Write(const std::map<std::string, std::string>& texts) {
    Run("BEGIN IMMEDIATE");
    try {
        Run("CREATE TABLE IF NOT EXISTS records (name TEXT PRIMARY KEY, text TEXT NOT NULL)");
        auto row = Prepared(_file, "REPLACE INTO records VALUES (?, ?)");
        for (auto& [name, text] : texts) {
            Bind(row, 1, name);
            Bind(row, 2, text);
            if (sqlite3_step(row.get()) != SQLITE_DONE) Fail();
            sqlite3_reset(row.get());
        }
        Run("COMMIT");
    } catch (...) {
        // After some failures it has ended already.
        sqlite3_exec(_file, "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}
}
