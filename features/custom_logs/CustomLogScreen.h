#pragma once

#include "features/custom_logs/ReportWidget.h"

namespace Code {

class AuthUserPrefs;
class IAccountService;
class LogCollector;

// The small button over a loading screen under which something went wrong: it copies a report for support.
class CustomLogScreen : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(CustomLogScreenBehaviour)
public:
    struct Factory : OverlayUIFactory<CustomLogScreen>
    {
    };

    void Construct(IAccountService& accountService, AuthUserPrefs& authUserPrefs, LogCollector& logCollector,
        ReportWidget::Factory& reportWidgetFactory);

    Q_INVOKABLE void report();

private:
    IAccountService* _accountService = nullptr;
    AuthUserPrefs* _authUserPrefs = nullptr;
    LogCollector* _logCollector = nullptr;
    ReportWidget::Factory* _reportWidgetFactory = nullptr;
};

} // namespace Code
