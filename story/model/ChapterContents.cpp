#include "story/model/ChapterContents.h"

#include "core/ILocalizationManager.h"
#include "save/ISlotsService.h"
#include "story/model/ChaptersModelsStorage.h"

namespace Code {

namespace {

struct SlideId
{
    int id = 0;
};
BOOST_DESCRIBE_STRUCT(SlideId, (), (id))

} // namespace

void ChapterContents::Construct(const AppSettingsConfig& settings, IAppServerService& server, IRequestService& requests,
    const ChaptersModelsStorage& chapters, const ISlotsService& slotsService, const ILocalizationManager& localization)
{
    _content = {server, requests};
    _settings = &settings;
    _chapters = &chapters;
    _slotsService = &slotsService;
    _localization = &localization;
}

Task<bool> ChapterContents::LookAhead(StorySlot slot, std::stop_token stop) const
{
    if (_settings->ContentDelivery != ContentDelivery::Server)
        co_return false;
    const auto offered = _chapters->GetNextChapter(slot);
    auto next = offered;
    while (next && !*next->slides && !_slotsService->HasRegisteredChapter(slot, next->id)) {
        const auto path =
            QString("/Slides/%1?locale=%2").arg(next->ContentId()).arg(_localization->CurrentLocaleCode());
        const auto slides = co_await _content.GetListQuietly<SlideId>(path, stop, {});
        if (!slides)
            break;
        auto& ids = next->slides->emplace();
        for (const auto& slide : *slides)
            ids.insert(slide.id);
        next = _chapters->GetNextChapter(slot);
    }
    co_return next != offered;
}

} // namespace Code
