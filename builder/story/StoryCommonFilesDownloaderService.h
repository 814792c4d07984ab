/*
 * Declares a service that works on the common part of a StoryJob; Construct has to come first,
 * since the pointers to its helpers start as null.
 */
#pragma once

#include "builder/story/StoryJob.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryContent.h"
#include "story/model/StoryModel.h"

namespace Code {

class IGlossaryDtoService;
class IItemsDtoService;
class IStatGroupsDtoService;
class LookDtoService;
class RegularDownloaderService;
class StoryPacking;
class StoryReview;
class VideoClipsDownloaderService;
struct CharacterDto;
struct FavoriteWardrobeRecord;

// What all chapters of a story share: its people and their clothes, things, glossary, points, previews and films.
class StoryCommonFilesDownloaderService
{
public:
    void Construct(LookDtoService& looks, IItemsDtoService& items, IGlossaryDtoService& glossary,
        IStatGroupsDtoService& statGroups, RegularDownloaderService& regularDownloaderService,
        const StoryPacking& packing, VideoClipsDownloaderService& films, const StoryReview& review);

    // The job is taken by reference and can't be copied, so it must outlive the returned task. The
    // story, the chapters and the token come by value and don't tie the caller.
    Task<> DownloadCommonFiles(Shared<StoryModel> story, Chapters chapters, StoryJob& job, std::stop_token token);

private:
    // The characters, chapters and content are taken by value, so the caller's own may go away
    // while the task waits; only the job must stay alive until it ends.
    Task<std::vector<FavoriteWardrobeRecord>> GetFavorites(
        std::vector<CharacterDto> characters, Chapters chapters, StoryContent content, StoryJob& job);

    LookDtoService* _looks = nullptr;
    IItemsDtoService* _items = nullptr;
    IGlossaryDtoService* _glossary = nullptr;
    IStatGroupsDtoService* _statGroups = nullptr;
    RegularDownloaderService* _regularDownloaderService = nullptr;
    const StoryPacking* _packing = nullptr;
    VideoClipsDownloaderService* _films = nullptr;
    const StoryReview* _review = nullptr;
};

} // namespace Code
