/*
 * Lists at compile time which members of each record hold text in a language, and where bundles
 * keep such text. OfLanguage gives a tuple of member pointers for a record type; TablesInBundles
 * gives the named tables whose text goes into a member. Generic code can then walk the fields of
 * any listed record without knowing its type. NamesOfTablesInBundles gathers the table names into
 * one list.
 */
#pragma once

#include "characters/LookItems.h"
#include "content/GlossaryArticleDto.h"
#include "content/Translated.h"
#include "story/model/ChapterModel.h"
#include "story/model/ItemModel.h"
#include "story/model/StoryModel.h"

namespace Code {

// Which fields of the stories' tables are translated. (For slides SlideTextTables.h has the list.)

template <>
inline constexpr auto OfLanguage<StoryDto> = std::tuple{&StoryDto::name, &StoryDto::description,
    &StoryDto::title_banner, &StoryDto::title_banner_low, &StoryDto::main_tags, &StoryDto::card_tags, &StoryDto::stats};
// The story's list names stats as a whole; within each stat only the name is text.
template <>
inline constexpr auto OfLanguage<StatDto> = std::tuple{&StatDto::name};
template <>
inline constexpr auto OfLanguage<SeasonDto> = std::tuple{&SeasonDto::name, &SeasonDto::title_banner};
template <>
inline constexpr auto OfLanguage<ChapterDto> = std::tuple{&ChapterDto::name, &ChapterDto::previous};
template <>
inline constexpr auto OfLanguage<ItemDto> = std::tuple{&ItemDto::name};
template <>
inline constexpr auto OfLanguage<GlossaryArticleDto> =
    std::tuple{&GlossaryArticleDto::title, &GlossaryArticleDto::text};

// One entry serves every type derived from BasePartCharacterData. The pointers are to members of
// the base, and they can be applied to an object of a derived type as well.
template <std::derived_from<BasePartCharacterData> T>
inline constexpr auto OfLanguage<T> = std::tuple{&BasePartCharacterData::name, &BasePartCharacterData::characterName};
template <>
inline constexpr auto OfLanguage<MakeupDto> = std::tuple{&MakeupDto::name};
template <>
inline constexpr auto OfLanguage<AppearanceDto> = std::tuple{&AppearanceDto::name, &AppearanceDto::stat_name};
template <>
inline constexpr auto OfLanguage<AccessoryDto> = std::tuple{&AccessoryDto::name};

// Bundles have a table of each text for each language, by the record's id.
template <class Record>
struct TextTable
{
    // The table's name, and the member of the record that its text belongs to.
    const char* Name;
    QString Record::* Text;
};
// The default for records without tables. It is a null pointer and not an empty array, so code has
// to tell the two cases apart before it loops.
template <class Record>
inline constexpr auto TablesInBundles = nullptr;

template <>
inline constexpr auto TablesInBundles<ItemDto> = std::array{TextTable{"items_localized", &ItemDto::name}};
// The one record here with two tables, as its title and its text are kept apart.
template <>
inline constexpr auto TablesInBundles<GlossaryArticleDto> =
    std::array{TextTable{"glossary_article_titles_localized", &GlossaryArticleDto::title},
        TextTable{"glossary_article_texts_localized", &GlossaryArticleDto::text}};
// The type is written out as the base because name is declared there: &CostumesDto::name is a
// pointer to a member of BasePartCharacterData. The same goes for the sliced costumes and the
// hairstyles.
template <>
inline constexpr auto TablesInBundles<CostumesDto> =
    std::array{TextTable<BasePartCharacterData>{"costumes_localized", &CostumesDto::name}};
template <>
inline constexpr auto TablesInBundles<CompositePartCharacterDto> =
    std::array{TextTable<BasePartCharacterData>{"sliced_costumes_localized", &CompositePartCharacterDto::name}};
template <>
inline constexpr auto TablesInBundles<HairStylesDto> =
    std::array{TextTable<BasePartCharacterData>{"hairstyles_localized", &HairStylesDto::name}};
template <>
inline constexpr auto TablesInBundles<MakeupDto> = std::array{TextTable{"makeup_localized", &MakeupDto::name}};
template <>
inline constexpr auto TablesInBundles<AppearanceDto> =
    std::array{TextTable{"appearances_localized", &AppearanceDto::name}};
template <>
inline constexpr auto TablesInBundles<AccessoryDto> =
    std::array{TextTable{"accessories_localized", &AccessoryDto::name}};

inline std::vector<QString> NamesOfTablesInBundles()
{
    std::vector<QString> names;
    // Adds the names kind by kind, in the order of the arguments. Each argument must be a real
    // array of tables: the null default can't be looped over and wouldn't compile.
    const auto add = [&names](const auto&... kinds) {
        (std::ranges::transform(kinds, std::back_inserter(names), [](const auto& table) { return table.Name; }), ...);
    };
    // This list is kept by hand, so a record that gets tables above has to be added here too. The
    // eight kinds give nine names, since glossary articles have two tables.
    add(TablesInBundles<CostumesDto>, TablesInBundles<CompositePartCharacterDto>, TablesInBundles<HairStylesDto>,
        TablesInBundles<AppearanceDto>, TablesInBundles<MakeupDto>, TablesInBundles<AccessoryDto>,
        TablesInBundles<ItemDto>, TablesInBundles<GlossaryArticleDto>);
    return names;
}

} // namespace Code
