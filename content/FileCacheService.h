#pragma once

#include "platform/Json.h"
#include "platform/Task.h"

namespace Code {

// The folder in which downloaded pictures and sounds stay between runs, and its manifest: which file belongs to which
// address.
class FileCacheService
{
public:
    static constexpr auto CACHE_FOLDER_NAME = "ZorvaneCache";
    static constexpr auto MANIFEST_FILE = "AssetsStorage.json";

    ~FileCacheService() { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); } // a manifest may still be on its way to the disk

    // Before anything is looked up. An unreadable manifest is set aside.
    Task<> Initialize();
    // The local path; nothing when the file was never fetched.
    std::optional<QString> GetOfStorage(const QString& key) const;
    // A key that is there already keeps its path. Done when the manifest is written.
    Task<> AddToStorage(QString key, QString value);
    // For a file that is damaged or gone: forgets it, and tells its key.
    std::optional<QString> RemoveFile(const QString& path);

    // Made when it is missing.
    QString GetCacheFolderPath() const;
    // In megabytes.
    double GetCacheSize() const;
    void ClearFilesCache();

private:
    using Manifest = OrderedMap<QString, QString>;
    static Manifest ReadManifest(const QString& path);
    QString GetManifestPath() const { return GetCacheFolderPath() + '/' + MANIFEST_FILE; }
    Task<> WriteManifest();

    std::optional<Manifest> _filesPathStorage;
    // Whole manifests are written, one after the other: what came in meanwhile goes with the next.
    int _version = 0, _writtenVersion = 0;
    std::optional<Task<>> _writing;
    std::stop_source _life;
};

} // namespace Code
