#pragma once

#include "platform/Event.h"
#include "platform/Task.h"

#include <QString>

namespace Code {

class ILocalizationSenderServer;
class LanguageProvider;

// One language of the string tables.
struct Locale
{
    QString Code;       // "ru"
    QString NativeName; // "русский"
    friend bool operator==(const Locale&, const Locale&) = default;
};

// The language of the game and its texts. Templates say Localisation.text("Login.Guest") and follow every change.
class ILocalizationManager
{
public:
    enum class Tables
    {
        None,
        Interfaces,
        Banners
    };

    virtual ~ILocalizationManager() = default;

    virtual bool IsLocaleSelected() const = 0;
    virtual QString CurrentLocaleCode() const = 0;
    QString DefaultLocaleCode() const { return "en"; }
    QString RuLocaleCode() const { return "ru"; }
    Event<QString> OnLocaleChanged; // the code of the new language

    virtual const std::vector<Locale>& GetLocales() = 0;
    virtual Task<> Initialize(LanguageProvider& languageProvider, ILocalizationSenderServer& sender) = 0;
    virtual void ChangeLocale(const Locale& locale) = 0;
    virtual Locale GetSelectedLocale() const = 0;
    QString NoTranslationFoundMessage() const { return "No translation found for"; }

    Task<QString> GetLocalizedInterfaceValue(QString key)
    {
        return GetLocalizedValue(std::move(key), Tables::Interfaces);
    }
    // Waits until the language is known.
    virtual Task<QString> GetLocalizedValue(QString key, Tables table) = 0;
    // For callers that know that the game has started.
    virtual QString GetLocalizedValueWithoutAsync(const QString& key, Tables table = Tables::Interfaces) const = 0;
};

} // namespace Code
