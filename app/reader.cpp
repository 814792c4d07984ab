/*
 * Plays a story in the terminal, printing slides and taking answers from standard input. main
 * prepares the folder and the server, starts Run as a task and stays in the event loop until Run
 * quits it. Terminal takes StoryReading from chapter to chapter: it shows a slide, waits for a
 * choice, a piece of clothing or a plain Enter, and moves on. Leaving travels upwards as an empty
 * optional or false, from ReadLine through ChooseOne to Terminal::Run, which then ends.
 */
#include "core/ILocalizationManager.h"
#include "devserver/GameServer.h"
#include "platform/Files.h"
#include "platform/Log.h"
#include "platform/Text.h"
#include "reader/StoryReading.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/ItemModel.h"
#include "story/model/StatsService.h"
#include "wardrobe/panels/WardrobeController.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QDir>
#include <QRegularExpression>
#include <QStandardPaths>

#include <iostream>

using namespace Code;

namespace {

void Say(const QString& text)
{
    std::cout << Printable(text, 0).toStdString() << std::endl;
}

// Nothing when the reader wants to leave.
Task<std::optional<QString>> ReadLine()
{
    // getline blocks until a line comes, so it waits on a worker and the main thread's loop goes
    // on meanwhile. The end of the input counts as q, so a reading fed from a pipe ends too.
    const auto line = co_await OnWorker([] {
        std::string text;
        return std::getline(std::cin, text) ? text : "q";
    });
    co_return line == "q" ? std::nullopt : std::optional(QString::fromStdString(line).trimmed());
}

// The number of one of the options, from 0.
Task<std::optional<int>> ChooseOne(int count)
{
    while (const auto line = co_await ReadLine()) {
        const int number = line->toInt();
        // toInt gives 0 for an empty line or for words, which is below the range, so these are
        // asked again just like a number that is too high.
        if (number >= 1 && number <= count)
            co_return number - 1;
        Say(QString("A number from 1 to %1, please, or q to leave.").arg(count));
    }
    co_return std::nullopt;
}

// Holds references to the reading and its open story, so the StoryReading must outlive it and the
// tasks it has started.
class Terminal
{
public:
    explicit Terminal(StoryReading& reading) : _reading(reading), _story(reading.Story()) {}

    Task<> Run(int storyId)
    {
        co_await _reading.Enter();
        const auto story = co_await ChooseStory(storyId);
        if (!story)
            co_return;
        if (!co_await _reading.Open(story))
            co_return Say("This story can't be opened.");
        // OpenNext is awaited only if ReadChapter gave true, so a reader who leaves doesn't open
        // another chapter.
        do {
            Say("\n" + _story.StoryName + ". " + _story.FirstSlideText.FullText + '\n');
            _shownStats.clear(); // every chapter begins with them
        } while (co_await ReadChapter() && co_await _reading.OpenNext());
        // The loop ends both when the reader leaves and when no chapter could be opened, so the
        // slide is asked whether this was the end.
        if (_reading.Chapter().Slide().IsLastSlide())
            Say("\nThere is no more of this story yet.");
    }

private:
    Task<Shared<StoryModel>> ChooseStory(int storyId)
    {
        const auto stories = _reading.GetStoriesWithChapters();
        // main passes 0 when no id was given. An id that isn't among the stories is no error; it
        // leads to the list below.
        for (const auto& story : stories)
            if (story->id == storyId)
                co_return story;
        for (size_t i = 0; i < stories.size(); ++i)
            Say(QString("%1  %2").arg(i + 1).arg(stories[i]->name));
        const auto chosen = co_await ChooseOne(int(stories.size()));
        co_return chosen ? stories[*chosen] : nullptr;
    }

    // False when the reader leaves.
    Task<bool> ReadChapter()
    {
        auto& chapter = _reading.Chapter();
        while (true) {
            ShowSlide();
            const auto& slide = chapter.Slide();
            // There is no GoOn after a choice: the next round shows whatever slide chapter.Choose
            // has left as the current one.
            if (slide.HasItemsChoices() || !chapter.GetChoices().empty()) {
                if (!co_await Choose())
                    co_return false;
                continue;
            }
            const bool isWardrobe = co_await _reading.OpenWardrobe();
            // Dressing takes the place of the plain Enter. What is typed at a plain slide doesn't
            // matter unless it is q.
            if (!(isWardrobe ? co_await Dress() : (co_await ReadLine()).has_value()))
                co_return false;
            if (!co_await chapter.GoOn())
                co_return true;
        }
    }

    void ShowSlide()
    {
        const auto& slide = _reading.Chapter().Slide();
        const auto speaker = slide.character.name.isEmpty() ? slide.speaker_name : slide.character.name;
        ShowStats();
        // The rate is padded to three places, so 7 becomes "  7%". The text is joined on after
        // arg, so a %1 in a story's words stays as it is.
        Say(QString("%1%  ").arg(_reading.Chapter().GetPassRate(), 3) + (speaker.isEmpty() ? "" : speaker + ": ") +
            ToPlainText(slide.text));
    }

    // After every change.
    void ShowStats()
    {
        auto& relations = _reading.Services().Get<IRelationController>();
        const auto stats = _reading.Services().Get<StatsService>().GetStats(_story.currentStoryId());
        QStringList points;
        for (const auto& stat : stats ? *stats : std::vector<StatModel>())
            points << StatName(stat) + ' ' +
                          QString::number(relations.GetRelationsWithCharacter(_story.currentChapterId, stat.Character));
        // Compared with the line printed last, so unchanged points aren't repeated on the next
        // slide. Without stats the line is empty, like the cleared one, and nothing is printed.
        if (const auto line = points.join(", "); line != _shownStats)
            Say("        (" + (_shownStats = line) + ")");
    }

    // False when the reader leaves.
    Task<bool> Choose()
    {
        auto& chapter = _reading.Chapter();
        const auto choices = chapter.GetChoices();
        const auto items = chapter.Slide().items_choices;
        // Numbers the options as they are shown and is then the highest answer that ChooseOne
        // takes: three options are 1 to 3 for the reader and 0 to 2 as indexes.
        int number = 0;
        for (const auto& choice : choices)
            ShowOption(++number, choice.text, choice.currencyType, choice.price.value_or(0), choice.characterId);
        if (choices.empty())
            for (const auto& item : items)
                ShowOption(
                    ++number, ItemName(item.ItemId) + ": " + item.Text, item.CurrencyType, item.Price, item.StatId);
        while (const auto chosen = co_await ChooseOne(number)) {
            // The same test as above, where the options were shown: it decides which list the
            // index belongs to, so the two must stay alike.
            const auto payment =
                co_await (choices.empty() ? chapter.Choose(items[*chosen]) : chapter.Choose(choices[*chosen]));
            // Any other result is explained and a number is asked for again, without printing the
            // options a second time.
            if (payment.Result == PaymentResult::Owned)
                co_return true;
            Say("        (" + WhyNot(payment) + ")");
        }
        co_return false;
    }

    // False when the reader leaves.
    Task<bool> Dress()
    {
        auto& wardrobe = _reading.Wardrobe();
        auto& pieces = *wardrobe.CurrentWardrobePanel();
        const int count = pieces.Piece().Count;
        // The panel gives one piece at a time, so the list is made by stepping through it, count
        // times.
        for (int number = 1; number <= count; ++number, pieces.GoToNextItem()) {
            const auto piece = pieces.Piece();
            ShowOption(number, piece.Name, StoryCurrencyPanel::CurrencyType(piece.Currency), piece.Price, {});
        }
        // Confirm gives nothing back here; the event tells whether it worked. The flag is declared
        // before the subscription whose lambda refers to it, so it is destroyed later.
        bool isPutOn = false;
        const auto success = wardrobe.OnSuccessfullySelectedItem.Subscribe([&](bool) { isPutOn = true; });
        while (const auto chosen = co_await ChooseOne(count)) {
            // Steps forward until the panel stands at the chosen index, so it relies on
            // GoToNextItem coming round to the first piece after the last.
            while (pieces.Piece().Index != *chosen)
                pieces.GoToNextItem();
            co_await pieces.Confirm();
            if (isPutOn)
                co_return true;
            Say("        (that can't be had now)");
        }
        co_return false;
    }

    // Choose asks this for results other than Owned; those without a case of their own share the
    // last answer.
    static QString WhyNot(const Payment& payment)
    {
        switch (payment.Result) {
        case PaymentResult::TooLittle: return "you haven't got enough for that";
        case PaymentResult::PriceChanged: return QString("it costs %1 now").arg(payment.Price);
        case PaymentResult::Unreached: return "the server doesn't answer; nothing was taken";
        case PaymentResult::Unknown: return "the server doesn't answer; what was paid for will cost nothing";
        default: return "that can't be had";
        }
    }

    void ShowOption(int number, const QString& text, StoryCurrencyPanel::CurrencyType currency, int price,
        std::optional<int> characterId)
    {
        QString cost;
        // A price of 15 in coffee adds "  [15 coffee]"; a price of 0 adds nothing.
        if (price != 0)
            cost = QString("  [%1 %2]").arg(price).arg(CurrencyName(currency, characterId));
        Say(QString("      %1  ").arg(number) + ToPlainText(text) + cost);
    }

    QString CurrencyName(StoryCurrencyPanel::CurrencyType currency, std::optional<int> characterId)
    {
        using enum StoryCurrencyPanel::CurrencyType;
        // characterId matters for Stat alone. Whatever is neither Stat, Coffee nor Star is called
        // donuts.
        if (currency != Stat)
            return currency == Coffee ? "coffee" : currency == Star ? "stars" : "donuts";
        const auto stat =
            _reading.Services().Get<StatsService>().GetStatModel(_story.currentStoryId(), characterId.value_or(0));
        return stat ? StatName(*stat) : "points";
    }
    QString StatName(const StatModel& stat)
    {
        return ToPlainText(stat.GetName(_reading.Services().Get<ILocalizationManager>().CurrentLocaleCode()));
    }
    QString ItemName(int itemId)
    {
        // The models may be unset or lack this item; then its id is shown in place of a name.
        if (const auto& items = _story.ItemsModels)
            for (const auto& item : *items)
                if (item->Id == itemId)
                    return item->Name;
        return QString::number(itemId);
    }

    QString ToPlainText(QString text)
    {
        static const QRegularExpression tag("<[^>]*>");
        const auto hero = _story.HeroName.isEmpty() ? _story.DefaultHeroName : _story.HeroName;
        // The tags go before the name comes in, so the name itself isn't searched for them. With a
        // hero called Vera, "Run, &&!" becomes "Run, Vera!".
        return text.remove(tag).replace("&&", hero);
    }

    StoryReading& _reading;
    const OpenStory& _story;
    QString _shownStats;
};

Task<> Run(Terminal& terminal, int storyId)
{
    // The task is forgotten by main, so nobody above could receive an exception. quit stands after
    // the handler and ends the event loop whether the reading finished or failed.
    try {
        co_await terminal.Run(storyId);
    } catch (const std::exception& error) {
        Say(QString("The reading ended: ") + error.what());
    }
    QCoreApplication::quit();
}

} // namespace

int main(int argc, char** argv)
{
    QCoreApplication app(argc, argv);
    // AppDataLocation contains the application's name, so the name is set before any path is asked
    // for.
    app.setApplicationName("lamplight-reader");
    QCommandLineParser parser;
    parser.setApplicationDescription("Reads a story in the terminal. Enter goes on, a number chooses, q leaves.");
    parser.addHelpOption();
    parser.addPositionalArgument("STORY", "Its id; without one you can choose.", "[STORY]");
    parser.addOption({"server", "The address of a game server; by default one runs along.", "URL"});
    parser.addOption({"folder", "Where the reader's place and the server's players are kept.", "FOLDER",
        QStandardPaths::writableLocation(QStandardPaths::AppDataLocation)});
    parser.addOption({"hidden", "Chapters that aren't released can be read too."});
    parser.addOption({"log", "Shows the game's log."});
    // For help or an unknown option this prints and exits by itself, before any folder is made.
    parser.process(app);

    KeepPrivate({QStandardPaths::writableLocation(QStandardPaths::AppDataLocation)});
    const QDir folder(parser.value("folder"));
    folder.mkpath(".");
    // On Linux QStandardPaths reads this variable each time, so it has to be set before the server
    // and the reading are made.
    if (parser.isSet("folder")) // the saves stand where programs keep their data
        qputenv("XDG_DATA_HOME", folder.absolutePath().toUtf8());
    Log::SetPrinting(parser.isSet("log"));
    FrameLoop loop;
    loop.Run();
    // Declared before the reading, so it is destroyed after it and outlives its client.
    std::optional<GameServer> server;
    StoryReading::Options options{.addresses = {},
        .preferences = folder.filePath("reader.json"),
        .settings = {.ShowHiddenChapters = parser.isSet("hidden")}};
    if (const auto url = parser.value("server"); !url.isEmpty()) {
        // One URL stands for all four addresses. "ftp/" is joined on directly, so the URL has to
        // end with a slash.
        options.addresses = {url, url, url, url, {url + "ftp/"}};
    } else {
        server.emplace(GameServer::Options{.players = folder.filePath("players")});
        options.addresses = {server->Url(), server->Url(1), server->Url(2), server->Url(3),
            {server->ContentUrl(), server->ContentUrl(1)}};
    }
    StoryReading reading(options);
    Terminal terminal(reading);
    // The terminal and the reading are locals of main that live until exec returns, so the task
    // can go on using them.
    Forget(Run(terminal, parser.positionalArguments().value(0).toInt()));
    return app.exec();
}
