#pragma once

#include "story/model/SlideModel.h"

#include <map>
#include <string_view>
#include <tuple>

namespace Code {

// All texts of a slide: its own, those of the person on it and those of its answers. The game, translations, bundles,
// the content builder and its checks know texts only from this list: one that is missing here nobody reads.
namespace SlideTextTables {

// Where a text stands in the server's record and in the game's model. Bundles have it in a table for each language, by
// the id of its slide or answer.
template <class Dto, class Model>
struct Text
{
    static_assert(!std::is_same_v<Dto, Model>, "A text of SlideKeys would never be translated: it belongs in SlideDto "
                                               "and SlideModel.");

    const char* Table;
    QString Dto::* InRecord;
    QString Model::* InModel;
};

inline constexpr std::tuple All{
    Text{"replicas", &SlideDto::text, &SlideModel::text},
    Text{"popup", &SlideDto::plate, &SlideModel::plate},
    Text{"speakers", &SlideDto::speaker_name, &SlideModel::speaker_name},
    Text{"characters", &SlideCharacterDto::name, &SlideCharacterModel::name},
    Text{"choices_new", &ChoiceDto::text, &ChoiceModel::text},
    Text{"choices_plate_new", &ChoiceDto::plate, &ChoiceModel::plate},
    Text{"items_choices", &ItemChoiceDto::text, &ItemChoiceModel::Text},
    Text{"items_choices_plates", &ItemChoiceDto::plate, &ItemChoiceModel::Plate},
};

template <class Visit>
void ForEachTable(const Visit& visit)
{
    std::apply([&](const auto&... texts) { (visit(texts), ...); }, All);
}

inline std::vector<QString> Names()
{
    std::vector<QString> names;
    ForEachTable([&](const auto& text) { names.push_back(text.Table); });
    return names;
}

template <class Owner>
QString TableOf(QString Owner::* inModel)
{
    QString table;
    ForEachTable([&](const auto& text) {
        if constexpr (std::is_same_v<decltype(text.InModel), QString Owner::*>)
            if (text.InModel == inModel)
                table = text.Table;
    });
    return table;
}

struct Place
{
    std::string_view Table;
    int Id = 0;
    // In a bundle's list of slides an answer has its Russian text. All others have the name of the table in which
    // theirs stands.
    bool IsOfAnswer = false;

    QString TableName() const { return QString::fromLatin1(Table.data(), qsizetype(Table.size())); }
    auto operator<=>(const Place&) const = default;
};

// Calls `visit` with the place and the text of all that a slide says. The slide may be a record or a model.
template <class Slide, class Visit>
void ForEachText(Slide& slide, const Visit& visit)
{
    const auto visitAllOf = [&]<class Owner>(Owner& owner, int id, bool isAnswer) {
        ForEachTable([&]<class Dto, class Model>(const Text<Dto, Model>& text) {
            if constexpr (std::is_same_v<std::remove_const_t<Owner>, Dto>)
                visit(Place{text.Table, id, isAnswer}, owner.*text.InRecord);
            else if constexpr (std::is_same_v<std::remove_const_t<Owner>, Model>)
                visit(Place{text.Table, id, isAnswer}, owner.*text.InModel);
        });
    };
    visitAllOf(slide, slide.id, false);
    if constexpr (!requires { slide.character.has_value(); })
        visitAllOf(slide.character, slide.id, false);
    else if (slide.character)
        visitAllOf(*slide.character, slide.id, false);
    for (auto& choice : slide.choices)
        visitAllOf(choice, choice.id, true);
    for (auto& choice : slide.items_choices)
        if constexpr (requires { choice.Id; })
            visitAllOf(choice, choice.Id, true);
        else
            visitAllOf(choice, choice.id, true);
}

// Of two versions of a slide: `visit` gets both texts of each place that they have in common. Answers that share an id
// follow each other.
template <class Slide, class Other, class Visit>
void ForEachPair(Slide& slide, const Other& other, const Visit& visit)
{
    std::multimap<Place, QString> others;
    ForEachText(other, [&](const Place& place, const QString& text) { others.emplace(place, text); });
    ForEachText(slide, [&](const Place& place, auto& text) {
        if (const auto found = others.lower_bound(place); found != others.end() && found->first == place)
            visit(text, others.extract(found).mapped());
    });
}

// Fills what the slide's translation lacks with the original.
void Complete(SlideDto& translation, const SlideDto& original);

} // namespace SlideTextTables

} // namespace Code
