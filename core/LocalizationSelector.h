#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"

#include <QStringList>

namespace Code {

class ILocalizationManager;

// The choice of the game's language: each by its own name, the present one first.
class LocalizationSelector : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(LocalizationSelectorBehaviour)
    Q_PROPERTY(QStringList languages MEMBER _languages NOTIFY languagesChanged)
    Q_PROPERTY(int current MEMBER _current NOTIFY currentChanged)
public:
    // The player has picked another language; it changes right after this.
    Event<> LocalizationChanged;

    void Construct(ILocalizationManager& localizationManager) { _localizationManager = &localizationManager; }
    Q_INVOKABLE void pick(int index);

signals:
    void languagesChanged();
    void currentChanged();

protected:
    void Awake() override;

private:
    ILocalizationManager* _localizationManager = nullptr;
    QStringList _languages;
    int _current = 0;
};

} // namespace Code
