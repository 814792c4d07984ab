#pragma once

#include "platform/Behaviour.h"
#include "platform/Label.h"

namespace Code {

// What comes with a plan, beside it. Only the gallery shows it.
class SubscriptionBonusView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Label* _text MEMBER _text)
    QML_NAMED_ELEMENT(SubscriptionBonusViewBehaviour)
public:
    void SetText(const QString& text) { _text->SetText(text); }

private:
    Label* _text = nullptr;
};

} // namespace Code
