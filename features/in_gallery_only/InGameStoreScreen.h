#pragma once

#include "economy/store/StoreScreen.h"

namespace Code {

// The store on the story's canvas. Nobody hears of its opening. Only the gallery shows it: over a story, too, the game
// opens StoreScreen.
class InGameStoreScreen : public StoreScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(InGameStoreScreenBehaviour)
public:
    struct Factory : UIElementFactory<InGameStoreScreen, bool>
    {
        bool IsSingle() const override { return false; }
    };

protected:
    void OnEnable() override {}
};

} // namespace Code
