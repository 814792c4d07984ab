#pragma once

#include <QString>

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

    // A key that is there already keeps its text.
    void AddElement(const QString& key, const QString& value);
    void AddElement(int id, const QString& value) { AddElement(QString::number(id), value); }

    // "replicas.xml", "replicas_en.xml".
    QString FileName() const { return _fileName + (_language.isEmpty() ? "" : '_' + _language) + ".xml"; }
    bool IsCompleted() const { return !_xmlRoots.empty(); }
    QByteArray CreateXMLFile() const;

private:
    QString _fileName, _language;
    std::vector<std::pair<QString, QString>> _xmlRoots;
};

} // namespace Code
