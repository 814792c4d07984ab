/*
 * Gathers keys and texts in the order in which they are first added, then writes them as one XML
 * document. A repeated key never adds a second entry: the same text is ignored, a different one
 * only leaves a remark.
 */
#include "builder/common/XmlCreator.h"

#include "platform/Text.h"

#include <QXmlStreamWriter>

#include <algorithm>

namespace Code {

void XmlCreator::AddElement(const QString& key, const QString& value)
{
    const auto known = std::ranges::find(_xmlRoots, key, &std::pair<QString, QString>::first);
    if (known == _xmlRoots.end())
        _xmlRoots.emplace_back(key, value);
    else if (known->second != value)
        _remarks +=
            QString("id %1 встречается дважды с разными текстами, игроки увидят первый (%2)").arg(key, _fileName);
}

QByteArray XmlCreator::CreateXMLFile() const
{
    QByteArray document;
    QXmlStreamWriter writer(&document);
    writer.setAutoFormatting(true);
    writer.setAutoFormattingIndent(2);
    writer.writeStartDocument();
    writer.writeStartElement("XmlList");
    writer.writeStartElement("resources");
    for (const auto& [key, value] : _xmlRoots) {
        writer.writeStartElement("root");
        writer.writeTextElement("Key", key);
        // XML forbids some of the line breaks that word processors write.
        writer.writeTextElement("Value", WithPlainBreaks(value));
        writer.writeEndElement();
    }
    writer.writeEndDocument();
    // Puts the UTF-8 byte order mark first. writeEndDocument above has closed "resources" and
    // "XmlList".
    return "\xef\xbb\xbf" + document;
}

} // namespace Code
