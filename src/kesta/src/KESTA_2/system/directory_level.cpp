#include "KESTA_2/system/directory_level.h"

#include <sys/stat.h>

namespace KESTA_2_18::system {

directory_level::directory_level(const strings::ustring8& path, const directory_level* above)
    : m_above(above) {
    struct stat status;
    if (stat(path.c_str(), &status) == 0) {
        m_device = status.st_dev;
        m_inode = status.st_ino;
    }
}

bool directory_level::repeats() const {
    for (const directory_level* level = m_above; level; level = level->m_above)
        if (level->m_device == m_device && level->m_inode == m_inode)
            return true;
    return false;
}

} // namespace KESTA_2_18::system
