#pragma once

#include <csignal>
#include <sys/resource.h>

/** While it lives, files cannot grow beyond a size: writing then fails as on a full disk. */
class FullDisk
{
public:
    explicit FullDisk (rlim_t bytes)
    {
        std::signal (SIGXFSZ, SIG_IGN);
        getrlimit (RLIMIT_FSIZE, &before);
        auto limited = before;
        limited.rlim_cur = bytes;
        setrlimit (RLIMIT_FSIZE, &limited);
    }

    ~FullDisk() { setrlimit (RLIMIT_FSIZE, &before); }

private:
    rlimit before {};
};
