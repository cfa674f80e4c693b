#include "KESTA_2/system/directory_level.h"

#include <sys/stat.h>

namespace KESTA_2_18::system {

directory_level::directory_level(const strings::ustring8& path, const directory_level* above)
    : m_above(above), m_followed(above ? above->m_followed : std::make_shared<std::set<link>>()) {
    struct stat status;
    if (stat(path.c_str(), &status) == 0) {
        m_device = status.st_dev;
        m_inode = status.st_ino;
    }
    for (const directory_level* level = above; level; level = level->m_above)
        m_repeats |= level->m_device == m_device && level->m_inode == m_inode;
    if (above && lstat(path.c_str(), &status) == 0 && S_ISLNK(status.st_mode))
        m_repeats |=
            !m_followed->emplace(above->m_device, above->m_inode, path.substr(path.rfind('/') + 1))
                 .second;
}

} // namespace KESTA_2_18::system
