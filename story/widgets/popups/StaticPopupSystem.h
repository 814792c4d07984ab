#pragma once

#include "platform/Log.h"
#include "story/widgets/lines/ContainerOptions.h"
#include "ui/popups/PopupWindowSystem.h"

namespace Code {

// A notice of a story whose notices come in a few sizes: its template holds PopupContainerOptions, from the smallest to
// the largest.
class StaticPopupSystem : public IconPopupWindowSystem
{
    Q_OBJECT
    QML_NAMED_ELEMENT(StaticPopupSystemBehaviour)
protected:
    void ShowText(const QString& text) override
    {
        if (auto* option = BaseContainerOption::Choose(BaseContainerOption::FindIn<PopupContainerOption>(*this), text))
            option->SetText(text);
        else
            Log::Error("No layout of the notice takes this text: " + text);
    }
};

} // namespace Code
