#include "platform/Label.h"

#include "platform/ContentBudget.h"
#include "platform/Text.h"

namespace Code {

QFont TextLook::Font(int otherSize) const
{
    QFont font(family);
    font.setWeight(QFont::Weight(weight));
    font.setPixelSize(otherSize > 0 ? otherSize : size);
    return font;
}

// Qt lays a text out several times until it fits its place. So where there is room for some lines only, it gets no more
// than the beginning of the text.
static void Write(const QString& whole, QQuickText& to)
{
    const int lines = to.wrapMode() == QQuickText::NoWrap ? 1 : to.maximumLineCount();
    const auto text = Shortened(whole, lines == INT_MAX ? ContentBudget::Letter
                                       : lines > 2      ? ContentBudget::Line
                                                        : ContentBudget::Name);
    const bool isMarked = text.contains('<');
    to.setTextFormat(isMarked ? QQuickText::StyledText : QQuickText::PlainText);
    to.setText(isMarked ? MarkupToQt(text) : BindLastWords(BindShortWords(WithPlainBreaks(text))));
    to.setAcceptedMouseButtons(Qt::NoButton); // Qt lets each text with markup take taps
}

Label::Label(QQuickItem* parent) : QQuickText(parent)
{
    setTextFormat(PlainText);
    setAcceptedMouseButtons(Qt::NoButton);
    for (const auto changed : {&QQuickText::wrapModeChanged, &QQuickText::maximumLineCountChanged})
        connect(this, changed, this, [this] {
            if (_text.size() > ContentBudget::Name / ContentBudget::Emoji)
                Write(_text, *this);
        });
}

void Label::SetText(const QString& text)
{
    _text = text;
    Write(_text, *this);
    emit written();
}

void Label::SetLook(const TextLook& look)
{
    _look = look;
    Apply();
}

void Label::SetSize(int size)
{
    _size = size;
    Apply();
}

void Label::SetItalic(bool italic)
{
    _italic = italic;
    Apply();
}

void Label::Apply()
{
    auto voice = _look.Font(_size);
    voice.setItalic(_italic);
    setFont(voice);
    setLineHeight(_look.line);
    emit lookChanged();
}

} // namespace Code
