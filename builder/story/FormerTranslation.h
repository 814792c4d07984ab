#pragma once

#include "core/BundleXmlParser.h"

#include <map>

namespace Code {

// The translation that readers have. What the writer's own has lost since is taken from it.
class FormerTranslation
{
public:
    FormerTranslation() = default; // there is none
    FormerTranslation(const std::map<QString, QByteArray>& files, const QString& locale);

    // Null when there is none, and when it is known to be that of another Russian text.
    QString Find(const QString& table, int id, const QString& russian) const;

private:
    std::map<QString, BundleXmlParser::Texts> _texts, _marks; // by table
};

} // namespace Code
