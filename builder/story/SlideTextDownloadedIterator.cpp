#include "builder/story/SlideTextDownloadedIterator.h"

namespace Code {

namespace {

struct Table
{
    const char* name;
    bool DownloadParam::*isWanted;
};
constexpr Table Tables[] = {{"speakers", &DownloadParam::IsCharName}, {"popup", &DownloadParam::IsPopUpText},
    {"replicas", &DownloadParam::IsReplicaText}, {"characters", &DownloadParam::IsCharName},
    {"choices_new", &DownloadParam::IsChoices}, {"choices_plate_new", &DownloadParam::IsChoices},
    {"items_choices", &DownloadParam::IsItemsChoices}, {"items_choices_plates", &DownloadParam::IsItemsChoices},
    {"choice", &DownloadParam::IsChoices}, {"choice_plate", &DownloadParam::IsChoices}};

} // namespace

SlideTextDownloadedIterator::SlideTextDownloadedIterator(const DownloadParam& param) : _param(param)
{
    for (const auto& [name, isWanted] : Tables)
        _tables.try_emplace(name, name, param.IsRussian() ? QString() : param.Locale);
}

void SlideTextDownloadedIterator::Copy(const QString& table, const QString& key, const QString& text)
{
    if (!text.isEmpty())
        _tables.at(table).AddElement(key, text);
}

void SlideTextDownloadedIterator::Move(const QString& table, int id, QString& text)
{
    Copy(table, QString::number(id), text);
    if (!text.isEmpty())
        text = table;
}

void SlideTextDownloadedIterator::Download(SlideDto& slide)
{
    // An older game finds choices by where they lead from and to.
    int index = 0;
    for (const auto& choice : slide.choices) {
        const auto place = QString("%1%2%3").arg(choice.slide).arg(slide.id).arg(index++);
        Copy("choice", place, choice.text);
        Copy("choice_plate", place, choice.plate);
        Copy("choices_new", QString::number(choice.id), choice.text);
        Copy("choices_plate_new", QString::number(choice.id), choice.plate);
    }
    for (const auto& choice : slide.items_choices) {
        Copy("items_choices", QString::number(choice.id), choice.text);
        Copy("items_choices_plates", QString::number(choice.id), choice.plate);
    }
    Move("popup", slide.id, slide.plate);
    Move("replicas", slide.id, slide.text);
    Move("speakers", slide.id, slide.speaker_name);
    if (slide.character)
        Move("characters", slide.id, slide.character->name);
}

std::map<QString, QByteArray> SlideTextDownloadedIterator::Finish() const
{
    std::map<QString, QByteArray> files;
    for (const auto& [name, isWanted] : Tables)
        if (const auto& table = _tables.at(name); _param.*isWanted)
            files[table.FileName()] = table.CreateXMLFile();
    return files;
}

} // namespace Code
