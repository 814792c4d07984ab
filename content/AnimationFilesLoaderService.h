#pragma once

#include "content/CachedFiles.h"
#include "content/IAnimationFilesLoaderService.h"
#include "content/Underway.h"

namespace Code {

class AnimationFilesLoaderService : public IAnimationFilesLoaderService
{
public:
    ~AnimationFilesLoaderService() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); } // an archive may still be on its way to the disk
    void Construct(AsyncResourceLoaderService& loader, FileCacheService& fileCacheService, CachedFiles& files,
        FileCorrections& corrections);
    Task<QString> DownloadAnimationFiles(QString src, std::stop_token stop, Progress progress) override;
    QString FolderOf(const QString& src) override;
    Task<> Await(QString folder, std::stop_token stop) override { return _files->Await(folder, stop); }
    Task<QString> FetchAnew(QString folder) override;
    std::optional<SpineData> LoadAnimationFiles(const QString& folder) const override { return FindFiles(folder); }
    QString EditionOf(const QString& folder) const override { return _corrections->EditionOf(folder); }
    static std::optional<SpineData> FindFiles(const QString& folder);

private:
    static constexpr int MostAttempts = 2; // in one run: one that is damaged at the server may be on every slide

    QString GetFolder(const QString& src) const;
    void Expect(const QString& folder, const QString& src, bool isGivenUp = false);
    Task<QString> Fetch(QString src, std::stop_token stop);
    Task<LoadedFile> Load(QString src, std::stop_token stop);
    std::optional<QString> FindKnown(const QString& src);
    static Task<> Unpack(QByteArray bytes, QString folder);
    Task<bool> Replace(QString folder, QByteArray bytes) const;

    AsyncResourceLoaderService* _loader = nullptr;
    FileCacheService* _fileCacheService = nullptr;
    CachedFiles* _files = nullptr;
    FileCorrections* _corrections = nullptr;
    Underway _downloads;
    std::map<QString, int> _damaged; // how often an archive was of no use
    // Archives for which the disk had no room; in kilobytes.
    QCache<QString, LoadedFile> _unwritten{64 * 1024};
    Subscription _forgotten;
    std::stop_source _life;
};

} // namespace Code
