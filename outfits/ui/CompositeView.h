#pragma once

#include "platform/Behaviour.h"
#include "platform/Picture.h"
#include "platform/Routine.h"
#include "story/model/OrderedImagePath.h"

namespace Code {

class OutfitPictures;
struct OutfitFrame;

// The place of a person in an outfit. A template gives it its size; OutfitItemViewBuilder says who stands there. Their
// picture is made as large as the place is on the screen, and anew when that changes.
class CompositeView : public Behaviour
{
    Q_OBJECT
    // Only for cards: see OutfitFrame.
    Q_PROPERTY(double cornerRadius MEMBER _cornerRadius)
    Q_PROPERTY(QColor light MEMBER _light)
    Q_PROPERTY(bool isDrawn READ IsDrawn NOTIFY changed)
    Q_PROPERTY(bool isWaiting MEMBER _isWaiting NOTIFY changed)
    QML_ELEMENT
public:
    CompositeView();
    void Construct(OutfitPictures& pictures);

    // Whoever stands there stays until the next one's picture has come. `completed` is told then, and when it can't be
    // had, but not after the view's end or for somebody who was replaced meanwhile.
    void Show(
        std::vector<OrderedImagePath> layers, double lowerBound, double upperBound, std::function<void()> completed);
    bool IsDrawn() const { return !_picture.Image().isNull(); }

signals:
    void changed();

protected:
    void LateUpdate() override;
    void geometryChange(const QRectF& now, const QRectF& old) override;

private:
    Task<> Draw(OutfitFrame frame, std::stop_token newer);

    OutfitPictures* _pictures = nullptr;
    std::shared_ptr<const void> _kept;
    std::vector<OrderedImagePath> _layers;
    double _lowerBound = 0, _upperBound = 1, _cornerRadius = 0;
    QColor _light;
    std::function<void()> _completed;
    bool _isWaiting = false;
    QSize _drawnSize;
    Picture _picture;
    Routine _drawing;
};

} // namespace Code
