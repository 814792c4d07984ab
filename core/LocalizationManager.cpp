/*
 * Keeps the language in step between string tables, preferences and server. Initialize takes the
 * saved or the device's language, selects its table and releases whoever waits in
 * GetLocalizedValue; ChangeLocale selects at once, then saves and sends the choice. A mark in the
 * preferences tells whether the server has accepted the present language, so an unconfirmed one is
 * sent again at the next start.
 */
#include "core/LocalizationManager.h"

#include "core/ILocalizationSenderServer.h"
#include "core/LanguageProvider.h"
#include "core/StringTables.h"
#include "platform/Log.h"
#include "platform/Preferences.h"

namespace Code {

namespace {

const QString CURRENT_LOCALIZE_KEY = "CurrentLocalize";
const QString IS_CURRENT_LOCALIZE_SENT_KEY = "current_localization_send";

QString NameOf(ILocalizationManager::Tables table)
{
    // None falls to "Interfaces" as well.
    return table == ILocalizationManager::Tables::Banners ? "Banners" : "Interfaces";
}

} // namespace

void LocalizationManager::Construct(StringTables& tables, Preferences& preferences)
{
    _tables = &tables;
    _preferences = &preferences;
}

// The deleter of atEnd runs although its pointer is null, on a return and on an exception alike.
Task<> LocalizationManager::Initialize(LanguageProvider& languageProvider, ILocalizationSenderServer& sender)
{
    // Whoever waits for a text must get one, also when something fails here.
    const std::shared_ptr<void> atEnd(nullptr, [this](void*) { _initialized.Finish(); });
    _sender = &sender;
    languageProvider.Init();
    _currentLocaleCode = ChooseLocaleCode(languageProvider);
    if (_preferences->GetInt(IS_CURRENT_LOCALIZE_SENT_KEY) != 1)
        SendToServer();
    SetLocales(languageProvider.AvailableLanguages());
    const auto isKnown = [this](const Locale& locale) { return locale.Code == _currentLocaleCode; };
    // When the tables lack the chosen language, the default one is shown, but _currentLocaleCode
    // keeps the choice.
    Select(std::ranges::any_of(_tables->Locales(), isKnown) ? _currentLocaleCode : DefaultLocaleCode());
    co_return;
}

// The player's choice wins over the device's language.
QString LocalizationManager::ChooseLocaleCode(const LanguageProvider& languageProvider) const
{
    const auto code = _preferences->GetString(CURRENT_LOCALIZE_KEY, languageProvider.LocaleCode());
    return code.isEmpty() ? DefaultLocaleCode() : code;
}

// The result keeps the order of the tables, not that of `languages`.
void LocalizationManager::SetLocales(const QStringList& languages)
{
    _availableLocales.clear();
    std::ranges::copy_if(_tables->Locales(), std::back_inserter(_availableLocales),
        [&](const Locale& locale) { return languages.contains(locale.Code); });
}

const std::vector<Locale>& LocalizationManager::GetLocales()
{
    if (_availableLocales.empty()) {
        Log::Error("Available locales are not set before calling!");
        // A fresh provider will do, because its list is fixed and doesn't depend on Init.
        SetLocales(LanguageProvider().AvailableLanguages());
    }
    return _availableLocales;
}

// The tables switch before the event, so that listeners already read texts in the new language.
void LocalizationManager::Select(const QString& code)
{
    _tables->Select(code);
    _isLocaleSelected = true;
    OnLocaleChanged(code);
}

void LocalizationManager::ChangeLocale(const Locale& locale)
{
    _currentLocaleCode = locale.Code; // whoever is told asks for it
    Select(locale.Code);
    _preferences->SetString(CURRENT_LOCALIZE_KEY, locale.Code, Preferences::Kind::Players);
    // Cleared and saved before sending: if the game ends before the server answers, Initialize
    // sends the language again.
    _preferences->SetInt(IS_CURRENT_LOCALIZE_SENT_KEY, 0);
    _preferences->Save();
    if (_sender) // else it is sent at the start
        SendToServer();
}

void LocalizationManager::SendToServer()
{
    // Remembers the code that was sent. If the player goes from "en" to "tr" before the answer for
    // "en" arrives, that answer must not mark "tr" as sent.
    const auto markAsSent = [this, code = _currentLocaleCode] {
        if (code != _currentLocaleCode)
            return;
        _preferences->SetInt(IS_CURRENT_LOCALIZE_SENT_KEY, 1);
        _preferences->Save();
    };
    Forget(_sender->SendLocalizationToServer(_currentLocaleCode, markAsSent));
}

Locale LocalizationManager::GetSelectedLocale() const
{
    const auto& locales = _tables->Locales();
    const auto found = std::ranges::find(locales, _tables->Selected(), &Locale::Code);
    // An empty Locale when the selected code isn't among the tables.
    return found == locales.end() ? Locale() : *found;
}

Task<QString> LocalizationManager::GetLocalizedValue(QString key, Tables table)
{
    // The lookup comes after the wait, so the text is in the language selected by then.
    co_await _initialized.GetTask();
    co_return GetLocalizedValueWithoutAsync(key, table);
}

QString LocalizationManager::GetLocalizedValueWithoutAsync(const QString& key, Tables table) const
{
    return _tables->find(key, NameOf(table));
}

} // namespace Code
