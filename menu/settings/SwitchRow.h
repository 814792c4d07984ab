#pragma once

#include "save/ISettingsSaverService.h"
#include "ui/parts/SmallButtons.h"

namespace Code {

// A row of the settings with a switch, which the device remembers.
class SwitchRow : public ToggleButtonUI
{
    Q_OBJECT
    Q_PROPERTY(Code::Switches::Name remembers MEMBER _name)
    Q_PROPERTY(QString reportedAs MEMBER _reportedAs)
    QML_NAMED_ELEMENT(SwitchRowBehaviour)
public:
    void Construct(ISettingsSaverService& settings) { _settings = &settings; }

protected:
    void Awake() override;

private:
    ISettingsSaverService* _settings = nullptr;
    Switches::Name _name{};
    QString _reportedAs;
    Subscription _changes;
};

} // namespace Code
