#pragma once

#include "builder/story/StoryJob.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryModel.h"

namespace Code {

class IGlossaryDtoService;
class IItemsDtoService;
class LookDtoService;
class StoryReview;

// The names of a story's clothes and things, and its glossary, in a language other than Russian.
class StoryLocalizedCommonFilesDownloaderService
{
public:
    void Construct(
        LookDtoService& looks, IItemsDtoService& items, IGlossaryDtoService& glossary, const StoryReview& review);
    Task<> DownloadLocalizedCommonFiles(
        Shared<StoryModel> story, Chapters chapters, StoryJob& job, std::stop_token token);

private:
    const StoryReview* _review = nullptr;
    LookDtoService* _looks = nullptr;
    IItemsDtoService* _items = nullptr;
    IGlossaryDtoService* _glossary = nullptr;
};

} // namespace Code
