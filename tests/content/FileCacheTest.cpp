/*
 * Checks the service that remembers the local path of each stored resource name and keeps these
 * pairs as one JSON object in its cache folder. The tests add pairs, wait for the tasks with
 * Finish() and call Restart(), so that later lookups depend on what has reached the disk. Cache()
 * asks the app anew at each use, so no test holds a reference across a restart.
 */
#include "platform/Files.h"
#include "tests/content/ContentFixture.h"

using namespace Code;
using namespace testing;

namespace {

struct FileCacheTest : ContentFixture
{
    FileCacheService& Cache() { return app->Get<FileCacheService>(); }
    QString Manifest() { return Cache().GetCacheFolderPath() + "/AssetsStorage.json"; }
};

TEST_F(FileCacheTest, RemembersItsFilesInOneManifest)
{
    EXPECT_EQ(ReadFile(Manifest()), "{}");
    const auto first = Cache().AddToStorage("/a.webp", "/cache/1");
    const auto second = Cache().AddToStorage("/b.webp", "/cache/2");
    Finish(WhenAll(first, second, Cache().AddToStorage("/a.webp", "/cache/3")));
    EXPECT_EQ(ReadFile(Manifest()), R"({"/a.webp":"/cache/1","/b.webp":"/cache/2"})") << "the first path stays";

    Restart();
    EXPECT_EQ(Cache().GetOfStorage("/b.webp"), "/cache/2");
    EXPECT_EQ(Cache().GetOfStorage("/c.webp"), std::nullopt);
}

TEST_F(FileCacheTest, FilesThatComeTogetherAreAllRemembered)
{
    std::vector<Task<>> added;
    for (int i = 0; i < 200; ++i)
        added.push_back(Cache().AddToStorage(QString("/%1.webp").arg(i), "/cache"));
    Finish(WhenAll(added));
    Restart();
    for (int i = 0; i < 200; ++i)
        EXPECT_EQ(Cache().GetOfStorage(QString("/%1.webp").arg(i)), "/cache") << i;
}

TEST_F(FileCacheTest, FilesAreFoundWhenTheDataHasMoved)
{
    // Only the part behind the old cache folder, cat.files, still counts and is looked up in the
    // present one. The folder must exist here, as an entry of the cache folder with nothing behind
    // it is forgotten.
    const auto path = Cache().GetCacheFolderPath() + "/cat.files";
    QDir().mkpath(path);
    const auto before = "/var/Data/Application/ZorvaneCache/1/Library/ZorvaneCache/cat.files";
    Finish(Cache().AddToStorage("/cat.zip", before));
    Restart();
    EXPECT_EQ(Cache().GetOfStorage("/cat.zip"), path);
    EXPECT_EQ(Cache().RemoveFile(path), "/cat.zip") << "also by whoever finds it damaged";
}

TEST_F(FileCacheTest, WhatWasGivenUpBeforeTheGameWasKilledIsntThere)
{
    // Nothing is ever written to this path, so the entry has to go at the restart.
    const auto path = Cache().GetCacheFolderPath() + "/cat.webp";
    Finish(Cache().AddToStorage("/cat.webp", path));
    Restart();
    EXPECT_EQ(Cache().GetOfStorage("/cat.webp"), std::nullopt);
}

TEST_F(FileCacheTest, AnUnreadableManifestIsSetAside)
{
    // One is cut off, one is an array instead of an object and one isn't JSON at all.
    for (const char* broken : {"{\"/a.webp\":\"/ca", "[1]", "\x89PNG"}) {
        WriteFile(Manifest(), broken);
        Restart();
        EXPECT_EQ(Cache().GetOfStorage("/a.webp"), std::nullopt);
        EXPECT_EQ(ReadFile(Manifest() + ".broken"), broken);
    }
    Finish(Cache().AddToStorage("/a.webp", "/cache/1"));
    Restart();
    EXPECT_EQ(Cache().GetOfStorage("/a.webp"), "/cache/1");
}

TEST_F(FileCacheTest, TellsItsSizeAndClears)
{
    Finish(Cache().AddToStorage("/a.webp", "/cache/1"));
    // The manifest lies in the measured folder; without it 1 << 20 and 2 << 20 bytes make exactly
    // 3 megabytes.
    QFile::remove(Manifest());
    const auto folder = Cache().GetCacheFolderPath();
    QDir().mkpath(folder + "/unpacked");
    WriteFile(folder + "/1", QByteArray(1 << 20, 'x'));
    WriteFile(folder + "/unpacked/2", QByteArray(2 << 20, 'x'));
    EXPECT_EQ(Cache().GetCacheSize(), 3);
    Cache().ClearFilesCache();
    EXPECT_EQ(Cache().GetCacheSize(), 0);
    EXPECT_EQ(Cache().GetOfStorage("/a.webp"), std::nullopt);
}

} // namespace
