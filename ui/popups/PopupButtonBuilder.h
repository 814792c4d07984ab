#pragma once

#include "ui/popups/InfoPopupDesc.h"

namespace Code {

// Two sides of a button; Disabled means none.
struct ButtonIconArgs
{
    Code::PopupButtonType PopupButtonType;
    PopupIconType LeftIconType;
    PopupIconType RightIconType;
};

// Writes the description of a button, a new one or one that is already on the screen.
class PopupButtonBuilder
{
public:
    PopupButtonBuilder() : Desc(std::make_shared<PopupButtonDesc>()) {}
    explicit PopupButtonBuilder(std::shared_ptr<PopupButtonDesc> desc) : Desc(std::move(desc)) {}

    PopupButtonBuilder& WithTitle(LocalizedString title) { return Set(Desc->Title, std::move(title)); }
    PopupButtonBuilder& WithLeftIcon(QString sprite) { return Set(Desc->LeftIcon, std::move(sprite)); }
    PopupButtonBuilder& WithLeftIcon(PopupIconType icon) { return Set(Desc->LeftIconType, icon); }
    PopupButtonBuilder& WithRightIcon(QString sprite) { return Set(Desc->RightIcon, std::move(sprite)); }
    PopupButtonBuilder& WithRightIcon(PopupIconType icon) { return Set(Desc->RightIconType, icon); }
    PopupButtonBuilder& WithCurrency(PopupCurrencyIconType icon, QString amount)
    {
        Desc->CurrencyText = std::move(amount);
        return Set(Desc->CurrencyIconType, icon);
    }
    // It has no price, but what it uses up is gone: it is as careful as one that has.
    PopupButtonBuilder& Taking(QString what) { return Set(Desc->Takes, std::move(what)); }
    PopupButtonBuilder& Destroying() { return Set(Desc->Destroys, true); }
    PopupButtonBuilder& OfType(PopupButtonType type) { return Set(Desc->Type, type); }
    PopupButtonBuilder& OnClick(PopupCallback callback) { return Set(Desc->Callback, std::move(callback)); }

    std::shared_ptr<PopupButtonDesc> Desc;

private:
    PopupButtonBuilder& Set(auto& member, auto value)
    {
        member = std::move(value);
        return *this;
    }
};

} // namespace Code
