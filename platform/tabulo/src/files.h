// How SQLite reaches files. It finds a database's journal, log and shared memory by their names
// alone: a stranger who may write beside a database could have his own obeyed, or filled with what
// others store.
#pragma once

#include <string>

namespace tabulo1 {

// The layer for sqlite3_open_v2. It uses a file beside a database only when that belongs to root,
// to the user or to somebody who may write the database, and never a super-journal: it names
// further files, and SQLite deletes what a journal calls so.
const char* guardedFiles(bool lockWithDirectories);

// The file beside a database for which it isn't opened; empty when there is none.
std::string strangersFile(const std::string& database);

} // namespace tabulo1
