#include "builder/story/SlideTextDownloadedIterator.h"

#include "core/BundleXmlParser.h"
#include "platform/Json.h"

#include <set>

namespace Code {

namespace {

struct Table
{
    const char* name;
    bool DownloadParam::* isWanted;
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

void SlideTextDownloadedIterator::FitListToTables(std::map<QString, QByteArray>& files, const DownloadParam& param)
{
    const auto list = files.find("slides_config.json");
    const bool isAllNew =
        param.IsSlides && std::ranges::all_of(Tables, [&](const auto& table) { return param.*table.isWanted; });
    if (list == files.end() || isAllNew)
        return;
    std::map<QString, BundleXmlParser::Texts> texts;
    std::set<QString> isNewer; // than the list
    for (const auto& [name, isWanted] : Tables) {
        if (const auto file = files.find(QString(name) + ".xml"); file != files.end())
            texts[name] = BundleXmlParser::Parse(file->second, name);
        if (param.*isWanted && !param.IsSlides)
            isNewer.insert(name);
    }
    const auto fit = [&](const QString& table, int id, QString& field, bool isNamed) {
        const auto text = texts[table].value(QString::number(id));
        if (!text.isEmpty())
            field = isNamed ? table : text;
        else if (isNewer.contains(table))
            field = "";
    };
    auto slides = Json::Read<std::vector<SlideDto>>(list->second).value();
    for (auto& slide : slides) {
        fit("popup", slide.id, slide.plate, true);
        fit("replicas", slide.id, slide.text, true);
        fit("speakers", slide.id, slide.speaker_name, true);
        if (slide.character)
            fit("characters", slide.id, slide.character->name, true);
        for (auto& choice : slide.choices) {
            fit("choices_new", choice.id, choice.text, false);
            fit("choices_plate_new", choice.id, choice.plate, false);
        }
        for (auto& choice : slide.items_choices) {
            fit("items_choices", choice.id, choice.text, false);
            fit("items_choices_plates", choice.id, choice.plate, false);
        }
    }
    list->second = Json::Write(slides);
}

QStringList SlideTextDownloadedIterator::Remarks() const
{
    QStringList remarks;
    for (const auto& [name, isWanted] : Tables)
        if (_param.*isWanted)
            remarks += _tables.at(name).Remarks();
    return remarks;
}

} // namespace Code
