#pragma once

#include "ui/popups/IInfoPopupWidget.h"
#include "ui/popups/IPopupAnimation.h"
#include "ui/popups/LocalizedString.h"

#include <variant>

namespace Code {

enum class PopupTitleType
{
    Default,
    Error
};
enum class PopupContentType
{
    Body,
    Small
};
enum class PopupButtonType
{
    Primary,
    Secondary,
    Close,
    Currency
};
enum class PopupIconType
{
    Donut = 0,
    Check = 1,
    Star = 2,
    Subscription = 4,
    Disabled = 6,
    Wheel = 8
};
enum class PopupCurrencyIconType
{
    Donut,
    Star
};

using PopupCallback = std::function<void(IInfoPopupWidget&)>;

struct PopupTitleDesc
{
    LocalizedString Text;
    PopupTitleType Type = PopupTitleType::Default;
};
struct PopupContentDesc
{
    LocalizedString Text;
    PopupContentType Type = PopupContentType::Body;
};
// A long text in an area that scrolls.
struct PopupScrollDesc
{
    LocalizedString Text;
};
struct PopupUidDesc
{
    QString UserId;
    QString Text() const { return "UID: " + UserId; }
};
struct PopupButtonDesc
{
    std::optional<LocalizedString> Title;
    PopupButtonType Type = PopupButtonType::Primary;
    QString LeftIcon; // a sprite; wins over the type
    std::optional<PopupIconType> LeftIconType;
    QString RightIcon;
    std::optional<PopupIconType> RightIconType;
    QString CurrencyIcon;
    std::optional<PopupCurrencyIconType> CurrencyIconType;
    QString CurrencyText;
    QString Takes;          // what it uses up without a price
    bool Destroys = false;  // something, for good
    PopupCallback Callback; // never called for a button that closes
};
// A button can change while it is on the screen, so that it is shared with it.
using PopupRowDesc = std::variant<PopupContentDesc, PopupScrollDesc, PopupUidDesc, std::shared_ptr<PopupButtonDesc>>;

// What a popup shows. The builder writes it, the queue keeps it until the popup's turn, the popup lays itself out by
// it.
struct InfoPopupDesc
{
    explicit InfoPopupDesc(QString uniqueSlag) : UniqueSlag(std::move(uniqueSlag)) {}

    const QString UniqueSlag; // tells the same popup from others, by convention the operation that raises it
    std::optional<PopupTitleDesc> Title;
    bool IsTopCloseButton = false;
    bool IsBlackouted = true;
    bool IsBlackoutedOnBuild = false; // the screen is already dark, from the popup before
    std::vector<PopupRowDesc> Rows;
    std::shared_ptr<IPopupAnimation> PopupAnimation = std::make_shared<NoneAnimation>();
    PopupCallback OnClose;
};

} // namespace Code
