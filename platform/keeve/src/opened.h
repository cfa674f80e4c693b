// The datastores that are open in this process.
#pragma once

#include "keeve/extension.h"

#include <memory>
#include <vector>

namespace gorv::datastore {

struct Opened {
    DataStoreConfig config;
    std::shared_ptr<interface> extension; // the last owner closes it
};

// A copy: what is in it stays open for as long as the caller holds it.
std::vector<Opened> opened_datastores();

} // namespace gorv::datastore
