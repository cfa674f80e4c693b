#include "collect/provider_output.h"

#include "keeve/controller.h"
#include "provider/czmq_ptr.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <sys/file.h>
#include <unistd.h>

#include <array>
#include <cstring>
#include <iostream>
#include <string_view>

using namespace gorv;
using provider::get_text, provider::set_text;

namespace {

struct Part {
    const char* name;
    std::string_view bytes;
};

// A result as it is sent and saved.
std::array<Part, 4> parts(const provider_output& result) {
    return {{{"header", {reinterpret_cast<const char*>(&result.header), sizeof result.header}},
             {"stdout", result.stdout},
             {"stderr", result.stderr},
             {"nodes_csv", result.nodes_csv}}};
}

bool write_all(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = write(file, bytes.data(), bytes.size());
        if (count < 0 && errno != EINTR)
            return false;
        if (count > 0)
            bytes.remove_prefix(static_cast<std::size_t>(count));
    }
    return true;
}

// The next frame, which must have the given size.
bool next_frame(zmsg_t* message, std::int64_t size, std::string& text) {
    zframe_t* frame = zmsg_next(message);
    if (size < 0 || zframe_size(frame) != static_cast<std::size_t>(size))
        return false;
    text.assign(reinterpret_cast<const char*>(zframe_data(frame)), zframe_size(frame));
    return true;
}

datastore::WriteData to_row(const provider_output& result) {
    datastore::WriteData row;
    row.stdout = result.stdout;
    row.stderr = result.stderr;
    row.header = result.header;
    row.node_names = result.nodes_csv;
    return row;
}

std::int32_t control(const provider_output::Datastore& datastore, std::uint16_t operation,
                     void* data) {
    const auto controller = datastore::DataStoreController::createDataStoreController().lock();
    return controller ? controller->control(datastore.second, operation, nullptr, data, nullptr)
                      : datastore::DataStoreExtension::OPERATION_UNSUCCESSFULL;
}

} // namespace

std::string provider_output::node() const {
    return get_text(*header.nodename ? header.nodename : header.hostname);
}

void provider_output::update_hostname() {
    if (gethostname(header.hostname, sizeof header.hostname) != 0)
        log::ErrorLog(log::ERROR) << str::errno_text("Unable to get hostname");
}

void provider_output::update_username() {
    if (const int error = getlogin_r(header.username, sizeof header.username)) {
        set_text(header.username, "Unknown");
        log::ErrorLog(log::DEBUG) << "Username set as 'Unknown' after getlogin_r failed with "
                                  << "error code: " << error;
    }
}

bool provider_output::send(void* socket) const {
    zmsg_t* message = zmsg_new();
    for (const Part& part : parts(*this))
        zmsg_addmem(message, part.bytes.data(), part.bytes.size());
    if (zmsg_send(&message, socket) == 0)
        return true;
    std::cerr << "zmsg_send: " << errno << '\n';
    zmsg_destroy(&message);
    return false;
}

bool provider_output::recv(void* socket) {
    const czmq::Message message(socket ? zmsg_recv(socket) : nullptr);
    if (!message)
        return false;
    const std::size_t total = zmsg_content_size(message.get());
    zframe_t* frame = zmsg_first(message.get());
    bool good = zmsg_size(message.get()) == 4 && zframe_size(frame) == sizeof header;
    if (good)
        std::memcpy(&header, zframe_data(frame), sizeof header);
    good = good && next_frame(message.get(), header.stdout_size, stdout) &&
           next_frame(message.get(), header.stderr_size, stderr);
    if (!good) {
        log::ErrorLog(log::ERROR) << "Unrecognized message format";
        return false;
    }
    frame = zmsg_next(message.get());
    const char* names = reinterpret_cast<const char*>(zframe_data(frame));
    nodes_csv.assign(names, strnlen(names, zframe_size(frame)));

    log::ErrorLog(log::INFO) << "Received data provider '" << get_text(header.name) << "' from "
                             << get_text(header.hostname) << " (" << total << " bytes)";
    return true;
}

bool provider_output::save(std::string& path) const {
    const int file = mkstemp(path.data());
    if (file < 0) {
        log::ErrorLog(log::ERROR) << str::errno_text("Error creating output file '" + path + "'");
        return false;
    }
    // Whoever collects the files takes the lock too, and so never sees half a result.
    if (flock(file, LOCK_EX) != 0)
        log::ErrorLog(log::WARNING) << str::errno_text("Unable to lock file '" + path + "'");
    const char* failed = nullptr;
    int error = 0;
    for (const Part& part : parts(*this))
        if (!failed && !write_all(file, part.bytes)) {
            failed = part.name;
            error = errno;
        }
    if (failed)
        unlink(path.c_str()); // while it is locked
    // Ends the lock too. A file system may report only now that it had no room.
    if (close(file) != 0 && !failed) {
        failed = "file";
        error = errno;
        unlink(path.c_str());
    }
    if (failed)
        log::ErrorLog(log::ERROR) << str::errno_text(std::string("Error writing ") + failed, error);
    return !failed;
}

bool provider_output::dbwrite(const Datastore& datastore) const {
    using datastore::DataStoreExtension;
    datastore::WriteData row = to_row(*this);
    const std::int32_t status = control(datastore, datastore::STORE_RESULT, &row);
    if (status == DataStoreExtension::OPERATION_SUCCESSFULL)
        return true;
    log::ErrorLog(log::NOTICE) << (status == DataStoreExtension::UNSUPPORTED_OPERATION
                                       ? "Write operation is unsupported for data source "
                                       : "Write failed for data source ")
                               << datastore.first.instance_name;
    return false;
}

bool provider_output::dbwrite(const std::vector<provider_output>& results,
                              const Datastore& datastore) {
    std::vector<datastore::WriteData> rows;
    for (const provider_output& result : results)
        rows.push_back(to_row(result));
    return control(datastore, datastore::STORE_RESULTS, &rows) ==
           datastore::DataStoreExtension::OPERATION_SUCCESSFULL;
}
