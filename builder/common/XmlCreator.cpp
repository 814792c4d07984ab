#include "builder/common/XmlCreator.h"

#include <QXmlStreamWriter>

#include <algorithm>

namespace Code {

void XmlCreator::AddElement(const QString& key, const QString& value)
{
    const auto known = std::ranges::find(_xmlRoots, key, &std::pair<QString, QString>::first);
    if (known == _xmlRoots.end())
        _xmlRoots.emplace_back(key, value);
    else if (known->second != value)
        _remarks += QString("Ключ %1 повторяется с другим значением: %2").arg(key, FileName());
}

QByteArray XmlCreator::CreateXMLFile() const
{
    QByteArray document("\xef\xbb\xbf");
    QXmlStreamWriter writer(&document);
    writer.setAutoFormatting(true);
    writer.setAutoFormattingIndent(2);
    writer.writeStartDocument();
    writer.writeStartElement("XmlList");
    writer.writeStartElement("resources");
    for (const auto& [key, value] : _xmlRoots) {
        writer.writeStartElement("root");
        writer.writeTextElement("Key", key);
        writer.writeTextElement("Value", value);
        writer.writeEndElement();
    }
    writer.writeEndDocument();
    return document;
}

} // namespace Code
