#pragma once

#include <QStringList>

#include <vector>

namespace Code {

// A text table, as BundleXmlParser reads it.
class XmlCreator
{
public:
    explicit XmlCreator(QString fileName, QString language = {})
        : _fileName(std::move(fileName)), _language(std::move(language))
    {
    }

    // A key that is there already keeps its text. Another text for it is a mistake in the content.
    void AddElement(const QString& key, const QString& value);
    void AddElement(int id, const QString& value) { AddElement(QString::number(id), value); }

    // "replicas.xml", "replicas_en.xml".
    QString FileName() const { return _fileName + (_language.isEmpty() ? "" : '_' + _language) + ".xml"; }
    bool IsCompleted() const { return !_xmlRoots.empty(); }
    // Those mistakes, in words.
    const QStringList& Remarks() const { return _remarks; }
    QByteArray CreateXMLFile() const;

private:
    QString _fileName, _language;
    std::vector<std::pair<QString, QString>> _xmlRoots;
    QStringList _remarks;
};

} // namespace Code
