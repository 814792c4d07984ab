#pragma once

#include "platform/Json.h"
#include "platform/Routine.h"
#include "platform/SettledWithin.h"
#include "story/model/Models.h"

#include <tuple>
#include <unordered_map>

namespace Code {

// Stories are written in Russian. The original decides which records there are, and all that they say. A translation
// may be older, so only what belongs to its language is taken from it:
//
//     template <>
//     inline constexpr auto OfLanguage<SeasonDto> = std::tuple{&SeasonDto::name, &SeasonDto::title_banner};
template <class Record>
inline constexpr auto OfLanguage = nullptr;

struct Translation
{
    static constexpr Seconds Patience = 10s; // with a translation, once the original is there; then that is shown

    static bool IsMissing(const QString& text) { return text.trimmed().isEmpty(); }

    // What the translation lacks stays as it was written.
    static void Take(QString& text, const QString& translated)
    {
        if (!IsMissing(translated))
            text = translated;
    }
    static void Take(std::vector<QString>& tags, std::vector<QString> translated)
    {
        if (translated.empty())
            return;
        for (size_t i = 0; i < std::min(tags.size(), translated.size()); ++i)
            if (IsMissing(translated[i]))
                translated[i] = tags[i];
        tags = std::move(translated);
    }
    template <class T>
    static void Take(std::optional<T>& some, const std::optional<T>& translated)
    {
        if (some && translated)
            Take(*some, *translated);
    }
    template <class T>
    static void Take(Shared<T>& table, const Shared<T>& translated)
    {
        if (!table || !translated)
            return;
        const auto own = std::make_shared<T>(*table);
        Take(*own, *translated);
        table = own;
    }
    template <class T>
    static void Take(std::vector<T>& records, const std::vector<T>& translated)
    {
        std::unordered_map<int, const T*> byId;
        for (const auto& record : translated)
            byId.emplace(IdOf(record), &record);
        for (auto& record : records)
            if (const auto same = byId.find(IdOf(record)); same != byId.end())
                Take(record, *same->second);
    }
    template <class T>
    static void Take(OrderedMap<int, T>& stories, const OrderedMap<int, T>& translated)
    {
        for (auto story = stories.begin(); story != stories.end(); ++story)
            if (const auto same = translated.find(story.key()); same != translated.end())
                Take(story.value(), same->second);
    }
    template <class T>
    static void Take(T& record, const T& translated)
    {
        std::apply([&](auto... members) { (Take(record.*members, translated.*members), ...); }, OfLanguage<T>);
    }

private:
    template <class T>
    static int IdOf(const T& record)
    {
        if constexpr (requires { record.Id; })
            return record.Id;
        else
            return record.id;
    }
};

// A table with its translation. Both are asked for at once, so that nobody waits longer for it. `get` is told the
// language.
template <class Table>
Task<Table> Translated(
    QString locale, std::stop_token stop, std::function<Task<Table>(const QString& language, std::stop_token stop)> get)
{
    const auto asking = get("ru", stop);
    if (locale == "ru")
        co_return co_await asking;
    Routine reading; // stops the request for the translation when this ends
    const auto translating = get(locale, reading.Token());
    auto records = co_await asking;
    if (!records)
        co_return records;
    co_await SettledWithin(Translation::Patience, translating, stop);
    if (translating.IsDone() && !translating.IsFailed())
        Translation::Take(records, translating.Result());
    co_return records;
}

} // namespace Code
