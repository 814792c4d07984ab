#pragma once

#include "story/model/IChaptersServices.h"

namespace Code {

class ISeasonsModelsService;
class IChaptersDtoService;

class ChaptersModelService : public IChaptersModelService
{
public:
    void Construct(IChaptersDtoService& dtoService, ISeasonsModelsService& seasonsService);
    Task<Shared<Chapters>> GetChaptersModels(
        int storyId, QString locale, ContentDelivery seasonsContentDelivery, std::stop_token stop) override;
    Task<Shared<OrderedMap<int, Shared<Chapters>>>> GetAllChaptersModels(
        QString locale, ContentDelivery seasonsContentDelivery, std::stop_token stop) override;

private:
    IChaptersDtoService* _dtoService = nullptr;
    ISeasonsModelsService* _seasonsService = nullptr;
};

} // namespace Code
