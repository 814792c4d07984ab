#pragma once

#include "builder/common/DownloadParam.h"
#include "builder/story/StoryJob.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/SlideDto.h"
#include "story/model/StoryModel.h"

namespace Code {

class ISlidesDtoService;
class ISlidesModelService;
class LookDtoService;
class RegularDownloaderService;
class SlidesReview;
class StoryPacking;
struct BodyDto;
struct EmotionDto;

// One chapter: in Russian its lists, pictures, sounds and texts, in any other language only its texts.
class StoryChapterFilesDownloaderService
{
public:
    void Construct(ISlidesDtoService& slidesDtoService, LookDtoService& looksDtoService,
        ISlidesModelService& slidesModelService, RegularDownloaderService& regularDownloaderService,
        const StoryPacking& packing, SlidesReview& review);

    // Fills the job, and returns the chapter's entry for the list of bundles, still without its bundles. Throws when
    // the chapter has no slides.
    Task<ChapterBundlesData> DownloadChapterFiles(
        Shared<StoryModel> story, Shared<ChapterModel> chapter, StoryJob& job, std::stop_token token);

private:
    using Emotions = std::vector<EmotionDto>;
    using Bodies = std::vector<BodyDto>;
    void AddAssets(std::vector<SlideDto>& slides, const std::set<int>& voices, Emotions& emotions, Bodies& bodies,
        StoryJob& job) const;

    ISlidesDtoService* _slidesDtoService = nullptr;
    LookDtoService* _looksDtoService = nullptr;
    ISlidesModelService* _slidesModelService = nullptr;
    RegularDownloaderService* _regularDownloaderService = nullptr;
    const StoryPacking* _packing = nullptr;
    SlidesReview* _review = nullptr;
};

} // namespace Code
