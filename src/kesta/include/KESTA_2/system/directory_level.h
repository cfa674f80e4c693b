// The way down through a directory tree. Links can lead back to a directory that the
// walk is still inside of, and directories that link to each other have more ways than
// can be walked. So a level repeats, and is best left out, when the walk is inside of it
// or has followed the same link before.
//
//     void walk(const ustring8& path, const directory_level* above = nullptr) {
//         directory_level here(path, above);
//         if (here.repeats())
//             return;
//         ... walk(subdirectory, &here);

#pragma once

#include <memory>
#include <set>
#include <tuple>

#include <sys/types.h>

#include "KESTA_2/strings/ustring8.h"

namespace KESTA_2_18::system {

class directory_level {
public:
    // `above` must outlive this level.
    directory_level(const strings::ustring8& path, const directory_level* above);

    bool repeats() const { return m_repeats; }

private:
    using link = std::tuple<dev_t, ino_t, strings::ustring8>; // its directory and its name

    const directory_level* m_above;
    std::shared_ptr<std::set<link>> m_followed; // by the whole walk
    dev_t m_device = 0;
    ino_t m_inode = 0;
    bool m_repeats = false;
};

} // namespace KESTA_2_18::system
