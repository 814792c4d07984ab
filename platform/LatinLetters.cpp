#include "platform/LatinLetters.h"

namespace Code {

namespace {

// Each letter is followed by the Latin one that it looks like. Accents have been removed by then, and wide and
// mathematical letters are plain ones.
constexpr QStringView Pairs = u"аaвbеeкkмmнhоoрpсcтtуyхxіiјjѕsԁdһhӏlԛqԝwѵvАAВBЕEКKМMНHОOРPСCТTУYХXІIЈJЅSӀl"
                              u"αaβbγyεeηnιiκkνvοoρpςcσoτtυuχxωwΑAΒBΕEΖZΗHΙIΚKΜMΝNΟOΡPΤTΥYΧX"
                              u"ıiɑaɡgսuոnօoհhցg";

QChar ToLatin(QChar letter)
{
    for (qsizetype i = 0; i < Pairs.size(); i += 2)
        if (Pairs[i] == letter)
            return Pairs[i + 1];
    return letter;
}

} // namespace

QString ToLatinLetters(const QString& text)
{
    QString latin;
    for (const auto one : text.normalized(QString::NormalizationForm_KD))
        if (!one.isMark() && one.category() != QChar::Other_Format)
            latin += ToLatin(one);
    return latin.trimmed().toLower();
}

QString FindLookAlikes(const QString& text)
{
    QString found;
    for (const auto one : text) {
        if (one < u'\x80')
            continue;
        const auto latin = ToLatinLetters(one);
        if (latin.size() != 1 || latin[0] >= u'\x80')
            return {};
        if (!found.contains(one))
            found += one;
    }
    return found;
}

} // namespace Code
