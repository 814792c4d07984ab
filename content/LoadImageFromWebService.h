#pragma once

#include "content/CachedFiles.h"
#include "content/ILoadImageFromWeb.h"

namespace Code {

class LoadImageFromWebService : public ILoadImageFromWeb
{
public:
    void Construct(CachedFiles& files, FileCorrections& corrections)
    {
        _files = &files;
        _corrections = &corrections;
    }
    QString PathOf(const QString& url) override { return _files->PathOf(url); }
    bool IsThere(const QString& path) const override { return _files->IsThere(path); }
    Task<> UntilCorrected(const QString& path) const override { return _corrections->UntilCorrected(path); }
    void Want(const std::vector<QString>& paths) override { _files->Want(paths); }
    Task<> BringAll(std::vector<QString> paths, size_t needed, Progress progress, std::stop_token stop) override
    {
        _files->BringAll(paths);
        paths.resize(std::min(needed, paths.size()));
        return _files->AwaitMany(std::move(paths), std::move(progress), std::move(stop));
    }

private:
    CachedFiles* _files = nullptr;
    FileCorrections* _corrections = nullptr;
};

} // namespace Code
