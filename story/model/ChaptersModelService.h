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
    const Seasons* FindListedSeasons(int storyId, const QString& locale, const std::vector<ChapterDto>& records) const;
    // `seasons` is null for a story that isn't published yet.
    Shared<Chapters> Build(const std::vector<ChapterDto>& records, const Seasons* seasons);

    IChaptersDtoService* _dtoService = nullptr;
    ISeasonsModelsService* _seasonsService = nullptr;
    // By chapter: shared by its models until the catalogue is read anew.
    std::map<int, decltype(ChapterModel::slides)> _slides;
    Shared<OrderedMap<int, std::vector<ChapterDto>>> _listed; // the last list of the whole catalogue, by story
    Shared<OrderedMap<int, Seasons>> _listedSeasons;
    QString _listedIn;
};

} // namespace Code
