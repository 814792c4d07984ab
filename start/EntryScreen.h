#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

// What the player sees until the game knows where it is: the emblem under its lamp.
class EntryScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(EntryScreenBehaviour)
public:
    struct Factory : UIFactory<EntryScreen>
    {
    };
};

} // namespace Code
