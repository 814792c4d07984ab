#pragma once

#include "platform/Behaviour.h"
#include "platform/Routine.h"
#include "story/stage/BackgroundMaterial.h"
#include "story/stage/BackgroundPicture.h"
#include "story/stage/SlideBackground.h"
#include "story/stage/effects/BackgroundEffects.h"

namespace Code {

// Up to 16 pictures, stretched to the first one's shape and made one on a worker.
Task<QImage> ComposeSprites(BackgroundSprites sprites, std::stop_token stop);

// One picture of a background, and what effects do to it.
class BackgroundLayer : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::BackgroundPicture* _picture MEMBER _picture)
    Q_PROPERTY(Code::BackgroundMaterial* material READ Material CONSTANT)
    Q_PROPERTY(QImage image READ Image NOTIFY imageChanged)
    QML_NAMED_ELEMENT(BackgroundLayerBehaviour)
public:
    static constexpr size_t MAX_LAYERS = 16;

    // `composed` is what ComposeSprites made of them. Over the same base picture it fades in, if wanted.
    void SetSprites(BackgroundSprites sprites, const QImage& composed, bool withAnimation);
    const BackgroundSprites& GetSprites() const { return _currentSprites; }
    void SetEffects(const EffectsParams& request) { _effects.Set(request); }

    BackgroundMaterial* Material() { return &_material; }
    QImage Image() const { return _picture ? _picture->Image() : QImage(); }

signals:
    void imageChanged();

protected:
    void Awake() override;

private:
    void FollowHeight();

    BackgroundPicture* _picture = nullptr;
    BackgroundSprites _currentSprites;
    double _aspect = 0;
    BackgroundMaterial _material;
    BackgroundEffects _effects{_material};
    Routine _fade;
};

} // namespace Code
