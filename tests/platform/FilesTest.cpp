#include "platform/Files.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/stat.h>

using namespace Code;

namespace {

TEST(FilesTest, APathOfOthersStaysInsideItsFolder)
{
    for (const char* path : {"a", "a/b.bundle", "a/../b", "..a", "a b/ü"})
        EXPECT_EQ(PathInside("/root", path), QString("/root/") + path);
    for (const char* path : {"", ".", "..", "../a", "a/../../b", "a/..", "/etc/passwd", "//a", "..\\a", "a\\..\\..\\b"})
        EXPECT_THROW(PathInside("/root", path), std::runtime_error) << path;
}

TEST(FilesTest, NoLinkLeadsOutOfAFolder)
{
    const QTemporaryDir place;
    const auto path = [&](const char* name) { return place.filePath(name); };
    QDir(place.path()).mkpath("real/a");
    QDir(place.path()).mkpath("elsewhere");
    for (const auto& [target, name] :
        {std::pair("real", "root"), {"elsewhere", "real/out"}, {"none", "real/nowhere"}, {"real/a", "real/inner"}})
        QFile::link(path(target), path(name));
    for (const char* inside : {"a", "a/new/file", "inner/file", "a/../new"})
        EXPECT_EQ(PathInside(path("root"), inside), path("root/") + inside);
    for (const char* outside : {"out", "out/new/file", "nowhere", "out/../file"})
        EXPECT_THROW(PathInside(path("root"), outside), std::runtime_error) << outside;
}

TEST(FilesTest, WhatIsPrivateNobodyElseCanRead)
{
    const QTemporaryDir folder;
    const QDir old(folder.filePath("old"));
    old.mkpath(".");
    QFile::setPermissions(old.path(), QFile::Permissions(0x7755));
    const auto before = umask(0);
    KeepPrivate({old.path(), folder.filePath("none")});
    QDir(folder.path()).mkpath("new");
    WriteFile(folder.filePath("file"), "text");
    umask(before);
    for (const char* name : {"old", "new", "file"})
        EXPECT_FALSE(QFileInfo(folder.filePath(name)).permissions() & QFile::Permissions(0x0077)) << name;
    EXPECT_TRUE(QFileInfo(old.path()).isWritable());
}

} // namespace
