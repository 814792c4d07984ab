#pragma once

#include "platform/Behaviour.h"
#include "platform/Label.h"

namespace Code {

// One of the panels between which the restart of a story switches.
class RestartPanel : public Behaviour
{
    Q_OBJECT
    QML_ELEMENT
};

// Asks whether to go back to a chapter.
class RestartChaptersConfirm : public RestartPanel
{
    Q_OBJECT
    Q_PROPERTY(Code::Label* _confirmText MEMBER _confirmText)
    Q_PROPERTY(Code::Label* _labelText MEMBER _labelText)
    QML_ELEMENT
public:
    void SetText(const QString& confirm, const QString& button)
    {
        _confirmText->SetText(confirm);
        _labelText->SetText(button);
    }

private:
    Label* _confirmText = nullptr;
    Label* _labelText = nullptr;
};

} // namespace Code
