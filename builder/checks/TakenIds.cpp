/*
 * Looks for ids that are used twice, in two ways. For slides and answers, one pass over the
 * chapters, in the order given, remembers who had each id first and puts the remark on the later
 * one, so the order of the chapters decides who is told to change. For stories, chapters, outfits,
 * packs and posters, one template scans a plain list for a single id and names its holders.
 * Nothing is kept between calls.
 */
#include "builder/checks/TakenIds.h"

#include "builder/common/Explain.h"
#include "menu/posters/PosterModel.h"
#include "outfits/OutfitRecords.h"
#include "story/model/ChapterModel.h"
#include "story/model/IStoriesServices.h"
#include "story/model/SlideDto.h"

namespace Code {

namespace {

Remarks Find(const std::vector<Shared<std::vector<SlideDto>>>& chapters, bool isWithinOne)
{
    struct Place
    {
        size_t Chapter;
        int Slide;
    };
    Remarks remarks;
    std::map<int, Place> choices, items; // the first that has it; they are bought apart
    std::map<int, size_t> slides;        // in which chapter the first is
    for (size_t chapter = 0; chapter < chapters.size(); ++chapter)
        for (const auto& slide : *chapters[chapter]) {
            // try_emplace keeps the first chapter: with slide 5 in chapters 0 and 2 the entry
            // stays 0, and the remark falls on the slide in chapter 2.
            if (slides.try_emplace(slide.id, chapter).first->second != chapter)
                remarks.AddOnSlide(slide.id,
                    "id: такой же у слайда другой серии, и кто дочитал одну из них, другую не откроет. Дайте свои");
            const auto check = [&](const QString& list, const auto& records, std::map<int, Place>& known) {
                for (const auto& choice : records) {
                    const auto [first, isNew] = known.try_emplace(choice.id, Place{chapter, slide.id});
                    // The flag picks which repeats count. Say answer 7 is on slide 3 of chapter 0
                    // and on slide 40 of chapter 1: the chapters differ, so only a search across
                    // chapters (false) tells slide 40, naming slide 3.
                    if (!isNew && isWithinOne == (first->second.Chapter == chapter))
                        remarks.AddOnSlide(slide.id,
                            QString("%1[%2].id: он уже у ответа на слайде %3, и кто купил тот, получит этот даром. "
                                    "Дайте этому свой")
                                .arg(list)
                                .arg(choice.id)
                                .arg(first->second.Slide));
                }
            };
            check("choices", slide.choices, choices);
            check("items_choices", slide.items_choices, items);
        }
    return remarks;
}

template <class T>
QString Tell(const std::vector<T>& records, int T::* idOf, QString T::* nameOf, int id, const char* whose)
{
    QStringList names;
    for (const auto& record : records)
        if (record.*idOf == id)
            names += Quoted(record.*nameOf);
    // One holder or none is no clash, and callers get an empty text. The last arg fills both
    // places in one pass, so a %1 inside a name stays as it is.
    return names.size() < 2 ? QString()
                            : QString("id %1 стоит сразу у %2 %3. Дайте им разные, до этого они не публикуются")
                                  .arg(id)
                                  .arg(whose, names.join(", "));
}

} // namespace

Remarks FindTakenIds(const Shared<std::vector<SlideDto>>& chapter)
{
    return Find({chapter}, true);
}

Remarks FindTakenIds(const std::vector<Shared<std::vector<SlideDto>>>& chapters)
{
    return Find(chapters, false);
}

QString TellTakenId(const std::vector<StoryDto>& stories, int id)
{
    return Tell(stories, &StoryDto::id, &StoryDto::name, id, "историй");
}

QString TellTakenId(const std::vector<ChapterDto>& chapters, int id)
{
    return Tell(chapters, &ChapterDto::id, &ChapterDto::name, id, "серий");
}

QString TellTakenId(const std::vector<WardrobeEntityDto>& outfits, int id)
{
    return Tell(outfits, &WardrobeEntityDto::id, &WardrobeEntityDto::name, id, "нарядов");
}

QString TellTakenId(const std::vector<PackWardrobeEntityDto>& packs, int id)
{
    return Tell(packs, &PackWardrobeEntityDto::id, &PackWardrobeEntityDto::name, id, "наборов");
}

QString TellTakenId(const std::vector<PosterDto>& posters, int id)
{
    return Tell(posters, &PosterDto::Id, &PosterDto::Name, id, "постеров");
}

} // namespace Code
