#pragma once

#include "core/BundleXmlParser.h"
#include "platform/Bundle.h"
#include "story/model/Models.h"

#include <map>

namespace Code {

// The text tables of a story or a chapter: "replicas" in Russian, "replicas_en" and so on, by the ids of what they are
// about.
class TextTables
{
public:
    static constexpr auto NoLocalization = "No localization";

    // In each of the languages that the bundle has. A text that comes again replaces the former.
    Task<> Load(Shared<Bundle> bundle, std::vector<QString> tables, QStringList languages, std::stop_token token);

    QString Get(const QString& table, const QString& key, const QString& language) const;

private:
    using Texts = BundleXmlParser::Texts;
    std::map<QString, std::map<QString, Texts>> _tables; // by name, then by language
};

} // namespace Code
