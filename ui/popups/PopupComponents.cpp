/*
 * Fills the texts and buttons of a popup from their descriptions. A button keeps its description
 * from SetUp on, and Refresh turns it into the strings that the template shows. Change edits that
 * same description and runs Refresh again.
 */
#include "ui/popups/PopupComponents.h"

namespace Code {

void PopupContent::SetUp(const LocalizedString& text, ILocalizationManager& localization)
{
    _language = text.Show(localization, [this](const QString& shown) { _text->SetText(shown); });
}

void PopupButton::SetUp(
    const IconsService& icons, ILocalizationManager& localization, std::shared_ptr<PopupButtonDesc> desc)
{
    _iconsService = &icons;
    _localization = &localization;
    _desc = std::move(desc);
    _clicks = _button->Clicked.Subscribe([this] { OnClick(*_desc); });
    Refresh();
}

void PopupButton::Change(const std::function<void(PopupButtonBuilder&)>& change)
{
    // The builder writes into the shared description, so whatever the change does not mention
    // keeps its former value.
    PopupButtonBuilder builder(_desc);
    change(builder);
    Refresh();
}

void PopupButton::Refresh()
{
    const auto sprite = [this](const QString& given, std::optional<PopupIconType> type) {
        // A sprite given by name wins over the type. With neither, the empty name itself is
        // returned.
        if (!given.isEmpty() || !type)
            return given;
        switch (*type) {
        case PopupIconType::Donut: return _iconsService->GetStoryIcon(IconTypeEnum::Donut);
        case PopupIconType::Check: return _iconsService->GetStoryIcon(IconTypeEnum::Check);
        case PopupIconType::Star: return _iconsService->GetStoryIcon(IconTypeEnum::Star);
        case PopupIconType::Subscription: return _iconsService->GetStoryIcon(IconTypeEnum::Subscription);
        case PopupIconType::Wheel: return _iconsService->GetStoryIcon(IconTypeEnum::Wheel);
        case PopupIconType::Disabled: break;
        }
        return QString();
    };
    _leftIcon = sprite(_desc->LeftIcon, _desc->LeftIconType);
    _rightIcon = sprite(_desc->RightIcon, _desc->RightIconType);
    const bool isInStars = _desc->CurrencyIconType == PopupCurrencyIconType::Star;
    // A currency type other than Star gets the donut, unless a sprite is given by name.
    _currencyIcon = _desc->CurrencyIconType
                        ? sprite(_desc->CurrencyIcon, isInStars ? PopupIconType::Star : PopupIconType::Donut)
                        : _desc->CurrencyIcon;
    // An amount alone is not shown: "50" with neither a currency type nor a currency sprite
    // becomes an empty text.
    _currencyText = HasCurrency() ? _desc->CurrencyText : QString();
    _title.clear();
    // Ends the former title's subscription first, so that a title that was replaced or removed no
    // longer writes into _title.
    _language.End();
    if (_desc->Title)
        _language = _desc->Title->Show(*_localization, [this](const QString& shown) {
            _title = shown;
            emit changed();
        });
    // Needed even after the title's own signal: icons and flags may have changed on a button that
    // has no title.
    emit changed();
}

} // namespace Code
