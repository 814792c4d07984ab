/*
 * Reduces the device's language to its bare code and picks a language of the game for it, with
 * Russian or English as the fallback.
 */
#include "core/LanguageProvider.h"

namespace Code {

namespace {

const QStringList SpeakersOfRussian{"ru", "be", "uk", "ro", "lv", "lt", "ka", "hy", "az", "kk", "ky", "tg", "tk", "mn"};

}

void LanguageProvider::Init(const QString& systemLanguage)
{
    // "uk_UA" becomes "uk" and ends as "ru"; "pt-BR" becomes "pt" and ends as "en".
    _deviceLanguageCode = QString(systemLanguage).replace('_', '-').section('-', 0, 0).toLower();
    if (_availableLanguages.contains(_deviceLanguageCode))
        _localeCode = _deviceLanguageCode;
    else
        _localeCode = SpeakersOfRussian.contains(_deviceLanguageCode) ? "ru" : "en";
}

} // namespace Code
