/*
 * Moves the texts of a chapter's slides into XML tables and leaves table names in the slides. The
 * tables are fixed at construction; slides then pass through Download, and Finish and Remarks
 * report on the tables that the param switches on. A separate static step brings a list of slides
 * and tables from different jobs back into agreement.
 */
#include "builder/story/SlideTextDownloadedIterator.h"

#include "builder/common/Switches.h"
#include "core/BundleXmlParser.h"
#include "platform/Json.h"
#include "story/model/SlideTextTables.h"

namespace Code {

namespace {

// Tables for an older game, which finds a choice by the slides that it leads from and to.
const QString OldChoices = "choice", OldChoiceNotices = "choice_plate";

std::vector<QString> AllTables()
{
    auto tables = SlideTextTables::Names();
    tables.insert(tables.end(), {OldChoices, OldChoiceNotices});
    return tables;
}

} // namespace

SlideTextDownloadedIterator::SlideTextDownloadedIterator(const DownloadParam& param) : _param(param)
{
    for (const auto& name : AllTables())
        _tables.try_emplace(name, name, param.IsRussian() ? QString() : param.Locale);
}

void SlideTextDownloadedIterator::Copy(const QString& table, const QString& key, const QString& text)
{
    // An empty text makes no entry. A table that the constructor didn't make throws
    // std::out_of_range here.
    if (!text.isEmpty())
        _tables.at(table).AddElement(key, text);
}

void SlideTextDownloadedIterator::Download(SlideDto& slide)
{
    int index = 0;
    for (const auto& choice : slide.choices) {
        // The index counts choices without text, too, and keeps two choices that lead to the same
        // slide apart. The first choice on slide 7, leading to slide 12, gets the key "1270".
        const auto place = QString("%1%2%3").arg(choice.slide).arg(slide.id).arg(index++);
        Copy(OldChoices, place, choice.text);
        Copy(OldChoiceNotices, place, choice.plate);
    }
    SlideTextTables::ForEachText(slide, [this](const SlideTextTables::Place& place, QString& text) {
        // Has to come before the name is written below, since `text` is the slide's own field.
        Copy(place.TableName(), QString::number(place.Id), text);
        if (!place.IsOfAnswer && !text.isEmpty())
            text = place.TableName();
    });
}

std::map<QString, QByteArray> SlideTextDownloadedIterator::Finish() const
{
    std::map<QString, QByteArray> files;
    for (const auto& [name, table] : _tables)
        if (_param.*SwitchOf(name).IsOn)
            files[table.FileName()] = table.CreateXMLFile();
    return files;
}

void SlideTextDownloadedIterator::FitListToTables(std::map<QString, QByteArray>& files, const DownloadParam& param)
{
    const auto list = files.find("slides_config.json");
    const auto isWanted = [&](const QString& table) { return param.*SwitchOf(table).IsOn; };
    const auto tables = SlideTextTables::Names();
    // There is nothing to fit without a list, or when one job wrote the list together with all the
    // tables.
    if (list == files.end() || (param.IsSlides && std::ranges::all_of(tables, isWanted)))
        return;
    std::map<QString, BundleXmlParser::Texts> texts;
    for (const auto& name : tables)
        if (const auto file = files.find(name + ".xml"); file != files.end())
            texts[name] = BundleXmlParser::Parse(file->second, name);
    auto slides = Json::Read<std::vector<SlideDto>>(list->second).value();
    for (auto& slide : slides)
        SlideTextTables::ForEachText(slide, [&](const SlideTextTables::Place& place, QString& field) {
            const auto table = place.TableName();
            const bool isNewer = isWanted(table) && !param.IsSlides; // the job has written this table, and not the list
            // A missing line blanks the field just when the table is newer than the list;
            // otherwise the field stays as it is.
            if (const auto text = texts[table].value(QString::number(place.Id)); !text.isEmpty())
                field = place.IsOfAnswer ? text : table;
            else if (isNewer)
                field = "";
        });
    list->second = Json::Write(slides);
}

QStringList SlideTextDownloadedIterator::Remarks() const
{
    QStringList remarks;
    for (const auto& [name, table] : _tables)
        if (_param.*SwitchOf(name).IsOn)
            remarks += table.Remarks();
    return remarks;
}

} // namespace Code
