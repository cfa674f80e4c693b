// Who has a say in the shared directory. Whoever can rename a run's folders there can have the
// nodes run commands of his own.
#pragma once

#include <sys/types.h>

#include <string>

namespace gorv::collect {

// False, after an error record, when everybody could, or when root would be at the mercy of the
// directory's owner. Its group and the folders above it are trusted.
bool is_safe_to_share(const std::string& directory);

// Who owns what this process makes there: another than its own user where root is squashed.
uid_t owner_of_new_files(const std::string& directory);

} // namespace gorv::collect
