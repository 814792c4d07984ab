/*
 * Gives Qt an ordered list of substitutes for each family, serif for serif and sans for sans, with
 * emoji last.
 */
#include "ui/kit/Fonts.h"

#include <QFont>

namespace Code {

void RegisterFonts()
{
    QFont::insertSubstitutions(
        "Vollkorn", {"Noto Serif Georgian", "Noto Serif Armenian", "Noto Serif", "Noto Color Emoji"});
    QFont::insertSubstitutions(
        "Cantarell", {"Noto Sans Georgian", "Noto Sans Armenian", "Noto Sans", "Noto Color Emoji"});
}

} // namespace Code
