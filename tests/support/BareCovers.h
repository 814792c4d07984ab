#pragma once

#include "ui/loading/SimpleLoadingScreen.h"

namespace Code {

// For widgets without their template: gives them the part that it would.
template <class T>
T* Part(QObject& whole, const char* name)
{
    auto* part = new T;
    part->QObject::setParent(&whole);
    whole.setProperty(name, QVariant::fromValue(part));
    return part;
}

// What covers the screen, without its looks.
struct BareCovers : SimpleLoadingScreenContainer::Factory
{
    Ref<SimpleLoadingScreenContainer> open;

    SimpleLoadingScreenContainer& Create() override
    {
        open = new SimpleLoadingScreenContainer;
        auto* sign = Part<SimpleLoadingScreen>(*open, "_loadingScreen");
        Part<CanvasGroup>(*sign, "_canvasGroup");
        Part<Rotator>(*sign, "_iconRotator");
        return *open;
    }
};

} // namespace Code
