#pragma once

#include "platform/Behaviour.h"
#include "platform/Routine.h"
#include "story/stage/effects/EffectsParams.h"

namespace Code {

// A colour that flares up over the whole picture and fades, within ten seconds however slow it is. A tap only ends it.
class OverlayFlashEffect : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QColor colour MEMBER _colour NOTIFY colourChanged)
    QML_NAMED_ELEMENT(OverlayFlashEffectBehaviour)
public:
    // Begins anew if one runs.
    void Init(const FlashConfig& config);
    void Stop();

signals:
    void colourChanged();

protected:
    void Awake() override { Stop(); }
    void mousePressEvent(QMouseEvent* press) override;
    void mouseReleaseEvent(QMouseEvent* release) override;

private:
    QColor _colour;
    Routine _flash;
};

} // namespace Code
