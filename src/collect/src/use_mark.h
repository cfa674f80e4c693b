// Tells other collections that a directory is in use, until this process ends in whatever way.
#pragma once

#include <string>

class UseMark {
public:
    // Without a mark, as where the file system has no locks, nobody takes the directory for
    // abandoned.
    explicit UseMark(const std::string& directory);
    ~UseMark();
    UseMark(const UseMark&) = delete;
    UseMark& operator=(const UseMark&) = delete;

    // Whether a process of this host has marked the directory and is gone.
    static bool is_abandoned(const std::string& directory);

private:
    int file_;
};
