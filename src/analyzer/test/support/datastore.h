// An SQLite datastore that is open as long as the object lives.
#pragma once

#include "model/row.h"
#include "temporary_directory.h"

class Datastore {
public:
    Datastore();
    ~Datastore();

    // Adds the result to the run that DataStoreParseUtility::set_unique_timestamp has
    // begun. The row's id, database and unique timestamp don't matter.
    void store(const gorv::datastore::Row& row);

private:
    TemporaryDirectory folder_;
};
