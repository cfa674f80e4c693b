#include "collect/server_key.h"

#include "pimmet/shared_file.h"
#include "provider/czmq_ptr.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <cerrno>

namespace gorv::collect {

namespace {

constexpr std::size_t KEY_LENGTH = 40; // in Z85, the text form of CURVE keys

std::string key_file(const std::string& run_dir) {
    return run_dir + "/server_key";
}

} // namespace

bool protect_server(void* socket, const std::string& run_dir) {
    const std::string path = key_file(run_dir);
    const czmq::Certificate keys(zcert_new());
    if (!shared_file::write(path, zcert_public_txt(keys.get()) + std::string("\n"))) {
        log::ErrorLog(log::ERROR) << str::errno_text("Error writing '" + path + "'");
        return false;
    }
    zcert_apply(keys.get(), socket);
    zsock_set_curve_server(socket, 1);
    return true;
}

bool protect_sender(void* socket, const std::string& run_dir) {
    const std::string path = key_file(run_dir);
    const auto text = shared_file::read(path);
    if (!text && errno == ENOENT)
        return true;
    const std::string key = str::stripws(text.value_or(""));
    if (key.size() != KEY_LENGTH) {
        // Without the key the server would never take the results, and we'd wait for it.
        log::ErrorLog(log::ERROR) << "There is no usable key in '" << path << "'";
        return false;
    }
    zcert_apply(czmq::Certificate(zcert_new()).get(), socket);
    zsock_set_curve_serverkey(socket, key.c_str());
    return true;
}

} // namespace gorv::collect
