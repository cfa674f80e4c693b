// Files that are open by number, as the system's own functions take them.
#pragma once

#include <fcntl.h>
#include <unistd.h>

namespace gorv {

// Closed with the object.
class OpenFile {
public:
    explicit OpenFile(int number = -1) : number_(number) {}
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;
    ~OpenFile() { reset(); }

    // Below 0 when none is open.
    int number() const { return number_; }
    void reset(int number = -1) {
        if (number_ >= 0)
            close(number_);
        number_ = number;
    }

private:
    int number_;
};

struct Pipe {
    OpenFile reading, writing;

    // When this fails, errno says why.
    bool open() {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0)
            return false;
        reading.reset(ends[0]);
        writing.reset(ends[1]);
        return true;
    }
};

} // namespace gorv
