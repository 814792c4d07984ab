#pragma once

#include "content/CachedFiles.h"
#include "content/ILoadImageFromWeb.h"
#include "content/bundles/IAssetSource.h"

namespace Code {

// Where the content comes in bundles, a path may also be the name of something in one.
class LoadImageFromWebService : public ILoadImageFromWeb
{
public:
    void Construct(CachedFiles& files, FileCorrections& corrections, std::vector<IAssetSource*> bundles);
    QString PathOf(const QString& url) override { return *_named.insert(_files->PathOf(url)).first; }
    bool IsThere(const QString& path) const override;
    Task<> UntilCorrected(const QString& path) const override { return _corrections->UntilCorrected(path); }
    void Want(const std::vector<QString>& paths) override;
    bool HasRoom() const override;
    void BringAhead(const std::vector<QString>& paths) override;
    Task<> BringAll(std::vector<QString> paths, size_t needed, Progress progress, std::stop_token stop) override;
    void BringNoMore() override;
    void KeepLongest(const std::vector<QString>& paths) override;

private:
    CachedFiles* _files = nullptr;
    FileCorrections* _corrections = nullptr;
    std::vector<IAssetSource*> _bundles;
    std::set<QString> _named; // since a chapter was opened last
};

} // namespace Code
