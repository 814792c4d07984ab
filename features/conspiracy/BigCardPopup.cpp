/*
 * Keeps the card's key and file from Construct, and loads the large picture only once the popup
 * starts.
 */
#include "features/conspiracy/BigCardPopup.h"

#include "features/conspiracy/ConspiracyConfig.h"
#include "platform/Files.h"
#include "platform/Images.h"

namespace Code {

void BigCardPopup::Construct(ConspiratorData conspirator)
{
    _name = conspirator.CardName;
    _file = conspirator.BigCardFront;
}

void BigCardPopup::Start()
{
    BaseConspiracyPopup::Start();
    Forget(LoadPicture());
}

Task<> BigCardPopup::LoadPicture()
{
    if (_file.isEmpty())
        co_return;
    // Decoding is tied to Life(), so a popup closed early drops it.
    _picture = co_await DecodeImageAsync(ReadFile(_file), Life());
    emit pictureCame();
}

} // namespace Code
