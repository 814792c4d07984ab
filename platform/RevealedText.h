#pragma once

#include "platform/Drawing.h"
#include "platform/Label.h"

#include <QTextDocument>

namespace Code {

// A text that is written letter by letter. Its lines stand from the beginning, so no word jumps to the next line while
// it is being read. It understands the game's markup.
class RevealedText : public Drawing
{
    Q_OBJECT
    Q_PROPERTY(QString text READ Text WRITE SetText NOTIFY changed)
    Q_PROPERTY(Code::TextLook look READ Look WRITE SetLook NOTIFY changed)
    Q_PROPERTY(int size READ Size WRITE SetSize NOTIFY changed)
    Q_PROPERTY(QColor color READ Color WRITE SetColor NOTIFY changed)
    Q_PROPERTY(Qt::Alignment alignment READ Alignment WRITE SetAlignment NOTIFY changed)
    Q_PROPERTY(int visibleCharacters READ VisibleCharacters WRITE SetVisibleCharacters NOTIFY visibleCharactersChanged)
    QML_ELEMENT
public:
    explicit RevealedText(QQuickItem* parent = nullptr);

    const QString& Text() const { return _text; }
    void SetText(const QString& text) { Change(_text, text); }
    const TextLook& Look() const { return _look; }
    void SetLook(const TextLook& look) { Change(_look, look); }
    // Another size than the look's; 0 for none.
    int Size() const { return _size; }
    void SetSize(int size) { Change(_size, size); }
    QColor Color() const { return _color; }
    void SetColor(const QColor& color) { Change(_color, color); }
    Qt::Alignment Alignment() const { return _alignment; }
    void SetAlignment(Qt::Alignment alignment) { Change(_alignment, alignment); }

    // The words as they are read, without markup.
    QString PlainText() const { return _document.toPlainText(); }
    // How many letters of them are written. Everything, until it is set.
    int VisibleCharacters() const { return _visibleCharacters; }
    void SetVisibleCharacters(int count);

    // What a text would take up here, in lines of that width.
    QSizeF SizeOf(const QString& text, double width) const;

signals:
    void changed();
    void visibleCharactersChanged();

protected:
    void Draw(QPainter& painter) const override;
    std::vector<QRectF> VisibleParts() const override;
    void geometryChange(const QRectF& now, const QRectF& old) override;

private:
    template <class T>
    void Change(T& member, const T& value)
    {
        if (member == value)
            return;
        member = value;
        LayOut();
        emit changed();
    }
    void Write(QTextDocument& to, const QString& text, double width) const;
    void LayOut();

    QString _text;
    TextLook _look;
    int _size = 0;
    QColor _color = Qt::white;
    Qt::Alignment _alignment = Qt::AlignLeft;
    int _visibleCharacters = std::numeric_limits<int>::max();
    QTextDocument _document;
};

} // namespace Code
