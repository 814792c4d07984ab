/*
 * Finds the hero's name for a save slot in two steps: the name kept in the saves wins, and only
 * without one are the chapter's slides requested in the current language and searched in order.
 * Construct has to run before Find, which uses the pointers set there.
 */
#include "story/model/SavedHeroNames.h"

#include "core/ILocalizationManager.h"
#include "platform/Text.h"
#include "save/IStorySaves.h"

namespace Code {

namespace {

struct NamedPerson
{
    QString name;
    bool main = false;
};
struct SlideWithPerson
{
    // Empty for a slide without a person, which the search then passes over.
    std::optional<NamedPerson> character;
};
BOOST_DESCRIBE_STRUCT(NamedPerson, (), (name, main))
BOOST_DESCRIBE_STRUCT(SlideWithPerson, (), (character))

} // namespace

void SavedHeroNames::Construct(
    IStorySaves& saves, IAppServerService& server, IRequestService& requests, ILocalizationManager& localization)
{
    _saves = &saves;
    _content = {server, requests};
    _localization = &localization;
}

Task<QString> SavedHeroNames::Find(StorySlot slot, Shared<ChapterModel> chapter, std::stop_token stop) const
{
    if (const auto chosen = _saves->GetHeroName(slot); !chosen.isEmpty())
        co_return PlainInMarkup(chosen);
    const auto slides = co_await _content.GetSlidesQuietly<SlideWithPerson>(
        chapter->ContentId(), _localization->CurrentLocaleCode(), stop);
    // The first main person with a real name decides; "..." doesn't count as one. Without slides,
    // the result is an empty name.
    if (slides)
        for (const auto& [person] : *slides)
            if (person && person->main && !person->name.isEmpty() && person->name != "...")
                co_return person->name;
    co_return QString();
}

} // namespace Code
