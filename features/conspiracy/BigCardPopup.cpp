#include "features/conspiracy/BigCardPopup.h"

#include "content/IAsyncSpriteCreateService.h"
#include "features/conspiracy/ConspiracyConfig.h"

namespace Code {

void BigCardPopup::Construct(ConspiratorData conspirator, IAsyncSpriteCreateService& sprites)
{
    _name = conspirator.CardName;
    _pictureUrl = conspirator.BigCardFront;
    _sprites = &sprites;
}

void BigCardPopup::Start()
{
    BaseConspiracyPopup::Start();
    Forget(LoadPicture(), "BigCardPopup");
}

Task<> BigCardPopup::LoadPicture()
{
    _picture = co_await _sprites->CreateSpriteFromUrlAsync(_pictureUrl, AssetsGroups::Story, Life());
    emit pictureCame();
}

} // namespace Code
