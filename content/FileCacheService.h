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

    // Once in a run, before anything is looked up. An unreadable manifest is set aside.
    Task<> Initialize();
    // The local path; nothing when the file was never fetched.
    std::optional<QString> GetOfStorage(const QString& key) const;
    // A key that is there already keeps its path.
    Task<> AddToStorage(QString key, QString path);
    // Forgets a damaged file. The key that it belonged to; nothing when there is none.
    std::optional<QString> RemoveFile(const QString& path);

    // Made when it is missing.
    QString GetCacheFolderPath() const;
    // In megabytes.
    double GetCacheSize() const;
    void ClearFilesCache();

private:
    Task<> WriteManifest();

    std::optional<OrderedMap<QString, QString>> _filesPathStorage;
    bool _isInitialized = false;
    bool _isWriting = false;
    bool _isStale = false;
};

} // namespace Code
