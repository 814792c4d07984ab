/*
 * Declares the QML elements that show the texts and buttons of a popup. A button's title, sprites
 * and currency text are copies that Refresh works out, while flags such as costs and destroys are
 * read from the description on demand. Both kinds notify through the one signal changed, so an
 * edit of the description reaches the template only after a Refresh. Until SetUp the description
 * is null, and the getters answer with an empty text or false.
 */
#pragma once

#include "platform/Behaviour.h"
#include "platform/Button.h"
#include "platform/Label.h"
#include "ui/parts/IconsService.h"
#include "ui/popups/PopupButtonBuilder.h"

namespace Code {

// A text of a popup: its title, a paragraph, a scrolling text, the player's id.
class PopupContent : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Label* _text MEMBER _text)
    QML_ELEMENT
public:
    void SetUp(const LocalizedString& text, ILocalizationManager& localization);

private:
    Label* _text = nullptr;
    Subscription _language;
};

// A button of a popup. Its template shows the properties; a sprite is empty where there is none.
class PopupButton : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(QString entry READ Entry NOTIFY changed)
    Q_PROPERTY(QString title MEMBER _title NOTIFY changed)
    Q_PROPERTY(QString leftIcon MEMBER _leftIcon NOTIFY changed)
    Q_PROPERTY(QString rightIcon MEMBER _rightIcon NOTIFY changed)
    Q_PROPERTY(QString currencyIcon MEMBER _currencyIcon NOTIFY changed)
    Q_PROPERTY(QString currencyText MEMBER _currencyText NOTIFY changed)
    Q_PROPERTY(bool costs READ Costs NOTIFY changed)
    Q_PROPERTY(QString takes READ Takes NOTIFY changed)
    Q_PROPERTY(bool destroys READ Destroys NOTIFY changed)
    Q_PROPERTY(bool isOfSubscription READ IsOfSubscription NOTIFY changed)
    Q_PROPERTY(bool refuses READ Refuses NOTIFY changed)
    QML_ELEMENT
public:
    // A click passes the description on to the subscribers; the button does not run the
    // description's Callback itself.
    Event<const PopupButtonDesc&> OnClick;

    // Keeps the addresses of icons and localization for later refreshes, so both must outlive the
    // button's use.
    void SetUp(const IconsService& icons, ILocalizationManager& localization, std::shared_ptr<PopupButtonDesc> desc);
    // Rewrites the button where it stands.
    void Change(const std::function<void(PopupButtonBuilder&)>& change);
    // The key of its title.
    QString Entry() const { return _desc && _desc->Title ? _desc->Title->Entry() : QString(); }

signals:
    void changed();

private:
    bool Has(PopupIconType icon) const
    {
        // Compares icon types only. A sprite given by name does not count, whatever it pictures.
        return _desc && (_desc->LeftIconType == icon || _desc->RightIconType == icon);
    }
    bool HasCurrency() const { return _desc && (_desc->CurrencyIconType || !_desc->CurrencyIcon.isEmpty()); }
    // A donut on either side marks a price even when no currency is set.
    bool Costs() const { return HasCurrency() || Has(PopupIconType::Donut); }
    QString Takes() const { return _desc ? _desc->Takes : QString(); }
    bool Destroys() const { return _desc && _desc->Destroys; }
    bool IsOfSubscription() const { return Has(PopupIconType::Subscription); }
    bool Refuses() const { return _desc && _desc->Type == PopupButtonType::Close; }
    void Refresh();

    Button* _button = nullptr;
    QString _title, _leftIcon, _rightIcon, _currencyIcon, _currencyText;
    // Shared with whoever passed it to SetUp, who therefore sees what Change writes.
    std::shared_ptr<PopupButtonDesc> _desc;
    const IconsService* _iconsService = nullptr;
    ILocalizationManager* _localization = nullptr;
    Subscription _language, _clicks;
};

} // namespace Code
