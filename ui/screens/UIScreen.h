/*
 * Gives a full screen a name that its template can set through the property `name` and that C++
 * reads with Name(); unset, it stays None.
 */
#pragma once

#include "ui/screens/UIElement.h"

namespace Code {

// A full screen.
class UIScreen : public UIElement
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ScreenName name MEMBER _name)
public:
    enum class ScreenName
    {
        None,
        MainMenu,
        Store,
        Profile,
        Mail,
        Settings,
        OutfitGallery
    };
    Q_ENUM(ScreenName)

    ScreenName Name() const { return _name; }

private:
    ScreenName _name = ScreenName::None;
};
using ScreenName = UIScreen::ScreenName;

} // namespace Code
