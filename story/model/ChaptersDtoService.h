/*
 * Implements the chapters' requests on top of two borrowed services, and holds no records itself.
 */
#pragma once

#include "story/model/IChaptersServices.h"

namespace Code {

class IAppServerService;
class IRequestService;

class ChaptersDtoService : public IChaptersDtoService
{
public:
    void Construct(IRequestService& requestService, IAppServerService& appServerService);
    Task<Shared<std::vector<ChapterDto>>> GetChaptersDto(int storyId, QString locale, std::stop_token stop) override;
    Task<Shared<OrderedMap<int, std::vector<ChapterDto>>>> GetAllStoriesChaptersDto(
        QString locale, std::stop_token stop) override;

private:
    // Both are null until Construct, which must come before the first request. They have to
    // outlive this object.
    IRequestService* _requestService = nullptr;
    IAppServerService* _appServerService = nullptr;
};

} // namespace Code
