#include "service/tls_key.h"

#include <mutex>

int vorn_tls_key_record::value_of(void* stored) {
    return int(reinterpret_cast<std::intptr_t>(stored));
}

int vorn_tls_key_record::get() const {
    return created_ ? value_of(pthread_getspecific(key_)) : 0;
}

void vorn_tls_key_record::set(int value) {
    if (!created_) {
        const std::lock_guard lock(creation_);
        if (!created_) {
            if (pthread_key_create(&key_, destructor_) != 0)
                return;
            created_ = true;
            registry_(vorn_serv_tls_key_release, this);
        }
    }
    pthread_setspecific(key_, reinterpret_cast<void*>(std::intptr_t(value)));
}

void vorn_serv_tls_key_release(void* record) {
    auto& self = *static_cast<vorn_tls_key_record*>(record);
    if (self.created_.exchange(false))
        pthread_key_delete(self.key_);
}
