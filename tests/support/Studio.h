#pragma once

#include "platform/Event.h"
#include "platform/Json.h"

#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <filesystem>
#include <set>

namespace Code {

// The sample content with the first story written anew, and rewritten while it is read. Each slide brings a point of
// its own, so that whoever earns one twice, or loses it, is found out.
//
//     Studio studio;
//     GameServer server({.content = studio.Folder()});
//     studio.chapters[0].slides[2].id = 777;
//     studio.Publish();
class Studio
{
public:
    static constexpr int Story = 1;
    static constexpr int Price = 5; // of the second answer, in donuts

    struct Slide
    {
        int point; // the character who counts it: as the slide's name, whatever its id
        int id;
        int answers = 0;            // the first is free, the second costs donuts; each brings the slide's point
        std::vector<int> things{};  // of which one can be taken
        std::vector<int> dresses{}; // that the hero may put on
        int currency = 1;           // of the second answer
        int detour = 0;             // a slide to which a last answer leads, and which leads back here
    };
    struct Chapter
    {
        int id;
        int order;
        bool isOpen;
        std::vector<Slide> slides;
    };

    // With shared numbers each chapter counts its slides from 1.
    explicit Studio(std::vector<Chapter> written, bool areNumbersShared = false)
        : chapters(std::move(written)), _areNumbersShared(areNumbersShared)
    {
        const QDir sample(SOURCE_FOLDER "/devserver/content");
        for (const auto& part : sample.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            if (part != "api")
                QFile::link(sample.filePath(part), _folder.filePath(part));
        std::filesystem::copy(sample.filePath("api").toStdString(), _folder.filePath("api").toStdString(),
            std::filesystem::copy_options::recursive);
        for (const char* old : {"Slides", "Chapters"}) {
            QDir(_folder.filePath(QString("api/Data/") + old)).removeRecursively();
            QDir(_folder.filePath("api/Data")).mkdir(old);
        }
        WithOnePicture();
        for (const char* table : {"Items/1", "outfits/1", "Hairstyles/1", "WardrobeEntities", "ShopWardrobeEntities"})
            _catalogue[table] = Read(table);
        for (const char* table : {"ChaptersAll", "Items/1", "outfits/1", "Hairstyles/1", "WardrobeEntities"})
            QFile::remove(_folder.filePath(QString("api/Data/%1.en.json").arg(table))); // it writes in one language
        auto stories = Read("Stories.en");
        std::erase_if(stories.EditItems(), [](const auto& story) { return story["id"].Int() == Story; });
        Save("Stories.en", stories);
        Publish();
    }
    QString Folder() const { return _folder.path(); }

    void Publish()
    {
        SaveChapters({}, "Slide %1");
        for (const auto& [table, records] : _catalogue)
            Save(table, AsOfToday(records));
        Written();
    }

    // Into English, as all is now. Until the next time that stays as it is, whatever the studio writes.
    void Translate()
    {
        SaveChapters(".en", "Translated %1");
        for (const auto& chapter : chapters) {
            if (chapter.slides.empty())
                continue;
            auto& slides = _translated[chapter.id];
            slides.clear();
            for (const auto& slide : chapter.slides)
                slides.insert(NumberOf(chapter, slide.id));
        }
        _named.clear();
        for (const auto& [table, records] : _catalogue)
            Save(table + ".en", Named(AsOfToday(records)));
        Save("Stories.en", Named(Read("Stories")));
        Written();
    }
    bool IsTranslated(int chapterId, int slideId) const
    {
        const auto slides = _translated.find(chapterId);
        return slides != _translated.end() && slides->second.contains(slideId);
    }

    // What the game calls a slide of that chapter. No other one is ever called so there.
    int NumberOf(const Chapter& chapter, int slideId) const
    {
        if (!_areNumbersShared)
            return slideId;
        auto& numbers = _numbers[chapter.id];
        return numbers.try_emplace(slideId, int(numbers.size()) + 1).first->second;
    }
    size_t CountThings() const { return AsOfToday(_catalogue.at("Items/1")).Items().size(); }
    // Of a thing or a piece of clothing, by its present id.
    bool IsNamed(int id) const { return _named.contains(id); }

    // Of things, clothes and outfits, always by the ids that they began with.
    int NameOf(int id) const { return names.contains(id) ? names.at(id) : id; }

    Event<> Written; // what readers are to get; as bundles it has to be published
    // The tables that were written since the last time.
    std::set<QString> TakeChanged() { return std::exchange(_changed, {}); }

    std::vector<Chapter> chapters;
    std::set<int> withdrawn, closed; // what is closed isn't offered any more
    std::map<int, int> names;        // their new ids

private:
    // Nobody looks or listens, and thousands of readers would fetch all of that. But what has no picture isn't sold,
    // and can't be published.
    void WithOnePicture() const
    {
        static const QRegularExpression pictures("\"/img/[^\"]*\""), others("\"/(audio|animations)/[^\"]*\"");
        for (QDirIterator files(_folder.filePath("api"), {"*.json"}, QDir::Files, QDirIterator::Subdirectories);
            files.hasNext();)
        {
            QFile file(files.next());
            if (!file.open(QFile::ReadWrite))
                throw std::runtime_error("can't change " + file.fileName().toStdString());
            auto text = QString::fromUtf8(file.readAll());
            text.replace(pictures, "\"/img/icon/item_letter.webp\"").replace(others, "\"\"");
            file.resize(0);
            file.write(text.toUtf8());
        }
    }
    void SaveChapters(const QString& language, const QString& text)
    {
        auto list = Json::Value::Array();
        for (const auto& chapter : chapters) {
            const int first = chapter.slides.empty() ? 0 : chapter.slides.front().point;
            list.Add(Json::Value::Object({{"id", chapter.id}, {"order", chapter.order}, {"enabled", chapter.isOpen},
                {"name", QString("Chapter of %1").arg(first)}}));
            if (language.isEmpty() || !chapter.slides.empty()) // nobody translates nothing
                Save(QString("Slides/%1").arg(chapter.id) + language, Write(chapter, text));
        }
        // One that comes back is written anew: it has to be published again.
        std::erase_if(_written, [this](const auto& one) {
            const auto isIts = [&](const Chapter& chapter) {
                return one.first.section('.', 0, 0) == QString("Slides/%1").arg(chapter.id);
            };
            return one.first.startsWith("Slides/") && std::ranges::none_of(chapters, isIts);
        });
        Save(QString("Chapters/%1").arg(Story) + language, list);
        Save("ChaptersAll" + language, Json::Value::Object({{QString::number(Story), list}}));
    }
    Json::Value Write(const Chapter& chapter, const QString& text) const
    {
        auto slides = Json::Value::Array();
        for (size_t i = 0; i < chapter.slides.size(); ++i) {
            auto slide = chapter.slides[i];
            slide.id = NumberOf(chapter, slide.id);
            slide.detour = slide.detour != 0 ? NumberOf(chapter, slide.detour) : 0;
            slides.Add(Write(slide, i + 1 < chapter.slides.size() ? NumberOf(chapter, chapter.slides[i + 1].id) : 0)
                    .Set("text", text.arg(slide.id)));
            if (slide.detour != 0)
                slides.Add(Json::Value::Object({{"id", slide.detour}, {"text", "Detour"},
                    {"childs", Json::Value::Array({Json::Value::Object({{"id", slide.id}})})}}));
        }
        return slides;
    }
    Json::Value Write(const Slide& slide, int next) const
    {
        const auto point = Json::Value::Array({Json::Value::Object(
            {{"charId", slide.point}, {"charName", "Point"}, {"operation", "add"}, {"points", 1}})});
        auto record = Json::Value::Object({{"id", slide.id}, {"slide_characters", point}});
        if (next == 0)
            return record;
        const auto offer = [&](int number) {
            return Json::Value::Object(
                {{"id", 10 * slide.point + number}, {"text", "!"}, {"slide", next}, {"relationChanges", point},
                    {"price", number == 2 ? Price : 0}, {"currency_type", number == 2 ? slide.currency : 0}});
        };
        for (int number = 1; number <= slide.answers; ++number)
            record.Edit("choices").Add(offer(number));
        if (slide.answers > 0 && slide.detour != 0)
            record.Edit("choices").Add(
                Json::Value::Object({{"id", 10 * slide.point + 9}, {"text", "?"}, {"slide", slide.detour}}));
        for (size_t i = 0; i < slide.things.size(); ++i)
            record.Edit("items_choices").Add(offer(int(i) + 1).Set("item_id", NameOf(slide.things[i])));
        if (slide.answers == 0 && slide.things.empty())
            record.Edit("childs").Add(Json::Value::Object({{"id", next}}));
        if (!slide.dresses.empty()) {
            record.Set("wardrobe_on", true).Set("show_in_wardrobe", "clothes");
            for (const int dress : slide.dresses)
                record.Edit("costumes").Add(NameOf(dress));
        }
        return record;
    }
    Json::Value AsOfToday(Json::Value records) const
    {
        std::erase_if(
            records.EditItems(), [this](const auto& record) { return withdrawn.contains(record["id"].Int()); });
        for (auto& record : records.EditItems())
            Change(record);
        return records;
    }
    Json::Value Named(Json::Value records)
    {
        for (auto& record : records.EditItems()) {
            record.Set("name", "Translated");
            _named.insert(record["id"].Int());
        }
        return records;
    }
    // A thing, a piece of clothing, an outfit or what the shop says of one.
    void Change(Json::Value& record) const
    {
        const int id = record["id"].Int();
        record.Set("id", NameOf(id));
        if (closed.contains(id))
            record.Set("excluded", true).Set("is_visible_in_shop", false).Set("is_visible_to_all", false);
        if (record["costume"].IsObject())
            record.Edit("costume").Set("outfit_id", NameOf(record["costume"]["outfit_id"].Int()));
    }
    Json::Value Read(const QString& table) const
    {
        QFile file(_folder.filePath("api/Data/" + table + ".json"));
        if (!file.open(QFile::ReadOnly))
            throw std::runtime_error("can't read " + table.toStdString());
        return *Json::Read<Json::Value>(file.readAll());
    }
    void Save(const QString& table, const Json::Value& records)
    {
        const auto text = Json::Write(records);
        if (std::exchange(_written[table], text) == text)
            return;
        _changed.insert(table);
        QFile file(_folder.filePath("api/Data/" + table + ".json"));
        if (!file.open(QFile::WriteOnly) || file.write(text) < 0)
            throw std::runtime_error("can't write " + table.toStdString());
    }

    bool _areNumbersShared = false;
    mutable std::map<int, std::map<int, int>> _numbers; // of slides, by their chapters
    QTemporaryDir _folder;
    std::map<QString, QByteArray> _written; // tables
    std::set<QString> _changed;
    std::map<QString, Json::Value> _catalogue;
    std::map<int, std::set<int>> _translated; // slides, by their chapters
    std::set<int> _named;                     // in English
};

} // namespace Code
