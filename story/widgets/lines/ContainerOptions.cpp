/*
 * Decides whether a text fits a prepared layout, and places the tail of a speech box and the name
 * plate by the speaker's side.
 */
#include "story/widgets/lines/ContainerOptions.h"

namespace Code {

bool BaseContainerOption::IsCharLimitOptionPasst(const QString& text) const
{
    // The width is given and only the height decides: a text that wraps to 90 does not fit a field
    // 80 high.
    return _isMaxSize || _text->SizeOf(text, _text->width()).height() <= _text->height();
}

void ReplicaContainerOption::SetTrianglePosition(ActorSide side)
{
    _triangle->setVisible(side != ActorSide::Center);
    if (side == ActorSide::Center)
        return;
    const bool isLeft = side == ActorSide::Left;
    _triangle->SetAnchoredPosition(isLeft ? _triangleRightPos : _triangleLeftPos);
    _triangle->SetLocalScale({isLeft ? -1.F : 1.F, 1});
}

void CharContainerOption::SetPlatePosition(ActorSide side)
{
    _plate->SetAnchoredPosition(side == ActorSide::Right  ? _plateRightPos
                                : side == ActorSide::Left ? _plateLeftPos
                                                          : _plateCenterPos);
}

void CentrePlateContainerOption::SetPlatePosition(ActorSide side)
{
    CharContainerOption::SetPlatePosition(side);
    // Set before the signal, on which a template reads `isCentred` again.
    _isCentred = side == ActorSide::Center;
    emit placed();
}

} // namespace Code
