#pragma once

#include "features/custom_logs/CustomLogScreen.h"
#include "platform/Container.h"
#include "ui/loading/LoadingScreen.h"

namespace Code {

// Offers a report as soon as an error is logged under a loading screen that allows it, until that screen closes.
class CustomLogRule : public IInitializable
{
public:
    void Construct(UICanvasOverlay& canvas, LogCollector& logCollector, CustomLogScreen::Factory& factory);
    void Initialize() override;

private:
    void OfferReport();

    UICanvasOverlay* _canvas = nullptr;
    LogCollector* _logCollector = nullptr;
    CustomLogScreen::Factory* _factory = nullptr;
    Ref<LoadingScreen> _openLoadingScreen;
    Ref<CustomLogScreen> _offer;
    Subscriptions _subscriptions;
};

} // namespace Code
