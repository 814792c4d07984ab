/*
 * Answers from the shared string tables with tasks that are already finished, so a test need not
 * wait for a text. The chosen language is held by those tables, not by this object.
 */
#pragma once

#include "core/ILocalizationManager.h"
#include "core/StringTables.h"

namespace Code {

// The game's real texts, in the language that the test chooses.
struct FakeLocalization : ILocalizationManager
{
    bool IsLocaleSelected() const override { return true; }
    QString CurrentLocaleCode() const override { return Tables().Selected(); }
    const std::vector<Locale>& GetLocales() override { return Tables().Locales(); }
    Task<> Initialize(LanguageProvider&, ILocalizationSenderServer&) override { return Finished(); }
    void ChangeLocale(const Locale& locale) override
    {
        // The table is switched before the handlers run, so a handler that reads its text again
        // gets the new language.
        Tables().Select(locale.Code);
        OnLocaleChanged(locale.Code);
    }
    Locale GetSelectedLocale() const override { return {CurrentLocaleCode(), {}}; }
    Task<QString> GetLocalizedValue(QString key, ILocalizationManager::Tables table) override
    {
        return Finished(GetLocalizedValueWithoutAsync(key, table));
    }
    QString GetLocalizedValueWithoutAsync(const QString& key, ILocalizationManager::Tables) const override
    {
        // The requested table is ignored, the key alone decides.
        return Tables().find(key);
    }
    static StringTables& Tables() { return StringTables::Shared(); }
};

} // namespace Code
