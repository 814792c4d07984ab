#pragma once

#include "builder/story/StoryJob.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

namespace Code {

class IGlossaryDtoService;
class IItemsDtoService;
class LookDtoService;

// The names of a story's clothes and things, and its glossary, in a language other than Russian.
class StoryLocalizedCommonFilesDownloaderService
{
public:
    void Construct(LookDtoService& looks, IItemsDtoService& items, IGlossaryDtoService& glossary);
    Task<> DownloadLocalizedCommonFiles(Shared<StoryModel> story, StoryJob& job, std::stop_token token);

private:
    LookDtoService* _looks = nullptr;
    IItemsDtoService* _items = nullptr;
    IGlossaryDtoService* _glossary = nullptr;
};

} // namespace Code
