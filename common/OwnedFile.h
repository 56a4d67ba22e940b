#pragma once

#include <dirent.h>

#include <cstdio>
#include <memory>

struct FileCloser {
    void operator()(FILE* file) const { std::fclose(file); }
    void operator()(DIR* folder) const { closedir(folder); }
};

/// What `fopen` and `opendir` give, closed at the end of the scope.
using OwnedFile = std::unique_ptr<FILE, FileCloser>;
using OwnedFolder = std::unique_ptr<DIR, FileCloser>;
