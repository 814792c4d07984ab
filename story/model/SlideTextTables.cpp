#include "story/model/SlideTextTables.h"

#include <map>

namespace Code {

bool SlideTextTables::Complete(SlideDto& translation, const SlideDto& original)
{
    bool isChanged = false;
    const auto addMissing = [&](auto& answers, const auto& all) {
        for (const auto& answer : all)
            if (std::ranges::none_of(answers, [&](const auto& one) { return one.id == answer.id; })) {
                answers.push_back(answer);
                isChanged = true;
            }
    };
    addMissing(translation.choices, original.choices);
    addMissing(translation.items_choices, original.items_choices);
    if (!translation.character && original.character) {
        translation.character = original.character;
        isChanged = true;
    }
    if (translation.character && translation.character->name.trimmed().isEmpty())
        translation.character->name = translation.speaker_name; // the reader sees one of both

    std::map<Place, QString> written;
    ForEachText(original, [&](const Place& place, const QString& text) { written[place] = text; });
    ForEachText(translation, [&](const Place& place, QString& text) {
        if (const auto known = written.find(place);
            text.trimmed().isEmpty() && known != written.end() && !known->second.trimmed().isEmpty())
        {
            text = known->second;
            isChanged = true;
        }
    });
    return isChanged;
}

} // namespace Code
