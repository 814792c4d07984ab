#pragma once

#include "story/model/IStoriesServices.h"

namespace Code {

class IAppServerService;
class IRequestService;

class StoriesDtoService : public IStoriesDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);
    Task<Shared<std::vector<StoryDto>>> GetStoriesDto(Progress progress, QString locale, std::stop_token stop) override;
    QString GetUrlPrefix() const override;

private:
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
};

} // namespace Code
