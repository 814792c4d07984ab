#pragma once

#include "core/BundleXmlParser.h"

#include <map>

namespace Code {

// The translation that readers have now. What has got lost of the writer's own is taken from it.
class FormerTranslation
{
public:
    FormerTranslation() = default; // there is none
    FormerTranslation(const std::map<QString, QByteArray>& files, const QString& locale);

    bool IsEmpty() const;
    // The published translation of a text; null when there is none. Null also when the Russian text is gone, or has
    // changed since. Older translations have no marks of the texts from which they were made: these count as the same.
    QString Find(const QString& table, int id, const QString& russian) const;

private:
    std::map<QString, BundleXmlParser::Texts> _texts, _marks; // by table
};

} // namespace Code
