// Gives each test an empty folder for its files. The test deletes it at its end.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include <unistd.h>

// Returns a path that ends with "/". If there is a folder from a test that has crashed, deletes it. Such a folder can
// have the same path, because the system uses process ids again.
inline std::string temporaryFolder(const std::string& name)
{
    const std::string path = testing::TempDir() + name + std::to_string(::getpid()) + "/";
    std::filesystem::remove_all(path);
    return path;
}
