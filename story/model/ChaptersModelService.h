#pragma once

#include "story/model/IChaptersServices.h"
#include "story/model/ISeasonsServices.h"

namespace Code {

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
    Task<Shared<std::vector<ChapterDto>>> FetchRecords(int storyId, QString locale, std::stop_token stop);
    // A story that isn't out has no seasons.
    Shared<Chapters> Build(const std::vector<ChapterDto>& records, const Seasons* seasons);

    IChaptersDtoService* _dtoService = nullptr;
    ISeasonsModelsService* _seasonsService = nullptr;
    std::map<int, decltype(ChapterModel::slides)> _slides;    // by chapter, since the whole catalogue was asked for
    Shared<OrderedMap<int, std::vector<ChapterDto>>> _listed; // by story, when all were asked for last
    QString _listedIn;
};

} // namespace Code
