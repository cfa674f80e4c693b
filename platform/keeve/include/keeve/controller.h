// The way in which results reach an opened datastore.
#pragma once

#include "keeve/extension.h"

#include <cstdint>
#include <memory>

namespace gorv::datastore {

class DataStoreController {
public:
    // The process's one controller; it never expires.
    static std::weak_ptr<DataStoreController> createDataStoreController();

    // Hands an operation to the extension (see interface::control) and returns its
    // status. The datastore stays open until the operation is done; one that has
    // been closed before gives OPERATION_UNSUCCESSFULL.
    int32_t control(std::weak_ptr<DataStoreExtension> extension, uint16_t operation, const void* in,
                    void* out, void* extra);
};

} // namespace gorv::datastore
