/*
 * Gets a chapter's slide records through two services that it doesn't own: Construct must come
 * first, and both must outlive this object.
 */
#pragma once

#include "story/model/ISlidesServices.h"

namespace Code {

class IAppServerService;
class IRequestService;

class SlidesDtoService : public ISlidesDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);
    Task<Shared<std::vector<SlideDto>>> GetSlidesDto(int chapterId, QString locale, std::stop_token stop) override;

private:
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
};

} // namespace Code
