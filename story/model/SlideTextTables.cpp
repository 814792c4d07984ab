/*
 * Makes a translated slide record whole, so that no answer, character or text of the original is
 * lost.
 */
#include "story/model/SlideTextTables.h"

namespace Code {

void SlideTextTables::Complete(SlideDto& translation, const SlideDto& original)
{
    // Goes first: ForEachPair fills only places that both records have.
    const auto addMissing = [](auto& answers, const auto& all) {
        for (const auto& answer : all)
            if (std::ranges::none_of(answers, [&](const auto& one) { return one.id == answer.id; }))
                answers.push_back(answer);
    };
    addMissing(translation.choices, original.choices);
    addMissing(translation.items_choices, original.items_choices);
    if (!translation.character)
        translation.character = original.character;
    // Must come before the texts are filled in, or a blank name would get the original one
    // although the translation has a speaker.
    if (translation.character && translation.character->name.trimmed().isEmpty())
        // The line shows only one of these names, this one first.
        translation.character->name = translation.speaker_name;

    ForEachPair(translation, original, [](QString& text, const QString& written) {
        if (text.trimmed().isEmpty() && !written.trimmed().isEmpty())
            text = written;
    });
}

} // namespace Code
