#pragma once

#include "content/bundles/BundlesDebugService.h"
#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Shows developers each bundle since the start, the newest on top: whether it is there, and how long it took.
class BundlesStatusPanel : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(BundlesStatusPanelBehaviour)
    Q_PROPERTY(CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Button* _closeButton MEMBER _closeButton)
    // Each with name, status ("Completed") and details.
    Q_PROPERTY(QVariantList bundles READ Bundles NOTIFY bundlesChanged)
public:
    struct Factory : OverlayUIFactory<BundlesStatusPanel>
    {
    };

    void Construct(BundlesDebugService& bundlesDebugService) { _bundlesDebugService = &bundlesDebugService; }
    void OnOpenPanel() { _canvasGroup->SetShown(true); }
    // The whole record of one, as JSON.
    Q_INVOKABLE void copy(int index) const;

signals:
    void bundlesChanged();

protected:
    void Awake() override;

private:
    QVariantList Bundles() const;
    const BundleDownloadInfo& At(int index) const;

    BundlesDebugService* _bundlesDebugService = nullptr;
    CanvasGroup* _canvasGroup = nullptr;
    Button* _closeButton = nullptr;
    Subscriptions _subscriptions;
};

} // namespace Code
