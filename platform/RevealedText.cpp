/*
 * Lays out the whole text and reveals it by a count of characters. Changes of text, look or width
 * go through LayOut, which has Write fill the document and takes the implicit size from it. A new
 * count leaves that layout alone: Draw still paints everything, and VisibleParts gives the
 * rectangles that the count has reached.
 */
#include "platform/RevealedText.h"

#include "platform/ContentBudget.h"
#include "platform/Text.h"

#include <QAbstractTextDocumentLayout>
#include <QTextBlock>
#include <QTextCursor>

namespace Code {

RevealedText::RevealedText(QQuickItem* parent) : Drawing(parent) {}

void RevealedText::SetVisibleCharacters(int count)
{
    if (_visibleCharacters == count)
        return;
    _visibleCharacters = count;
    update();
    emit visibleCharactersChanged();
}

void RevealedText::Write(QTextDocument& to, const QString& text, double width) const
{
    to.setDocumentMargin(0);
    to.setDefaultFont(_look.Font(_size));
    QTextOption option(_alignment);
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere); // a long cry has no spaces
    to.setDefaultTextOption(option);
    to.setHtml(MarkupToQt(Shortened(text, ContentBudget::Line)));
    // This has to follow setHtml, which replaces the blocks and their formats. A line factor of
    // 1.2 becomes 120 percent.
    QTextBlockFormat lines;
    lines.setLineHeight(100 * _look.line, QTextBlockFormat::ProportionalHeight);
    QTextCursor all(&to);
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(lines);
    to.setTextWidth(width);
}

QSizeF RevealedText::SizeOf(const QString& text, double width) const
{
    // A document of its own, so that measuring leaves the shown text untouched.
    QTextDocument document;
    Write(document, text, width);
    return {document.idealWidth(), document.size().height()};
}

void RevealedText::LayOut()
{
    // A width of -1 means no wrapping, so without a set width the implicit one is that of the
    // unbroken text.
    Write(_document, _text, widthValid() ? width() : -1);
    setImplicitSize(std::ceil(_document.idealWidth()), std::ceil(_document.size().height()));
    Repaint();
}

void RevealedText::geometryChange(const QRectF& now, const QRectF& old)
{
    Drawing::geometryChange(now, old);
    // Without a set width, the width follows the implicit size from LayOut, and nothing needs new
    // line breaks.
    if (now.width() != old.width() && widthValid())
        LayOut();
}

void RevealedText::Draw(QPainter& painter) const
{
    QAbstractTextDocumentLayout::PaintContext context;
    context.palette.setColor(QPalette::Text, _color);
    _document.documentLayout()->draw(&painter, context);
}

// Each line from its beginning to the last letter that is written.
std::vector<QRectF> RevealedText::VisibleParts() const
{
    std::vector<QRectF> parts;
    const auto* layout = _document.firstBlock().layout();
    for (int i = 0; i < layout->lineCount(); ++i) {
        const auto line = layout->lineAt(i);
        int end = _visibleCharacters;
        // With lines that start at 0 and 10, a count of 10 shows just the first; 14 shows it whole
        // and the second up to position 14.
        if (end <= line.textStart())
            break;
        while (end < line.textStart() + line.textLength() && !layout->isValidCursorPosition(end))
            --end; // an emoji comes whole
        const double right = end < line.textStart() + line.textLength() ? line.cursorToX(end) : width();
        // Each part reaches down to the next line's top, the last to the item's lower edge, so
        // that no gap cuts off letters.
        const double bottom = i + 1 < layout->lineCount() ? layout->lineAt(i + 1).y() : height();
        parts.emplace_back(0, line.y(), right, bottom - line.y());
    }
    return parts;
}

} // namespace Code
