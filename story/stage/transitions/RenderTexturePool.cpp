/*
 * Lends out picture items for mixing and takes them back emptied, keeping at most _maxPoolSize
 * idle.
 */
#include "story/stage/transitions/RenderTexturePool.h"

namespace Code {

RenderTexture RenderTexturePool::Rent(QSize size)
{
    while (!_available.empty()) {
        const auto texture = _available.back();
        _available.pop_back();
        // Idle ones of another size are dropped on the way, not put back: sizes in use change
        // together.
        if (QSizeF(texture->implicitWidth(), texture->implicitHeight()) == size)
            return texture;
    }
    const auto texture = std::make_shared<BackgroundPicture>();
    texture->setImplicitWidth(size.width());
    texture->setImplicitHeight(size.height());
    return texture;
}

void RenderTexturePool::Return(RenderTexture texture)
{
    texture->SetImage({});
    if (_available.size() < _maxPoolSize)
        _available.push_back(std::move(texture));
}

} // namespace Code
