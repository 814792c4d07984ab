/*
 * Declares the behaviour behind the cheats panel. QML supplies the button and the canvas group
 * through properties, calls the invokable methods, and reads the notifying properties again on the
 * changed signal.
 */
#pragma once

#include "platform/CanvasGroup.h"
#include "ui/debug/CheatsButton.h"

namespace Code {

class DailyBonusSaver;
class SnowfallEffectOrchestrationService;
struct AppSettingsConfig;

// The menu's panel for testers: which daily gift there is, and how often, and whether it snows. Only builds with cheats
// have its button.
class MenuCheatsScreen : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MenuCheatsScreenBehaviour)
    Q_PROPERTY(Code::CheatsButton* _cheatsButton MEMBER _cheatsButton)
    Q_PROPERTY(CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(bool isDailyBonusForced READ IsDailyBonusForced NOTIFY changed)
    Q_PROPERTY(int dailyBonusOffset READ DailyBonusOffset CONSTANT)
    Q_PROPERTY(bool isSnowing READ IsSnowing NOTIFY changed)
    Q_PROPERTY(QString mistake MEMBER _mistake NOTIFY changed)
public:
    void Construct(const AppSettingsConfig& appSettingsConfig, DailyBonusSaver& dailyBonusSaver,
        SnowfallEffectOrchestrationService& snowfall);

    Q_INVOKABLE void forceShowDailyBonusWidget(bool isForced);
    Q_INVOKABLE void setDailyBonusOffset(const QString& text);
    Q_INVOKABLE void letSnow(bool isOn);
    // Goes through Show so that the flag follows, and the next click on the button opens the panel
    // again.
    Q_INVOKABLE void close() { Show(false); }

signals:
    // Shared by the properties that can notify, so one change makes QML read them all again.
    void changed();

protected:
    void Awake() override;

private:
    bool IsDailyBonusForced() const;
    int DailyBonusOffset() const;
    bool IsSnowing() const;
    void Show(bool isShown);

    // Both services are borrowed from Construct and must outlive the screen.
    DailyBonusSaver* _dailyBonusSaver = nullptr;
    SnowfallEffectOrchestrationService* _snowfall = nullptr;
    CheatsButton* _cheatsButton = nullptr;
    CanvasGroup* _canvasGroup = nullptr;
    bool _isEnabled = false;
    // Kept in step by Show; the button's click inverts it.
    bool _isScreenActive = false;
    // Empty once an offset has been accepted.
    QString _mistake;
    Subscription _clicks;
};

} // namespace Code
