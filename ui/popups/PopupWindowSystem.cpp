/*
 * Takes a toast from fading in to fading out: Show starts the fade and a countdown, the countdown
 * calls Hide, and the end of the fade raises HiddenEvent and may close the toast. Toasts share a
 * list, which each joins in Awake and leaves in OnDestroy; LateUpdate reads it to move a toast out
 * of the way of others. Construct must come before Awake, which uses the text and the list.
 */
#include "ui/popups/PopupWindowSystem.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/IMenuAssetBundlesService.h"
#include "core/AppSettingsConfig.h"
#include "platform/FrameLoop.h"
#include "ui/screens/UICanvas.h"

namespace Code {

void PopupWindowSystem::Construct(const QString& text, ShownToasts& shown)
{
    _labelText = text;
    _shown = &shown;
}

void PopupWindowSystem::Awake()
{
    _canvasGroup->SetAlpha(0);
    ShowText(_labelText);
    _shown->push_back(this);
}

void PopupWindowSystem::OnDestroy()
{
    std::erase(*_shown, this);
}

bool PopupWindowSystem::HasOwnPlace() const
{
    // Only a direct child of the canvas's container stands on the screen itself. With no parent,
    // or any other, the toast has its own place.
    auto* canvas = parentItem() ? qobject_cast<UICanvas*>(parentItem()->parentItem()) : nullptr;
    return !canvas || parentItem() != &canvas->Container();
}

// Those of a story come and go where it stands.
void PopupWindowSystem::LateUpdate()
{
    constexpr double gap = 10;
    if (!_isVisible || HasOwnPlace())
        return;
    // Remembers where the toast stood before its first shift, so that it can return there once
    // nothing is in the way.
    if (!_place)
        _place = y();
    double free = *_place;
    for (const auto* other : *_shown) {
        if (!other->IsVisible() || !other->HasOwnPlace())
            continue;
        const auto taken = mapRectFromItem(other, other->boundingRect()).translated(0, y());
        // With free 20, height 40 and a toast at 50 to 90, 50 < 70 and 100 > 20 hold, so free
        // becomes 100.
        if (taken.top() < free + height() + gap && taken.bottom() + gap > free)
            free = taken.bottom() + gap;
    }
    setY(free);
}

void PopupWindowSystem::Show(bool isDestroyAfterHiding)
{
    _isVisible = true;
    Forget(AlphaFader(1, _fading.Restart()));
    Forget(HideLater(isDestroyAfterHiding, _countdown.Restart()));
}

Task<> PopupWindowSystem::HideLater(bool isDestroyAfterHiding, std::stop_token stop)
{
    co_await DelayRealtime(Seconds(_timeValue), stop);
    Hide(isDestroyAfterHiding);
}

void PopupWindowSystem::Hide(bool isDestroyAfterHiding)
{
    Forget(FadeOut(isDestroyAfterHiding, _fading.Restart()));
}

Task<> PopupWindowSystem::FadeOut(bool isDestroyAfterHiding, std::stop_token stop)
{
    co_await AlphaFader(0, stop);
    // Cleared only after the fade, so a toast that is fading out still keeps others off its place.
    _isVisible = false;
    HiddenEvent();
    if (isDestroyAfterHiding)
        Close();
}

Task<> PopupWindowSystem::AlphaFader(double target, std::stop_token stop)
{
    while (_canvasGroup->Alpha() != target) {
        co_await NextFrame(stop);
        const double step = FrameLoop::Current().DeltaTime() * _faderSpeed, rest = target - _canvasGroup->Alpha();
        // The last step lands on the target itself, which ends the loop. At speed 4 and a frame of
        // 0.016 s the step is 0.064, so 0.97 goes straight to 1.
        _canvasGroup->SetAlpha(std::abs(rest) <= step ? target : _canvasGroup->Alpha() + std::copysign(step, rest));
    }
}

void IconPopupWindowSystem::Construct(const QString& text, ShownToasts& shown,
    const AppSettingsConfig& appSettingsConfig, IAsyncSpriteCreateService& spriteCreateService,
    IMenuAssetBundlesService* menuAssetBundlesService)
{
    PopupWindowSystem::Construct(text, shown);
    _appSettingsConfig = &appSettingsConfig;
    _spriteCreateService = &spriteCreateService;
    _menuAssetBundlesService = menuAssetBundlesService;
}

Task<> IconPopupWindowSystem::LoadIcon(QString imagePath)
{
    // The bundles service may be null only with delivery from the server, as the other branch
    // dereferences it.
    const auto loading = _appSettingsConfig->ContentDelivery == ContentDelivery::Server
                             ? _spriteCreateService->CreateSpriteFromPath(
                                   imagePath, AssetsGroups::Stats, {}, IAsyncSpriteCreateService::Icon)
                             : _menuAssetBundlesService->LoadAssetAsync(imagePath);
    const auto icon = co_await loading;
    // A null picture leaves the former icon in place and signals nothing.
    if (icon.isNull())
        co_return;
    _icon = icon;
    emit iconChanged();
}

} // namespace Code
