#pragma once

#include "platform/Event.h"
#include "platform/Json.h"
#include "platform/Task.h"

namespace Code {

// The folder in which downloaded pictures and sounds stay between runs, and its manifest: which file belongs to which
// address. A second list tells which version of each file the device has.
class FileCacheService
{
public:
    static constexpr auto CACHE_FOLDER_NAME = "ZorvaneCache";
    static constexpr auto MANIFEST_FILE = "AssetsStorage.json", MARKS_FILE = "AssetsMarks.json";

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
    // What DeviceRoom has given up isn't there any more. It happens by itself in each frame; whoever can't read a file
    // asks for it, before they take that for damaged.
    void ForgetGivenUp();
    Event<const QString&, const QString&> Forgotten; // the key and the path

    // The server's own mark of the version that the device has; null when it isn't known.
    QByteArray GetMark(const QString& key) const;
    // A null mark says that the server names none.
    void SetMark(const QString& key, const QByteArray& mark);
    // False when the last file came without a mark: then the server can't be asked for newer versions.
    bool AreThereMarks() const { return !_marks.contains(NoMarks); }

    // Made when it is missing.
    QString GetCacheFolderPath() const;
    // In megabytes.
    double GetCacheSize() const;
    void ClearFilesCache();
    // Room comes back once the last who has one of its files open lets go, too.
    Event<> Cleared;

private:
    using Manifest = OrderedMap<QString, QString>;
    // Whole manifests are written, one after the other: what came in meanwhile goes with the next.
    struct Writing
    {
        const char* File;
        int Version = 0, WrittenVersion = 0;
        std::optional<Task<>> Last{};
    };
    static inline const QString NoMarks; // stands among the marks when the server names none

    // Phones give an updated game another folder for its data, and move the files there. So the folder in the
    // manifest's paths is replaced by today's.
    static Manifest ReadManifest(const QString& path);
    static Manifest WithoutMissing(const Manifest& files, const QString& folder);
    QString PathOf(const char* file) const { return GetCacheFolderPath() + '/' + file; }
    Task<> WriteFiles() { return Write(_writingFiles, *_filesPathStorage); }
    Task<> Write(Writing& writing, const Manifest& manifest) const;

    std::optional<Manifest> _filesPathStorage;
    Manifest _marks;
    Writing _writingFiles{MANIFEST_FILE}, _writingMarks{MARKS_FILE};
    size_t _knownAsGivenUp = 0;
    Subscription _eachFrame;
    std::stop_source _life;
};

} // namespace Code
