#pragma once

#include "core/ILocalizationManager.h"

namespace Code {

// A text of the interface: an entry of the "Interfaces" table, which follows the language, or a constant text. A plain
// string is an entry.
class LocalizedString
{
public:
    LocalizedString(QString entry) : _entry(std::move(entry)) {}
    LocalizedString(const char* entry) : _entry(entry) {}

    // The key; of a constant the text itself.
    const QString& Entry() const { return _entry; }
    bool IsConstant() const { return _isConstant; }
    QString GetLocalizedOrConstantValue(const ILocalizationManager& localization) const;
    // Tells the text now and after every change of the language.
    Subscription Show(ILocalizationManager& localization, std::function<void(const QString&)> show) const;

    friend LocalizedString ToConstantLocalizedString(QString text);
    friend bool operator==(const LocalizedString&, const LocalizedString&) = default;

private:
    QString _entry;
    bool _isConstant = false;
};

// For texts that are no entries: an amount, a message received at run time.
LocalizedString ToConstantLocalizedString(QString text);

} // namespace Code
