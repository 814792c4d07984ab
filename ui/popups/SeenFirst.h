#pragma once

#include "platform/Behaviour.h"
#include "platform/Routine.h"
#include "ui/screens/LetLook.h"

namespace Code {

// What it stands in takes no taps for a moment, whenever it comes up. It lies in a group, which takes them meanwhile.
class SeenFirst : public Behaviour
{
    Q_OBJECT
    QML_ELEMENT
protected:
    void OnEnable() override
    {
        if (parentItem()) // none at its end
            Forget(LetLook(*parentItem(), UntilPopupIsSeen, _looking.Restart()));
    }

private:
    Routine _looking;
};

} // namespace Code
