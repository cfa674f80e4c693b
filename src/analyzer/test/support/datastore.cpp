#include "support/datastore.h"

#include "keeve/controller.h"
#include "keeve/datastore.h"
#include "trindle/strings.h"

#include <algorithm>

using namespace gorv;
using namespace gorv::datastore;

Datastore::Datastore() {
    DataStoreParseUtility::initializeDatastoreExtensions(
        {{DatabaseType::SQLITE, "db", "sqlite", SQLITE_EXTENSION,
          "source=" + (folder_ / "gorv.db") + "|read_only=false"}});
}

Datastore::~Datastore() {
    DataStoreParseUtility::clear_db_vector();
}

void Datastore::store(const Row& row) {
    WriteData data;
    provider::set_text(data.header.name, row.provider);
    provider::set_text(data.header.hostname, row.hostname);
    provider::set_text(data.header.OptionID, row.OptionID);
    data.header.num_nodes = std::uint16_t(std::max<std::size_t>(row.node_names.size(), 1));
    data.header.ret = row.exit_status;
    data.header.timestamp.tv_sec = row.timestamp;
    data.node_names = str::vect_to_str(row.node_names, ",");
    data.stdout = row.stdout;
    data.stderr = row.stderr;
    data.header.stdout_size = std::int64_t(row.stdout.size());
    data.header.stderr_size = std::int64_t(row.stderr.size());
    DataStoreController::createDataStoreController().lock()->control(
        DataStoreParseUtility::get_datastore_vector().front().second, STORE_RESULT, nullptr, &data,
        nullptr);
}
