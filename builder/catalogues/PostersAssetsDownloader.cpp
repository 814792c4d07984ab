/*
 * Gathers the posters' records language by language and turns each poster into a catalogue item
 * with pictures and a PosterConfig. GetItems reads the poster table once for each locale, then the
 * Russian list of stories, since a poster counts as spare when it or its story is switched off. An
 * item with a problem stays in the result, but gets neither pictures nor a record. Construct must
 * run first, for GetItems uses its pointers unchecked.
 */
#include "builder/catalogues/PostersAssetsDownloader.h"

#include "builder/catalogues/LocalizedRecords.h"
#include "builder/common/Required.h"
#include "builder/manifests/BuildOrder.h"
#include "content/PosterConfig.h"
#include "menu/posters/PosterModel.h"
#include "platform/ScreenBudget.h"
#include "platform/Text.h"
#include "story/model/IStoriesServices.h"

namespace Code {

void PostersAssetsDownloader::Construct(ILocalizationManager& localizationManager, const BuildOrder& order,
    IStoriesDtoService& stories, const IAppServerService& appServerService, IRequestService& requestService)
{
    _order = &order;
    _stories = &stories;
    _localizationManager = &localizationManager;
    _content = {appServerService, requestService};
}

Task<std::vector<CatalogueItem>> PostersAssetsDownloader::GetItems(std::stop_token token)
{
    const auto begun = co_await _order->NextAfterPublished(ListPathOf(Group()), token);
    OrderedMap<int, LocalizedRecords<PosterDto>> posters;
    std::map<int, QString> taken;
    ServedTables tables;
    for (const auto& locale : LocaleCodes(*_localizationManager)) {
        const auto records = co_await _content.GetList<PosterDto>("/PosterCarousel?locale=" + locale, {}, token);
        Collect(posters, taken, locale, tables.Take("PosterCarousel", locale, records), &PosterDto::Id);
    }
    const auto stories = co_await _stories->GetStoriesDto({}, "ru", token);
    Required(stories, "истории");

    std::vector<CatalogueItem> items;
    // Asked after the loop, when the tables of all locales have been taken; each item gets the
    // same answer.
    const auto standIns = tables.FindStandIns();
    size_t enabled = 0;
    for (const auto& [id, records] : posters) {
        auto& item = items.emplace_back(PosterKind, id, begun);
        item.StandIns = standIns;
        item.Name = MarkupToPlain(RussianOrAny(records).Name);
        const auto* russian = FindRussian(records);
        const bool isEnabled = RussianOrAny(records).Enabled;
        // Counts enabled posters alone, and equality makes the remark appear once: if SideBySide
        // were 3, the fourth enabled poster would get it, and the fifth wouldn't.
        if (isEnabled && ++enabled == ScreenBudget::SideBySide + 1)
            item.Remarks +=
                QString("PosterCarousel: меню берёт первые %1 включённых постеров, и ни этого, ни следующих "
                        "никто не увидит. Выключите лишние: \"Enabled\": false")
                    .arg(ScreenBudget::SideBySide);
        const auto story = std::ranges::find(*stories, RussianOrAny(records).Story, &StoryDto::id);
        // An enabled poster whose story isn't in the list is not spare: it is built like the
        // others and gets the remark below.
        item.IsSpare = !isEnabled || (story != stories->end() && !story->enabled);
        // The test for a Russian record comes first because the next one dereferences it. Past the
        // `continue` below, `russian` is therefore never null. `taken[id]` is an empty text for an
        // id that has no entry.
        item.Problem = !russian                                     ? "нет русского текста"
                       : !item.IsSpare && russian->Poster.isEmpty() ? "нет картинки"
                                                                    : taken[id];
        if (!item.Problem.isEmpty())
            continue;
        if (!item.IsSpare && story == stories->end())
            item.Remarks += QString("PosterCarousel, Story: истории %1 нет, и постера никто не увидит. Исправьте id")
                                .arg(russian->Story);
        PosterConfig config{.Id = id,
            .Order = russian->Order,
            .Story = russian->Story,
            .Enabled = russian->Enabled,
            .Fixed = russian->Fixed};
        // A language without a picture still gives its name to Names, but has no entry in
        // LocalizedAssets.
        for (const auto& [locale, poster] : records) {
            config.Names.push_back({locale, poster.Name});
            if (poster.Poster.isEmpty())
                continue;
            // A poster that is switched off needs no picture. One that only waits for its story comes out with it, and
            // does.
            const auto picture = !isEnabled     ? AssetInfo()
                                 : item.IsSpare ? item.AddSpare(poster.Poster)
                                                : item.Add(poster.Poster);
            config.LocalizedAssets.push_back({locale, picture.AssetName, picture.AssetAddress});
        }
        item.SetRecord(config);
    }
    co_return items;
}

} // namespace Code
