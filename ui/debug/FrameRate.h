#pragma once

#include "platform/Behaviour.h"
#include "platform/Label.h"

namespace Code {

struct AppSettingsConfig;

// The frame rate of the last half second, when the build's settings ask for it.
class UIFramerateCounter : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Label* _uiText MEMBER _uiText)
    Q_PROPERTY(double _pollingTime MEMBER _pollingTime) // seconds between updates
    QML_NAMED_ELEMENT(UIFramerateCounterBehaviour)
public:
    void Construct(const AppSettingsConfig& appSettingsConfig) { _appSettingsConfig = &appSettingsConfig; }
    void Enable() { SetActive(true); }
    void Disable() { SetActive(false); }

protected:
    void Awake() override;
    void Update() override;

private:
    Label* _uiText = nullptr;
    double _pollingTime = 0.5;
    double _accumulatedDeltaTime = 0;
    int _accumulatedFrameCount = 0;
    const AppSettingsConfig* _appSettingsConfig = nullptr;
};

// A smoothed frame rate, for whoever looks for a stutter.
class FPSCounter : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Label* fpsText MEMBER _fpsText)
    QML_ELEMENT
protected:
    void Update() override;

private:
    Label* _fpsText = nullptr;
    double _deltaTime = 0;
};

} // namespace Code
