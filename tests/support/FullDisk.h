#pragma once

#include <csignal>
#include <sys/resource.h>

namespace Code {

// As on a full disk: as long as it lives this program can write no file that is larger than that.
class FullDisk
{
public:
    explicit FullDisk(rlim_t largestFile = 0)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &_before);
        const rlimit most{largestFile, _before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &most);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &_before); }

private:
    rlimit _before;
};

} // namespace Code
