/*
 * Shows one of two contents, depending on the store the build is released for, and closes itself
 * once the web shop has opened.
 */
#pragma once

#include "core/AppSettingsConfig.h"
#include "economy/purchases/WebShop.h"
#include "platform/Button.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// A purchase didn't come about: perhaps the web shop can help.
class PurchaseErrorWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _buyButton MEMBER _buyButton)
    Q_PROPERTY(QQuickItem* _content MEMBER _content)
    Q_PROPERTY(QQuickItem* _contentWithoutWebStore MEMBER _contentWithoutWebStore)
    QML_NAMED_ELEMENT(PurchaseErrorWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<PurchaseErrorWidget>
    {
    };

    void Construct(const AppSettingsConfig& settings, WebShop& webShop)
    {
        _settings = &settings;
        _webShop = &webShop;
    }

protected:
    void Awake() override
    {
        // Exactly one content is visible: _contentWithoutWebStore for Amazon, _content for any
        // other store.
        const bool hasWebShop = _settings->ReleaseStoreName != StoreName::Amazon;
        _content->setVisible(hasWebShop);
        _contentWithoutWebStore->setVisible(!hasWebShop);
        _clicks += _buyButton->Clicked.Subscribe([this] {
            // If the shop doesn't open the widget stays, so the player can tap again.
            if (_webShop->Open())
                Close();
        });
    }

private:
    // These three are set through the properties above. Awake() uses them unchecked, so they must
    // be assigned before it runs.
    Button* _buyButton = nullptr;
    QQuickItem* _content = nullptr;
    QQuickItem* _contentWithoutWebStore = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    WebShop* _webShop = nullptr;
    Subscriptions _clicks;
};

} // namespace Code
