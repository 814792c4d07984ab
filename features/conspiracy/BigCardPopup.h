#pragma once

#include "features/conspiracy/BaseConspiracyPopup.h"

#include <QImage>

namespace Code {

struct ConspiratorData;

// One card as large as the screen. A tap closes it.
class BigCardPopup : public BaseConspiracyPopup
{
    Q_OBJECT
    Q_PROPERTY(QString name MEMBER _name CONSTANT) // its key
    Q_PROPERTY(QImage picture MEMBER _picture NOTIFY pictureCame)
    QML_NAMED_ELEMENT(BigCardPopupBehaviour)
public:
    using Factory = StoryWidgetFactory<BigCardPopup, ConspiratorData>;

    void Construct(ConspiratorData conspirator);

signals:
    void pictureCame();

protected:
    void Start() override;

private:
    Task<> LoadPicture();

    QString _name, _file;
    QImage _picture;
};

} // namespace Code
