#pragma once

#include "platform/Behaviour.h"
#include "platform/skeleton/SkeletonPose.h"

namespace Code {

// Draws a skeleton in motion, thirty times a second: its canvas as high as the item and in its middle. It stands still
// while it is disabled. Software rendering leaves it out.
class SkeletonView : public Behaviour
{
    Q_OBJECT
    QML_ELEMENT
public:
    explicit SkeletonView(QQuickItem* parent = nullptr);

    void Show(std::shared_ptr<const SkeletonData> data, bool isLooping, double speed);

protected:
    void Update() override;
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;

private:
    std::optional<SkeletonPose> _pose;
    double _seconds = 0;
    bool _isLooping = true;
    double _speed = 1;
};

} // namespace Code
