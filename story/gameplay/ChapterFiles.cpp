/*
 * Turns slides into lists of file names and passes them to the loader in the order of reading.
 * Bring asks for the whole chapter at the start, Want for the slide at hand, and the two Keep
 * methods tell the loader what to hold on to longest. All of them build on ListFiles, and the ones
 * that cover the chapter also on ListInReadingOrder, which starts from the slot's last saved
 * slide.
 */
#include "story/gameplay/ChapterFiles.h"

#include "characters/LookLists.h"
#include "characters/actors/ActorLooks.h"
#include "save/ISlotsProgress.h"
#include "story/gameplay/BackgroundBefore.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/ItemModel.h"

#include <map>

namespace Code {

namespace {

constexpr size_t SlidesAhead = 5;

}

void ChapterFiles::Construct(const OpenStory& open, ISlotsProgress& slotsService, ILoadImageFromWeb& files,
    const ActorLooks* looks, const StoryChronicleService* log)
{
    _open = &open;
    _slotsService = &slotsService;
    _files = &files;
    _looks = looks;
    _log = log;
}

Task<> ChapterFiles::Bring(Progress progress, std::stop_token stop) const
{
    std::vector<QString> files;
    // Counts files, not slides: if the first six slides have 3, 2, 0, 4, 1 and 2 files, 10 of the
    // 12 are needed. In a chapter of five slides or fewer all are.
    size_t needed = 0;
    const auto slides = ListInReadingOrder();
    for (size_t i = 0; i < slides.size(); ++i) {
        std::ranges::copy(ListFiles(*slides[i]), std::back_inserter(files));
        if (i < SlidesAhead)
            needed = files.size();
    }
    return _files->BringAll(std::move(files), needed, std::move(progress), std::move(stop));
}

void ChapterFiles::Want(const SlideModel& slide) const
{
    _files->Want(ListFiles(slide));
    // With room for the whole chapter, Bring's list already covers the slides ahead.
    if (_files->HasRoom())
        return;
    std::vector<QString> files;
    // Grows while the loop reads it, which goes through the slides level by level; hence the
    // index, as appending would invalidate iterators. Targets without a slide also count towards
    // the limit.
    auto ahead = slide.Targets();
    for (size_t i = 0; i < std::min(ahead.size(), SlidesAhead); ++i)
        if (const auto next = FindById(*_open->slides, ahead[i])) {
            std::ranges::copy(ListFiles(*next), std::back_inserter(files));
            std::ranges::copy(next->Targets(), std::back_inserter(ahead));
        }
    _files->BringAhead(files);
}

void ChapterFiles::KeepWhatIsAhead() const
{
    std::vector<QString> files;
    // Without slides the loader still gets a list, an empty one.
    if (_open->slides)
        for (const auto& slide : ListInReadingOrder())
            std::ranges::copy(ListFiles(*slide), std::back_inserter(files));
    _files->KeepLongest(files);
}

void ChapterFiles::KeepWhatIsAheadIfFull() const
{
    if (!_files->HasRoom())
        KeepWhatIsAhead();
}

// People are drawn in what they wear now, which may take other pictures than the slide names.
std::vector<QString> ChapterFiles::ListFiles(const SlideModel& slide) const
{
    auto files = slide.Files;
    if (_looks && slide.character.id != 0) {
        const auto look = _looks->GetLook(slide);
        for (const auto* kind : look.Kinds())
            std::ranges::transform(*kind, std::back_inserter(files), &OrderedImagePath::ImagePath);
    }
    // An item whose record isn't known adds no file.
    for (const auto& choice : slide.items_choices)
        if (const auto item = FindById(ListOf(_open->ItemsModels), choice.ItemId))
            files.push_back(item->Sprite);
    return files;
}

std::vector<Shared<SlideModel>> ChapterFiles::ListInReadingOrder() const
{
    // Slides not yet listed. Taking one removes it, so each id comes once and loops between slides
    // end.
    std::map<int, Shared<SlideModel>> left;
    for (const auto& slide : *_open->slides)
        if (slide)
            left.try_emplace(slide->id, slide);
    std::vector<Shared<SlideModel>> order;
    const auto take = [&](int id) {
        if (const auto slide = left.extract(id))
            order.push_back(slide.mapped());
    };
    // The result serves as its own queue: the loop starts at its end and goes on while targets are
    // appended. An id that was taken before adds nothing.
    const auto follow = [&](int id) {
        size_t next = order.size();
        for (take(id); next < order.size(); ++next)
            std::ranges::for_each(order[next]->Targets(), take);
    };
    const int place = _slotsService->GetLastSavedSlide(_open->Slot(), _open->currentChapterId);
    // Has to look before follow takes the slide out of the map.
    if (const auto here = left.find(place); here != left.end() && !here->second->HasBackground())
        if (const auto before = FindBackgroundBefore(*_open, place, _log))
            take(before->id);
    follow(place);
    // Adds what can't be reached from the reader's slide. With 1 to 2 to 3, 4 to 3 and the reader
    // at 2, the order is 2, 3, 1, 4; if the saved place isn't in the chapter, it is all in the
    // content's order.
    for (const auto& slide : *_open->slides)
        if (slide)
            follow(slide->id);
    return order;
}

} // namespace Code
