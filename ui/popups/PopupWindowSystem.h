#pragma once

#include "platform/CanvasGroup.h"
#include "platform/Label.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

#include <QImage>

namespace Code {

struct AppSettingsConfig;
class IAsyncSpriteCreateService;
class IMenuAssetBundlesService;

class PopupWindowSystem;
using ShownToasts = std::vector<PopupWindowSystem*>;

// A toast: a few words that come, stay for some seconds and go. Whoever makes it may move it into a place of their own;
// one that stands on the screen itself gives way to those.
//
//     auto& toast = _toasts->Create(text);
//     toast.SetTimer(2);
//     toast.Show(true);
class PopupWindowSystem : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::Label* _label MEMBER _label)
    Q_PROPERTY(double _faderSpeed MEMBER _faderSpeed) // alpha a second
    QML_NAMED_ELEMENT(PopupWindowSystemBehaviour)
public:
    struct Factory : OverlayUIFactory<PopupWindowSystem, QString>
    {
    };

    Event<> HiddenEvent;

    void Construct(const QString& text, ShownToasts& shown);

    void Show(bool isDestroyAfterHiding);
    void Hide(bool isDestroyAfterHiding);
    bool IsVisible() const { return _isVisible; }
    // Seconds, for the next Show.
    void SetTimer(int seconds) { _timeValue = seconds; }
    void SetLabelSize(int size) { _label->SetSize(size); }

protected:
    void Awake() override;
    void LateUpdate() override;
    void OnDestroy() override;
    virtual void ShowText(const QString& text) { _label->SetText(text); }

private:
    Task<> HideLater(bool isDestroyAfterHiding, std::stop_token stop);
    Task<> FadeOut(bool isDestroyAfterHiding, std::stop_token stop);
    Task<> AlphaFader(double target, std::stop_token stop);
    bool HasOwnPlace() const;

    CanvasGroup* _canvasGroup = nullptr;
    Label* _label = nullptr;
    double _faderSpeed = 4;
    ShownToasts* _shown = nullptr;
    std::optional<double> _place; // on the screen itself
    QString _labelText;
    int _timeValue = 7;
    bool _isVisible = false;
    Routine _fading;
    Routine _countdown;
};

// The same with a picture of the content.
class IconPopupWindowSystem : public PopupWindowSystem
{
    Q_OBJECT
    Q_PROPERTY(QImage icon MEMBER _icon NOTIFY iconChanged)
    QML_NAMED_ELEMENT(IconPopupWindowSystemBehaviour)
public:
    struct Factory : OverlayUIFactory<IconPopupWindowSystem, QString>
    {
    };

    void Construct(const QString& text, ShownToasts& shown, const AppSettingsConfig& appSettingsConfig,
        IAsyncSpriteCreateService& spriteCreateService, IMenuAssetBundlesService* menuAssetBundlesService);
    Task<> LoadIcon(QString imagePath);

signals:
    void iconChanged();

private:
    QImage _icon;
    const AppSettingsConfig* _appSettingsConfig = nullptr;
    IAsyncSpriteCreateService* _spriteCreateService = nullptr;
    IMenuAssetBundlesService* _menuAssetBundlesService = nullptr;
};

} // namespace Code
