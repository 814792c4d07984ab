#pragma once

#include <QtQml/qqmlregistration.h>
#include <QtQuick/private/qquicktext_p.h>

namespace Code {

// One of the game's styles for texts.
struct TextLook
{
    Q_GADGET
    Q_PROPERTY(QString family MEMBER family)
    Q_PROPERTY(int weight MEMBER weight)
    Q_PROPERTY(int size MEMBER size)
    Q_PROPERTY(double line MEMBER line)
    QML_VALUE_TYPE(textLook)
public:
    // In another size, if one is given.
    QFont Font(int otherSize = 0) const;

    friend bool operator==(const TextLook&, const TextLook&) = default;

    QString family;
    int weight = 400;
    int size = 34;
    double line = 1; // height of a line; 1 is the font's own
};

// A text on the screen. It understands the game's markup, wherever the words come from, so what players have typed has
// to go through PlainInMarkup first. Taps go through a label.
class Label : public QQuickText
{
    Q_OBJECT
    Q_PROPERTY(QString text READ Text WRITE SetText NOTIFY written)
    Q_PROPERTY(Code::TextLook look READ Look WRITE SetLook NOTIFY lookChanged)
    Q_PROPERTY(int size READ Size WRITE SetSize NOTIFY lookChanged)
    Q_PROPERTY(bool italic READ IsItalic WRITE SetItalic NOTIFY lookChanged)
    QML_ELEMENT
public:
    explicit Label(QQuickItem* parent = nullptr);

    const QString& Text() const { return _text; }
    void SetText(const QString& text);

    const TextLook& Look() const { return _look; }
    void SetLook(const TextLook& look);
    // Another size than the look's; 0 for none.
    int Size() const { return _size; }
    void SetSize(int size);
    bool IsItalic() const { return _italic; }
    void SetItalic(bool italic);

signals:
    void written();
    void lookChanged();

private:
    void Apply();

    QString _text;
    TextLook _look;
    int _size = 0;
    bool _italic = false;
};

} // namespace Code
