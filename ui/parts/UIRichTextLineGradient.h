#pragma once

#include "platform/Drawing.h"
#include "platform/Label.h"

class QTextLayout;

namespace Code {

// A text that changes its colour from its first letter to its last, over all its lines. Only the gallery uses it.
class UIRichTextLineGradient : public Drawing
{
    Q_OBJECT
    Q_PROPERTY(QString text MEMBER _text NOTIFY changed)
    Q_PROPERTY(Code::TextLook look MEMBER _look NOTIFY changed)
    Q_PROPERTY(QColor firstColor MEMBER _firstColor NOTIFY changed)
    Q_PROPERTY(QColor lastColor MEMBER _lastColor NOTIFY changed)
    QML_ELEMENT
public:
    explicit UIRichTextLineGradient(QQuickItem* parent = nullptr);

    // `steps` colours from the first to the last, both included.
    static std::vector<QColor> GetGradients(const QColor& start, const QColor& end, int steps);

signals:
    void changed();

protected:
    void Draw(QPainter& painter) const override;

private:
    // The lines in the item's width, or all in one.
    QSizeF LayOut(QTextLayout& layout, double width) const;

    QString _text;
    TextLook _look;
    QColor _firstColor = Qt::white;
    QColor _lastColor = Qt::white;
};

} // namespace Code
