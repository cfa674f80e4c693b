#include "opened.h"

#include "keeve/controller.h"
#include "keeve/datastore.h"
#include "trindle/library.h"
#include "trindle/log.h"

#include <algorithm>
#include <exception>
#include <iterator>
#include <mutex>
#include <stdexcept>
#include <utility>

namespace gorv::datastore {

namespace {

std::mutex mutex;
std::vector<Opened> opened;
time_t unique_timestamp = 0;

Opened open_datastore(const DataStoreConfig& config) {
    const std::string failure = "Unable to open datastore '" + config.instance_name + "'";
    if (config.datastoreExtensionPath.empty())
        throw std::runtime_error(failure + ": no file of the datastore extension '" +
                                 config.datastoreExtensionName + "' was found");

    // It stays loaded: objects and static destructors may outlive the list.
    Library library(config.datastoreExtensionPath, RTLD_NOW | RTLD_NODELETE);
    const auto create = library.function<interface*()>("create");
    const auto destroy = library.function<void(interface*)>("destroy");
    if (!create || !destroy)
        throw std::runtime_error(failure + ": " + library.error());

    std::shared_ptr<interface> extension;
    try {
        interface* object = create();
        if (!object)
            throw std::runtime_error("it has made no object");
        extension.reset(object, [destroy](interface* closing) {
            closing->close();
            destroy(closing);
        });
    } catch (const std::exception& error) {
        throw std::runtime_error(failure + ": " + config.datastoreExtensionPath + ": " +
                                 error.what());
    }
    if (extension->open(config.source_parameters) != DataStoreExtension::OPERATION_SUCCESSFULL)
        throw std::runtime_error(failure); // the parameters may hold a password
    return {config, std::move(extension)};
}

// All of them or none.
void open_datastores(const std::vector<DataStoreConfig>& configs) {
    std::vector<Opened> added;
    for (const DataStoreConfig& config : configs)
        added.push_back(open_datastore(config));
    const std::lock_guard lock(mutex);
    std::move(added.begin(), added.end(), std::back_inserter(opened));
}

} // namespace

std::vector<Opened> opened_datastores() {
    const std::lock_guard lock(mutex);
    return opened;
}

void DataStoreParseUtility::initializeDatastoreExtensions(
    const std::vector<DataStoreConfig>& configs) {
    clear_db_vector();
    open_datastores(configs);
}

void DataStoreParseUtility::insert_db_instance(std::vector<DataStoreConfig>& configs) {
    fillInVacantFields(configs);
    open_datastores(configs);
}

std::vector<std::pair<DataStoreConfig, std::weak_ptr<DataStoreExtension>>>
DataStoreParseUtility::get_datastore_vector() {
    std::vector<std::pair<DataStoreConfig, std::weak_ptr<DataStoreExtension>>> result;
    for (Opened& datastore : opened_datastores())
        result.emplace_back(std::move(datastore.config), datastore.extension);
    return result;
}

void DataStoreParseUtility::clear_db_vector() {
    std::vector<Opened> closing; // ends after the lock
    const std::lock_guard lock(mutex);
    closing.swap(opened);
}

void DataStoreParseUtility::set_unique_timestamp(time_t now) {
    const std::lock_guard lock(mutex);
    unique_timestamp = std::max(now, unique_timestamp + 1);
}

time_t DataStoreParseUtility::get_unique_timestamp() {
    const std::lock_guard lock(mutex);
    return unique_timestamp;
}

std::weak_ptr<DataStoreController> DataStoreController::createDataStoreController() {
    static const auto controller = std::make_shared<DataStoreController>();
    return controller;
}

int32_t DataStoreController::control(std::weak_ptr<DataStoreExtension> extension,
                                     uint16_t operation, const void* in, void* out, void* extra) {
    const std::shared_ptr<DataStoreExtension> held = extension.lock();
    if (held == nullptr)
        return DataStoreExtension::OPERATION_UNSUCCESSFULL;
    auto* datastore = dynamic_cast<interface*>(held.get());
    if (datastore == nullptr)
        return DataStoreExtension::UNSUPPORTED_OPERATION;
    try {
        return datastore->control(operation, in, out, extra);
    } catch (const std::exception& error) {
        log::ErrorLog(log::ERROR) << "The datastore failed: " << error.what();
        return DataStoreExtension::OPERATION_UNSUCCESSFULL;
    }
}

} // namespace gorv::datastore
