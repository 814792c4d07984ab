/*
 * Holds the header text of a purchase error for QML to show, and copies the player's id to the
 * clipboard when the button is clicked. Construct has to run before either, since both use the
 * services it stores.
 */
#pragma once

#include "core/ILocalizationManager.h"
#include "platform/Button.h"
#include "server/IAccountService.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

#include <QClipboard>
#include <QGuiApplication>

namespace Code {

// What support needs to find a purchase: a code, and the player's number. Only the gallery shows it: the game has a
// popup for that.
class PurchaseVerificationErrorWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(QString headerText MEMBER _headerText NOTIFY headerTextChanged)
    QML_NAMED_ELEMENT(PurchaseVerificationErrorWidgetBehaviour)
public:
    struct Factory : UIFactory<PurchaseVerificationErrorWidget>
    {
        bool IsSingle() const override { return false; }
    };
    static constexpr const char* HEADER_KEY = "Settings.Error.Exclamation";

    void Construct(IAccountService& accountService, ILocalizationManager& localizationManager)
    {
        _accountService = &accountService;
        _localizationManager = &localizationManager;
    }
    Task<> SetHeader(int errorCode)
    {
        // The text comes asynchronously, so the header keeps its old value until then. Error code
        // 7 gives the localized text followed by "Code: 7."
        const auto header = co_await _localizationManager->GetLocalizedInterfaceValue(HEADER_KEY);
        _headerText = QString("%1 Code: %2.").arg(header).arg(errorCode);
        emit headerTextChanged();
    }

signals:
    void headerTextChanged();

protected:
    void Awake() override
    {
        // The id is read at the click and not here, so it is the player of that moment who gets
        // copied.
        _clicks =
            _button->Clicked.Subscribe([this] { QGuiApplication::clipboard()->setText(_accountService->GetUId()); });
    }

private:
    Button* _button = nullptr;
    QString _headerText;
    IAccountService* _accountService = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    Subscription _clicks;
};

} // namespace Code
