/*
 * Loads season DTOs over the two services handed to Construct, which must be called before either
 * request because both dereference the stored pointers.
 */
#pragma once

#include "story/model/ISeasonsServices.h"

namespace Code {

class IAppServerService;
class IRequestService;

class SeasonsDtoService : public ISeasonsDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);
    Task<Shared<std::vector<SeasonDto>>> GetSeasonsDto(int storyId, QString locale, std::stop_token stop) override;
    Task<Shared<OrderedMap<int, std::vector<SeasonDto>>>> GetAllStoriesSeasonsDto(
        QString locale, std::stop_token stop) override;

private:
    // Not owned: both services have to outlive this object.
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
};

} // namespace Code
