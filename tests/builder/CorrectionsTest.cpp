/*
 * Corrects one thing at a time, builds again and opens the story as a reader, who must get the
 * correction and see all else unchanged. ExpectToArrive drives this: it writes a file or makes up
 * a text, has the tables name it, calls Publish, and compares the new Read with the one before.
 * Each reading is a map from a thing's name to its bytes, and the works of a test use the same
 * names as keys. The fixture first makes the pictures small and sets up a film.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/BuilderSettings.h"
#include "builder/catalogues/MenuAssetsDownloader.h"
#include "content/IMenuAssetBundlesService.h"
#include "platform/Images.h"
#include "platform/Sound.h"
#include "story/model/SlideDto.h"

using namespace Code;
using namespace testing;

namespace {

// A writer corrects what was published, and a reader who has kept all of it opens the story again.
struct CorrectionsTest : BuilderFixture
{
    static constexpr int StoryId = 4, ChapterId = 401;
    const QString media = content.OwnMedia();

    CorrectionsTest()
    {
        content.Shorten(ChapterId, 3);
        // The path is cut down to what follows media, because Write puts media in front again.
        for (QDirIterator pictures(media, {"*.webp"}, QDir::Files, QDirIterator::Subdirectories); pictures.hasNext();)
            Write(pictures.next().mid(media.size()), 0); // small ones are quick
        Films() = {{.StoryId = StoryId,
            .SlideId = 401001,
            .BundleName = "film",
            .Folder = "TLT/TLT_Common/films",
            .Film = "video/ballroom.webm"}};
    }
    // A reference into the settings, so a test changes the film in place and the next Publish
    // builds with it.
    std::vector<VideoClipRow>& Films() { return tool->Get<BuilderSettings>().VideoClips; }

    void Publish()
    {
        Finish(Builder().Build(Story(StoryId), {}));
        auto& cards = tool->Get<MenuAssetsDownloader>();
        auto items = Finish(cards.GetItems({}));
        // Only the card of this story is built, which is the one that can change here.
        std::erase_if(items, [](const auto& item) { return item.Id() != StoryId; });
        auto& catalogues = tool->Get<CatalogueBuilder>();
        Finish(catalogues.Build(cards.Group(), items, {}));
        Finish(catalogues.Publish(cards.Group(), {}));
    }
    using Seen = std::map<QString, QByteArray>;
    Seen Read()
    {
        BundledGame player(*this);
        EXPECT_TRUE(player.Open(ChapterId));
        auto& bundles = player.Bundles();
        const auto slides = bundles.GetSlidesDto(StoryId);
        // Copies the pixels into the array, since the picture itself ends with the call.
        const auto pixelsOf = [&](const Task<QImage>& loading) {
            const auto picture = Finish(loading);
            return QByteArray(reinterpret_cast<const char*>(picture.constBits()), picture.sizeInBytes());
        };
        auto& menu = player.game->Get<IMenuAssetBundlesService>();
        const auto card = Finish(menu.GetStoriesConfigs()).value().front();
        // A sound is known by its number of frames, or 0 when there is none, so two recordings of
        // equal length would look the same.
        const auto sound = Finish(bundles.GetAudioClip(slides->at(0).music));
        return {{"line", bundles.GetText("replicas", 401001, "ru").toUtf8()},
            {"translation", bundles.GetText("replicas", 401001, "en").toUtf8()},
            {"banner", pixelsOf(menu.LoadAssetAsync(card->BannerAssetAddress))},
            {"picture", pixelsOf(player.GetSprite(slides->at(0).background))},
            {"sound", QByteArray::number(sound ? qint64(sound->Frames()) : 0)},
            {"look", pixelsOf(player.GetSprite(slides->at(1).character->sprite))},
            {"film", ReadFile(Finish(bundles.GetVideoClip(401001)))}};
    }
    void Write(const QString& file, int correction) const
    {
        const auto path = media + file;
        if (path.endsWith(".webp")) {
            QImage picture(30, 40, QImage::Format_ARGB32_Premultiplied);
            // Corrections 0 to 3 give red 0, 60, 120 and 180, so each picture differs from the one
            // before. From 5 on the value would exceed 255.
            picture.fill(QColor(60 * correction, 100, 100));
            return WriteFile(path, EncodeWebp(picture));
        }
        // Counted from correction 1. Correction 0 would reach before the array and is used for
        // pictures only.
        const std::array sounds{"bell", "door", "steps"};
        if (path.endsWith(".mp3"))
            return WriteFile(path, ReadFile(media + "/audio/sound/" + sounds[correction - 1] + ".mp3"));
        // Whatever is neither .webp nor .mp3 ends here, so ballroom.mov gets the bytes of
        // ballroom.webm with one of them replaced. The length stays the same, and only the content
        // can tell two corrections apart.
        auto film = ReadFile(media + "/video/ballroom.webm");
        film[film.indexOf("\x9d\x01\x2a") + 100] = char(correction); // in its first picture
        WriteFile(path, film);
    }

    struct Work
    {
        // What is a key of Seen. File stays empty for a text, and Name then receives the text
        // itself instead of a path.
        QString What, File;
        std::function<void(const QString& file)> Name; // in the tables
    };
    void ExpectToArrive(const std::vector<Work>& works)
    {
        Publish();
        // The state before any correction, against which the first one is compared.
        auto seen = Read();
        for (const auto& [what, first, name] : works)
            for (int correction = 1; correction <= 3; ++correction) {
                SCOPED_TRACE(what.toStdString() + ", correction " + std::to_string(correction));
                // The second comes under another name, the third under that again.
                auto file = first;
                // For example tram_night.webp, then tram_night_anew.webp twice. The third
                // correction has the same name as the second and differs only in content, which
                // must be enough for it to arrive.
                if (correction > 1)
                    file.insert(file.lastIndexOf('.'), "_anew");
                if (first.isEmpty())
                    file = QString(what == "translation" ? "Line %1" : "Строка %1").arg(correction);
                else
                    Write(file, correction);
                name(file);
                EXPECT_NO_THROW(Publish());
                auto now = Read();
                // The exchange also stores the new bytes in seen. Therefore the loop below finds
                // the corrected thing equal and complains only about the others, and the next
                // correction is compared with this one.
                EXPECT_TRUE(std::exchange(seen[what], now[what]) != now[what]) << "it didn't arrive";
                for (const auto& [other, bytes] : now)
                    EXPECT_TRUE(seen[other] == bytes) << other.toStdString() << " has changed, too";
            }
    }
};

TEST_F(CorrectionsTest, ReadersGetEachTextAndBannerAndNothingElseChanges)
{
    const auto say = [this](const char* table) {
        // The inner lambda outlives this call, so it takes the table's name by value.
        return [=, this](const QString& text) {
            auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath(table))).value();
            slides.EditItems()[0].Set("text", text);
            WriteFile(content.ListPath(table), Json::Write(slides));
        };
    };
    const auto nameBanner = [this](const QString& file) {
        content.Change("Stories", [&](auto& story) {
            if (story["id"].Int() == StoryId)
                story.Set("banner", file);
        });
    };
    ExpectToArrive({{"line", {}, say("Slides/401")}, {"translation", {}, say("Slides/401.en")},
        {"banner", "/img/story/4/banner.webp", nameBanner}});
}

TEST_F(CorrectionsTest, ReadersGetEachFileAndNothingElseChanges)
{
    // Changed before the first Publish, so all builds that are compared have the same list of
    // translations.
    tool->Get<BuilderSettings>().Translations = {};
    const auto change = [this](int slide, const std::function<void(Json::Value&)>& edit) {
        content.Change("Slides/401", [&](auto& record) {
            if (record["id"].Int() == slide)
                edit(record);
        });
    };
    // Each edit goes where Read looks: background and music of the first slide, the character of
    // the second, and the row of the film. That row holds its path without a leading slash, so the
    // first character is cut off.
    ExpectToArrive({
        {"picture", "/img/bg/tram_night.webp",
            [&](const auto& file) { change(401001, [&](auto& slide) { slide.Set("background", file); }); }},
        {"sound", "/audio/music/tram.mp3",
            [&](const auto& file) { change(401001, [&](auto& slide) { slide.Set("music", file); }); }},
        {"look", "/img/char/nina/costume_1_sad.webp",
            [&](const auto& file) {
                change(401002, [&](auto& slide) { slide.Edit("character").Set("sprite", file); });
            }},
        {"film", "/video/ballroom.mov", [&](const auto& file) { Films().front().Film = file.mid(1); }},
    });
}

} // namespace
