/*
 * Holds the languages that the game offers and, once Init has run, the device's language and the
 * one chosen for it.
 */
#pragma once

#include <QLocale>
#include <QStringList>

namespace Code {

// Which of the game's languages suits this device.
class LanguageProvider
{
public:
    // Without any system language the text is empty, which leads to "en".
    void Init(const QString& systemLanguage = QLocale::system().uiLanguages().value(0));

    const QStringList& AvailableLanguages() const { return _availableLanguages; }
    const QString& DeviceLanguageCode() const { return _deviceLanguageCode; }
    const QString& LocaleCode() const { return _localeCode; }

private:
    const QStringList _availableLanguages{"ru", "en", "es", "tr"};
    QString _deviceLanguageCode;
    // Empty until Init; afterwards one of _availableLanguages.
    QString _localeCode;
};

} // namespace Code
