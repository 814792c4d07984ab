#include "ui/popups/PopupWindowSystem.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/IMenuAssetBundlesService.h"
#include "core/AppSettingsConfig.h"
#include "platform/FrameLoop.h"

namespace Code {

void PopupWindowSystem::Awake()
{
    _canvasGroup->SetAlpha(0);
    ShowText(_labelText);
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
        _canvasGroup->SetAlpha(std::abs(rest) <= step ? target : _canvasGroup->Alpha() + std::copysign(step, rest));
    }
}

void IconPopupWindowSystem::Construct(const QString& text, const AppSettingsConfig& appSettingsConfig,
    IAsyncSpriteCreateService& spriteCreateService, IMenuAssetBundlesService* menuAssetBundlesService)
{
    PopupWindowSystem::Construct(text);
    _appSettingsConfig = &appSettingsConfig;
    _spriteCreateService = &spriteCreateService;
    _menuAssetBundlesService = menuAssetBundlesService;
}

Task<> IconPopupWindowSystem::LoadIcon(QString imagePath)
{
    const auto loading = _appSettingsConfig->ContentDelivery == ContentDelivery::Server
                             ? _spriteCreateService->CreateSpriteFromPath(
                                   imagePath, AssetsGroups::Stats, {}, IAsyncSpriteCreateService::Icon)
                             : _menuAssetBundlesService->LoadAssetAsync(imagePath);
    const auto icon = co_await loading;
    if (icon.isNull())
        co_return;
    _icon = icon;
    emit iconChanged();
}

} // namespace Code
