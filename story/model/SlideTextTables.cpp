#include "story/model/SlideTextTables.h"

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
        // The line shows only one of these names, this one first.
        translation.character->name = translation.speaker_name;

    ForEachPair(translation, original, [&](QString& text, const QString& written) {
        if (text.trimmed().isEmpty() && !written.trimmed().isEmpty()) {
            text = written;
            isChanged = true;
        }
    });
    return isChanged;
}

} // namespace Code
