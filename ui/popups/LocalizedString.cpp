/*
 * Resolves an entry or a constant to its text, and repeats an entry's text to a listener when the
 * language changes.
 */
#include "ui/popups/LocalizedString.h"

namespace Code {

LocalizedString ToConstantLocalizedString(QString text)
{
    LocalizedString constant(std::move(text));
    constant._isConstant = true;
    return constant;
}

QString LocalizedString::GetLocalizedOrConstantValue(const ILocalizationManager& localization) const
{
    return _isConstant ? _entry : localization.GetLocalizedValueWithoutAsync(_entry);
}

Subscription LocalizedString::Show(ILocalizationManager& localization, std::function<void(const QString&)> show) const
{
    show(GetLocalizedOrConstantValue(localization));
    if (_isConstant)
        return {};
    // The handler keeps its own copy of the text but only a reference to the localization, which
    // must outlive the subscription.
    return localization.OnLocaleChanged.Subscribe(
        [text = *this, &localization, show = std::move(show)](
            const QString&) { show(text.GetLocalizedOrConstantValue(localization)); });
}

} // namespace Code
