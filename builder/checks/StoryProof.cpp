/*
 * Boils the flaws of a proof down to one Russian phrase for the writer, and can first wipe the
 * button names from a whole proof so that the phrase gives no advice.
 */
#include "builder/checks/StoryProof.h"

#include "builder/common/Explain.h"

namespace Code {

void ForgetButtons(Flaws& flaws)
{
    for (auto& flaw : flaws)
        flaw.Button.clear();
}

void ForgetButtons(StoryProof& proof)
{
    ForgetButtons(proof.Common);
    for (auto& [id, chapter] : proof.Chapters) {
        ForgetButtons(chapter.Flaws);
        for (auto& [locale, flaws] : chapter.Translations)
            ForgetButtons(flaws);
    }
    for (auto& [table, flaws] : proof.Untranslated)
        ForgetButtons(flaws);
}

QString DescribeHelp(const Flaws& flaws)
{
    QStringList buttons;
    // Many flaws share one button, so its name is quoted once, where it first occurs. A flaw
    // without a button adds none.
    for (const auto& flaw : flaws)
        if (const auto button = "«" + flaw.Button + "»"; !flaw.Button.isEmpty() && !buttons.contains(button))
            buttons += button;
    return buttons.isEmpty() ? QString() : ". Поможет " + buttons.join(", ");
}

QString Describe(const Flaws& flaws)
{
    QStringList missing;
    for (const auto& flaw : flaws)
        if (!missing.contains(flaw.Missing))
            missing += flaw.Missing;
    return ListFirst(3, missing) + DescribeHelp(flaws);
}

} // namespace Code
