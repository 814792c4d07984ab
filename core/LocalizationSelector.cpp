/*
 * Lists the languages by name with the selected one in front, and turns a picked row back into a
 * Locale for the manager. Awake has to fill the list before pick can use it.
 */
#include "core/LocalizationSelector.h"

#include "core/ILocalizationManager.h"
#include "core/StringUtils.h"

namespace Code {

void LocalizationSelector::Awake()
{
    for (const auto& locale : _localizationManager->GetLocales())
        _languages << StringUtils::FirstLetterUpper(locale.NativeName);
    const auto selected = StringUtils::FirstLetterUpper(_localizationManager->GetSelectedLocale().NativeName);
    // Leaves the list alone when the name is missing (-1) or already first (0).
    if (const auto at = _languages.indexOf(selected); at > 0)
        _languages.swapItemsAt(0, at);
    emit languagesChanged();
}

void LocalizationSelector::pick(int index)
{
    const auto& locales = _localizationManager->GetLocales();
    // The swap in Awake breaks the match between rows and locales, so the name decides, whatever
    // its case.
    const auto picked = std::ranges::find_if(locales,
        [&](const Locale& locale) { return locale.NativeName.compare(_languages[index], Qt::CaseInsensitive) == 0; });
    if (index == _current || picked == locales.end())
        return;
    _current = index;
    emit currentChanged();
    LocalizationChanged();
    _localizationManager->ChangeLocale(*picked);
}

} // namespace Code
