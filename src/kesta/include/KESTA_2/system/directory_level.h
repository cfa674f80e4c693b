// The way down through a directory tree. Links can lead back to a directory that the
// walk is still inside of; such a level repeats and is best left out.
//
//     void walk(const ustring8& path, const directory_level* above = nullptr) {
//         directory_level here(path, above);
//         if (here.repeats())
//             return;
//         ... walk(subdirectory, &here);

#pragma once

#include <sys/types.h>

#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::system {

class directory_level {
public:
    // `above` must outlive this level.
    directory_level(const strings::ustring8& path, const directory_level* above);

    bool repeats() const;

private:
    const directory_level* m_above;
    dev_t m_device = 0;
    ino_t m_inode = 0;
};

} // namespace KESTA_2_18::system
