#include "builder/checks/StoryProof.h"

#include <QStringList>

namespace Code {

QString Describe(const Flaws& flaws)
{
    constexpr int told = 3;
    QStringList missing, buttons;
    for (const auto& flaw : flaws) {
        if (!missing.contains(flaw.Missing))
            missing += flaw.Missing;
        if (const auto button = "«" + flaw.Button + "»"; !flaw.Button.isEmpty() && !buttons.contains(button))
            buttons += button;
    }
    const auto rest = missing.size() - told;
    return missing.mid(0, told).join(", ") + (rest > 0 ? QString(" и ещё %1").arg(rest) : QString()) +
           (buttons.isEmpty() ? QString() : ". Поможет " + buttons.join(", "));
}

} // namespace Code
