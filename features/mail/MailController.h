#pragma once

#include "features/mail/MailScreen.h"

namespace Code {

// A button that opens the mail by itself, without the menu's bars. Only the gallery shows it.
class MailController : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MailControllerBehaviour)
public:
    void Construct(MailScreen::Factory& mailWidgetFactory) { _mailWidgetFactory = &mailWidgetFactory; }
    Q_INVOKABLE void open()
    {
        if (!_mailWidget)
            _mailWidget = &_mailWidgetFactory->Create();
    }

private:
    MailScreen::Factory* _mailWidgetFactory = nullptr;
    Ref<MailScreen> _mailWidget;
};

} // namespace Code
