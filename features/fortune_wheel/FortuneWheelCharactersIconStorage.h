#pragma once

#include "platform/Task.h"

#include <QImage>

namespace Code {

class IAsyncTextureLoaderService;
class IConnect;
class IOutfitContainerService;

// The people who look over the wheel's rim. They belong to the box, so they are loaded again only when that changes.
class FortuneWheelCharactersIconStorage
{
public:
    void Construct(IAsyncTextureLoaderService& textures, IConnect& connect, IOutfitContainerService* outfits);

    // None when the box has no picture.
    Task<QImage> Load(std::stop_token stop);

private:
    IAsyncTextureLoaderService* _textures = nullptr;
    IConnect* _connect = nullptr;
    IOutfitContainerService* _outfits = nullptr;
    QString _path;
    QImage _picture;
};

} // namespace Code
