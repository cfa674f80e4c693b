#include "sqlite.h"

#include "keeve/datastore.h"
#include "keeve/schema.h"
#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <fcntl.h>
#include <unistd.h>

#include <stdexcept>

namespace gorv::datastore {

SqliteConfig::SqliteConfig() : source(DEFAULT_DATA_SOURCE) {
    name = DEFAULT_DATASTORE_NAME;
    backend = default_backend;
}

std::string SqliteConfig::get_source_str() const {
    return str::expand_path(source.empty() ? DEFAULT_DATA_SOURCE : source);
}

Sqlite::Sqlite() {
    version = 20190;
    name = "default-datatstore-extension";
    type = DatabaseType::SQLITE;
    // For every host its latest row of the provider "uname", if there is one.
    const std::string& view = table_view;
    latest_uname_query =
        "SELECT * FROM (SELECT DISTINCT Hostname FROM " + view +
        ") hosts NATURAL LEFT JOIN (SELECT " + view + ".Hostname, STDOUT, Encoding, rowid FROM " +
        view + " JOIN (SELECT Hostname, MAX(Timestamp) AS Timestamp FROM " + view +
        "  WHERE Provider='uname' GROUP BY Hostname) ts ON Provider='uname' AND " + view +
        ".Hostname=ts.Hostname AND    " + view + ".Timestamp=ts.Timestamp) unames";
}

Sqlite::~Sqlite() {
    Sqlite::close();
}

int32_t Sqlite::open(const std::string& parameters) {
    if (parse_sqlite_params(parameters, config.source, config.read_only) &&
        (config.read_only ? open_read() : open_write()))
        return OPERATION_SUCCESSFULL;
    log::ErrorLog(log::WARNING) << "Incorrect input format detected. Correct format is "
                                   "read_only=<true|false>|source=<DB Path>";
    return OPERATION_UNSUCCESSFULL;
}

int32_t Sqlite::close() {
    connection.reset();
    return OPERATION_SUCCESSFULL;
}

bool Sqlite::open_write() {
    const std::string path = config.get_source_str();
    const std::string folder = str::dirname(path);
    if (!fs::try_makedirs(folder)) {
        log::ErrorLog(log::ERROR) << "Could not create datastore output directory '" << folder
                                  << "', aborting";
        return false;
    }
    const int file = fs::open_guarded(path, O_RDWR | O_CREAT, 0660);
    if (file < 0) {
        log::ErrorLog(log::ERROR) << str::errno_text("Error opening datastore file '" + path + "'");
        return false;
    }
    // SQLite opens it anew, by a name: this one holds no link, and none that comes later is
    // followed.
    const std::string real_path = fs::abspath(fs::descriptor_path(file));
    ::close(file);

    tabulo1::Connection* opened = nullptr;
    const int status =
        tabulo1::newConnection(real_path.c_str(), tabulo1::NO_LINKS, "unix-dotfile", &opened);
    connection.reset(opened);
    if (status != 0) {
        connection.reset();
        return false;
    }

    struct Step {
        std::string sql;
        const char* failure;
    };
    const auto index = [](const std::string& name, const std::string& columns) {
        return Step{"CREATE INDEX IF NOT EXISTS " + name + " ON provider_datastore(" + columns +
                        ")",
                    "Could not create index in the datastore: "};
    };
    for (const Step& step :
         {Step{default_create_table_query, "\nCould not create table in the datastore: "},
          Step{default_create_view_query, "\nCould not create table view in the datastore: "},
          index("idx_prov_host_ts_opt", "Provider,Hostname,Unique_timestamp,OptionID"),
          index("idx_timestamp", "Unique_timestamp"), index("idx_optionID", "OptionID"),
          index("idx_provider", "Provider"), index("idx_host", "Hostname"),
          // Or a folder where no journal can be made would only show when results have come.
          Step{"BEGIN IMMEDIATE; PRAGMA user_version = 0; ROLLBACK",
               "Could not write to the datastore: "}}) {
        if (connection->issueCommand(step.sql.c_str()) == 0)
            continue;
        report(step.failure);
        connection.reset();
        return false;
    }
    return true;
}

bool Sqlite::open_read() {
    const std::string path = config.get_source_str();
    const std::string database = "Database file " + path;
    const std::string& view = table_view;
    const auto fail = [this](const std::string& text) {
        connection.reset();
        throw std::runtime_error(text);
    };
    const auto error = [this] {
        return std::string("Error <") + connection->getLastErrorInfo() + "> ";
    };

    if (!fs::file_exists(path))
        fail(database + " does not seem to exist");
    const int file = fs::open_guarded(path, O_RDONLY);
    if (file < 0)
        fail(database + " does not seem to be accessible");
    ::close(file);

    tabulo1::Connection* opened = nullptr;
    const int status = tabulo1::newConnection(path.c_str(), 0, &opened);
    connection.reset(opened);
    if (connection == nullptr)
        fail("Error opening " + database);
    if (status != 0)
        fail(error() + "opening " + database);

    tabulo1::DataReader* made = nullptr;
    const std::string locating = "attempting to locate view " + view + " in the " + database;
    if (connection->getDataReader(
            ("SELECT name FROM sqlite_master where type='view' and name='" + view + "'").c_str(),
            &made) != 0)
        fail(error() + locating);
    tabulo1::AutoPtr<tabulo1::DataReader> reader(made);
    if (reader->readRow() != 0)
        fail("Error " + locating);

    const std::string counting =
        "attempting to get number of rows in in the " + view + " view from ";
    // One is enough: to count them all takes long.
    if (connection->getDataReader(
            ("SELECT COUNT(*) FROM (SELECT 1 FROM " + view + " LIMIT 1)").c_str(), &made) != 0)
        fail(error() + counting + "the " + database);
    reader.reset(made);
    int rows = 0;
    reader->bindColumn(0, rows);
    if (reader->readRow() != 0)
        fail(error() + counting + database);
    if (rows <= 0)
        fail(database + " does not contain any rows in the view " + view +
             ". Please make sure the datastore is populated first.");
    return true;
}

void Sqlite::report(const std::string& failure) const {
    const std::string error = connection->getLastErrorInfo();
    log::ErrorLog(log::ERROR) << failure << error;
    const std::string advice = translateError(error, config.source);
    if (!advice.empty())
        log::ErrorLog(log::ERROR) << advice;
}

std::string translateError(std::string error_text, const std::string& path) {
    if (error_text != "database is locked")
        return "";
    std::string advice = "\nMake sure that your sqlite database is not currently being "
                         "accessed by an instance of " +
                         std::string(version::product_name) +
                         ".\n"
                         "Locks held by a process/user can be identified via 'fuser -mv " +
                         path +
                         "' command. This will return the pid(s) for the "
                         "process(es) holding the lock.\n\n"
                         "If no process is holding the lock, then sqlite recommends running "
                         "the following to restore access to the database: 'cp -rp " +
                         path +
                         " my_temp.db' (This should copy all the "
                         "contents of the database, without locks).\n"
                         "Then run: 'mv my_temp.db " +
                         path +
                         "' (This will restore the database back to "
                         "the original name, absent any locks).\n";
    const std::string file = str::expand_path(path);
    if (tabulo1::locksWithDotFiles(file.c_str()))
        advice += "On this file system the lock is the directory '" + file +
                  ".lock': remove it if no process is using the database.\n";
    return advice;
}

} // namespace gorv::datastore

gorv::datastore::interface* create() {
    return new gorv::datastore::Sqlite;
}
void destroy(gorv::datastore::interface* extension) {
    delete extension;
}
