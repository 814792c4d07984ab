/*
 * Loads the outfit service when it wakes and finds nothing loaded yet, and lets QML repeat that
 * with load(). Whether it is over is read from the service, so a load started by somebody else
 * ends it too.
 */
#pragma once

#include "characters/IOutfitContainerService.h"
#include "platform/Behaviour.h"

namespace Code {

// Stands where outfits will hang, as long as the server doesn't tell which, and asks it again.
class OutfitsAway : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(bool isOver READ IsOver NOTIFY changed)
    Q_PROPERTY(bool isLoading MEMBER _isLoading NOTIFY changed)
    QML_NAMED_ELEMENT(OutfitsAwayBehaviour)
public:
    void Construct(IOutfitContainerService& outfitContainerService) { _outfits = &outfitContainerService; }
    Q_INVOKABLE void load() { Forget(Load()); }

signals:
    void changed();

protected:
    void Awake() override
    {
        // Subscribed before the first load, so that an update that comes during it is passed on as
        // well.
        _changes = _outfits->OutfitsUpdated.Subscribe([this] { emit changed(); });
        if (!IsOver())
            load();
    }

private:
    bool IsOver() const { return _outfits->IsLoaded(); }
    Task<> Load()
    {
        _isLoading = true;
        emit changed();
        co_await _outfits->Load();
        _isLoading = false;
        emit changed();
    }

    IOutfitContainerService* _outfits = nullptr;
    bool _isLoading = false;
    Subscription _changes;
};

} // namespace Code
