#include "core/StringTables.h"

#include "platform/Log.h"
#include "platform/Text.h"

#include <QDir>

namespace Code {

StringTables::StringTables(const QString& folder)
{
    for (const auto& file : QDir(folder).entryInfoList({"*.??.txt"}, QDir::Files, QDir::Name)) {
        const auto name = file.completeBaseName();
        auto& table = _tables[name] = Read(file.filePath());
        if (name.startsWith("Interfaces."))
            _locales.push_back({name.section('.', 1), table["Language"]});
    }
}

StringTables& StringTables::Shared()
{
    static StringTables tables(":/Game");
    QJSEngine::setObjectOwnership(&tables, QJSEngine::CppOwnership);
    return tables;
}

void StringTables::Select(const QString& code)
{
    if (std::exchange(_selected, code) != code)
        emit selectedChanged();
}

QString StringTables::find(const QString& key, const QString& table) const
{
    for (const auto& code : {_selected, QString("en"), QString("ru")}) {
        const auto texts = _tables.find(table + '.' + code);
        if (texts == _tables.end())
            continue;
        if (const auto text = texts->second.find(key); text != texts->second.end())
            return text->second;
    }
    return QString("No translation found for '%1' in %2").arg(key, table);
}

StringTables::Table StringTables::Read(const QString& path)
{
    Table texts;
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        Log::Error(path + ": " + file.errorString());
    for (const auto& line : QString::fromUtf8(file.readAll()).split('\n')) {
        const auto equals = line.indexOf('=');
        if (equals < 0 || line.startsWith('#'))
            continue;
        const auto text = BindShortWords(line.mid(equals + 1).trimmed().replace("\\n", "\n"));
        if (!texts.emplace(line.left(equals).trimmed(), text).second)
            Log::Warning(path + " has two texts for " + line.left(equals).trimmed());
    }
    return texts;
}

} // namespace Code
