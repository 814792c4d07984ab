/*
 * Joins two events: an added loading screen that allows the log button is remembered, and the next
 * log entry the collector reports puts the offer on it.
 */
#include "features/custom_logs/CustomLogRule.h"

#include "core/LogCollector.h"

namespace Code {

void CustomLogRule::Construct(UICanvasOverlay& canvas, LogCollector& logCollector, CustomLogScreen::Factory& factory)
{
    _canvas = &canvas;
    _logCollector = &logCollector;
    _factory = &factory;
}

void CustomLogRule::Initialize()
{
    _subscriptions += _canvas->AddedScreenEvent.Subscribe([this](UIScreen& screen) {
        if (auto* const loading = qobject_cast<LoadingScreen*>(&screen); loading && loading->IsCanShowLogButton())
            _openLoadingScreen = loading;
    });
    _subscriptions += _logCollector->LogAddedEvent.Subscribe([this](const auto&) { OfferReport(); });
}

void CustomLogRule::OfferReport()
{
    // Many entries may arrive under one screen; while an offer exists, further ones add no second
    // button.
    if (!_openLoadingScreen || _offer)
        return;
    _offer = &_factory->Create();
    _offer->setParentItem(_openLoadingScreen.Get()); // and goes with it
}

} // namespace Code
