/*
 * Holds the state behind the game's language: the services it borrows, the languages on offer and
 * the chosen code. Construct has to come first, as the other methods use the tables and
 * preferences unchecked.
 */
#pragma once

#include "core/ILocalizationManager.h"

namespace Code {

class Preferences;
class StringTables;

class LocalizationManager : public ILocalizationManager
{
public:
    void Construct(StringTables& tables, Preferences& preferences);

    bool IsLocaleSelected() const override { return _isLocaleSelected; }
    QString CurrentLocaleCode() const override { return _currentLocaleCode; }
    const std::vector<Locale>& GetLocales() override;
    Task<> Initialize(LanguageProvider& languageProvider, ILocalizationSenderServer& sender) override;
    void ChangeLocale(const Locale& locale) override;
    Locale GetSelectedLocale() const override;
    Task<QString> GetLocalizedValue(QString key, Tables table) override;
    QString GetLocalizedValueWithoutAsync(const QString& key, Tables table) const override;

private:
    QString ChooseLocaleCode(const LanguageProvider& languageProvider) const;
    void SetLocales(const QStringList& languages);
    void Select(const QString& code);
    void SendToServer();

    StringTables* _tables = nullptr;
    Preferences* _preferences = nullptr;
    // Null until Initialize; until then ChangeLocale only saves the choice.
    ILocalizationSenderServer* _sender = nullptr;
    std::vector<Locale> _availableLocales;
    // The chosen code, which the tables may lack.
    QString _currentLocaleCode;
    bool _isLocaleSelected = false;
    // Finished when Initialize ends, even by failure; GetLocalizedValue waits for it.
    TaskSource<> _initialized;
};

} // namespace Code
