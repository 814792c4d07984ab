#pragma once

#include "platform/Label.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// A stopwatch for whoever tries out how long bundles take. It lies above all scenes.
class AssetBundlesDebugger : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::Label* _timerTMP MEMBER _timerTMP)
    Q_PROPERTY(bool running MEMBER _isRunning NOTIFY runningChanged)
    QML_NAMED_ELEMENT(AssetBundlesDebuggerBehaviour)
public:
    struct Factory : OverlayUIFactory<AssetBundlesDebugger>
    {
    };

    // The first that was made, as long as it is there.
    static AssetBundlesDebugger* Instance();

    Q_INVOKABLE void StartTimer();
    Q_INVOKABLE void StopTimer();

signals:
    void runningChanged();

protected:
    void Awake() override;

private:
    void SetRunning(bool isRunning);

    Label* _timerTMP = nullptr;
    Seconds _startTime{};
    bool _isRunning = false;
};

} // namespace Code
