#pragma once

#include "content/CachedFiles.h"
#include "content/ILoadImageFromWeb.h"

namespace Code {

class LoadImageFromWebService : public ILoadImageFromWeb
{
public:
    void Construct(CachedFiles& files) { _files = &files; }
    Task<QString> LoadImageFromUrl(QString url, std::stop_token stop, Progress, bool wait) override
    {
        return _files->Fetch(std::move(url), std::move(stop), wait);
    }
    std::shared_ptr<const void> GoOnWithout() override { return _files->GoOnWithout(); }

private:
    CachedFiles* _files = nullptr;
};

} // namespace Code
