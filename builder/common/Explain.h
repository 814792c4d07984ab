#pragma once

#include <QStringList>

#include <stdexcept>

namespace Code {

// "Slides/401", of a translation "Slides/401 (en)".
QString NameTable(const QString& table, const QString& locale);
// The same by its address on the content server.
QString NameTable(const QString& url);

// «Фонарщица»: a name without its markup.
QString Quoted(const QString& name);
// "1, 2, 3 и ещё 5"
QString ListFirst(int count, const QStringList& all);

// ". Здесь не латинские буквы: «с»": names Russian letters in a Latin word, which look the same, so that its writer
// doesn't see them. Empty when there are none.
QString TellLookAlikes(const QString& word);

// What is wrong with a file, in the tool's language.
struct FileFlaw : std::runtime_error
{
    explicit FileFlaw(const QString& what) : std::runtime_error(what.toStdString()) {}
};

// Says in Russian what the JSON reader says of a value that doesn't fit.
QString ExplainMisfit(const std::string& what);
// " Может быть, это price?": names the key that was probably meant by the misspelt one at `place`.
QString TellMeant(const std::string& place, const std::string& meant);
// What went wrong, in the tool's language.
QString Explain(const std::exception& error);
// Why a picture, a sound or a film is missing. The game's log has the details.
QString ExplainFile(const std::exception& error, const QString& address);

} // namespace Code
