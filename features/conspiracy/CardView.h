#pragma once

#include "platform/FrameLoop.h"
#include "story/screen/StoryWidgetFactory.h"

#include <QImage>

namespace Code {

// One card on the table. It comes face down; the first of each row stays so.
class CardView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QString name MEMBER _name NOTIFY changed) // its key
    Q_PROPERTY(QImage picture MEMBER _picture NOTIFY changed)
    Q_PROPERTY(QImage greyPicture READ GreyPicture NOTIFY changed)
    Q_PROPERTY(bool isFaceUp MEMBER _isFaceUp NOTIFY changed)
    Q_PROPERTY(double turned MEMBER _turned NOTIFY turnedChanged) // at 1 only its edge can be seen
    Q_PROPERTY(double grey MEMBER _grey NOTIFY greyChanged)
    QML_NAMED_ELEMENT(CardViewBehaviour)
public:
    using Factory = StoryWidgetFactory<CardView>;

    Event<> Clicked; // when its face can be seen

    void SetCardName(const QString& name);
    void SetCardSprite(const QImage& picture);
    Task<> PlayLocalMoveAnimation(QPointF to, Seconds duration);
    Task<> PlayFlipAnimation(Seconds duration);
    void TurnGrey(Seconds duration);

    Q_INVOKABLE void tap();

signals:
    void changed();
    void turnedChanged();
    void greyChanged();

private:
    QImage GreyPicture() const;
    Task<> Turn(double to, Seconds duration);

    QString _name;
    QImage _picture;
    bool _isFaceUp = false;
    double _turned = 0;
    double _grey = 0;
};

} // namespace Code
