#pragma once

#include "platform/Behaviour.h"
#include "story/stage/BackgroundMaterial.h"
#include "story/stage/BackgroundPicture.h"
#include "story/stage/SlideBackground.h"
#include "story/stage/effects/BackgroundEffects.h"

namespace Code {

// Makes one picture of up to 16, on a worker. All of them are stretched to the first one's shape.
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

    // `composed` is what ComposeSprites made of them.
    void SetSprites(BackgroundSprites sprites, const QImage& composed);
    const BackgroundSprites& GetSprites() const { return _currentSprites; }
    void SetEffects(const EffectsParams& request) { _effects.Set(request); }

    BackgroundMaterial* Material() { return &_material; }
    BackgroundPicture& Picture() { return *_picture; }
    const QImage& Image() const { return _composed; }
    double Aspect() const { return _aspect; }

signals:
    void imageChanged();

protected:
    void Awake() override;

private:
    void FollowSize();

    BackgroundPicture* _picture = nullptr;
    BackgroundSprites _currentSprites;
    QImage _composed;
    double _aspect = 0;
    BackgroundMaterial _material;
    BackgroundEffects _effects{_material};
};

} // namespace Code
