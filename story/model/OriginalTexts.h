/*
 * Joins a translation and the Russian original in two ways. WithAllTexts keeps the translated
 * records and asks for the original only if a text is blank; Translated keeps the original's
 * records and takes over the translation's texts. Both rely on Of, which says which fields of a
 * record are texts, while the overloads of HasGap and Fill work down through stories, lists and
 * optional values to single strings. Changes are made in a copy, because loaded tables are shared.
 */
#pragma once

#include "platform/Json.h"
#include "platform/StopAfter.h"
#include "story/model/Models.h"

#include <functional>

namespace Code {

// What players read of the records that a translation has, where it is still empty.
struct OriginalTexts
{
    static constexpr Seconds Patience = 10s; // then it goes on with the gaps

    // The tuple holds references, so writing to it changes the record. The first branch that fits
    // wins: a new kind of record that has one of these marking fields is treated as that kind.
    template <class T>
    static auto Of(T& record)
    {
        if constexpr (requires { record.stats; }) // a story
            return std::tie(record.name, record.description, record.main_tags, record.card_tags, record.stats);
        else if constexpr (requires { record.title; }) // an article of the glossary
            return std::tie(record.title, record.text);
        else if constexpr (requires { record.character_name; }) // an outfit
            return std::tie(record.name, record.character_name);
        else if constexpr (requires { record.previous; }) // a chapter
            return std::tie(record.name, record.previous);
        else
            return std::tie(record.name);
    }

    static bool HasGap(const QString& text) { return text.trimmed().isEmpty(); }
    // A value that is absent isn't a gap, only one that is there and blank. Likewise an empty list
    // has none.
    template <class T>
    static bool HasGap(const std::optional<T>& some)
    {
        return some && HasGap(*some);
    }
    template <class T>
    static bool HasGap(const std::vector<T>& all)
    {
        return std::ranges::any_of(all, [](const T& one) { return HasGap(one); });
    }
    template <class T>
    static bool HasGap(const OrderedMap<int, T>& stories)
    {
        return std::ranges::any_of(stories, [](const auto& story) { return HasGap(story.second); });
    }
    // A record that isn't enabled causes no request by itself, but Fill completes it too once
    // another record has a gap.
    template <class T>
    static bool HasGap(const T& record)
    {
        if constexpr (requires { record.enabled; })
            if (!record.enabled) // nobody sees it yet
                return false;
        return std::apply([](const auto&... texts) { return (HasGap(texts) || ...); }, Of(record));
    }

    static void Fill(QString& text, const QString& original)
    {
        if (HasGap(text))
            text = original;
    }
    template <class T>
    static void Fill(std::optional<T>& some, const std::optional<T>& original)
    {
        if (some && original)
            Fill(*some, *original);
    }
    // Tags have no id and are matched by position: with three tags and two originals the third
    // stays as it is.
    static void Fill(std::vector<QString>& tags, const std::vector<QString>& originals)
    {
        for (size_t i = 0; i < std::min(tags.size(), originals.size()); ++i)
            Fill(tags[i], originals[i]);
    }
    template <class T>
    static void Fill(std::vector<T>& records, const std::vector<T>& originals)
    {
        for (auto& record : records)
            if (const auto original = std::ranges::find(originals, record.id, &T::id); original != originals.end())
                Fill(record, *original);
    }
    template <class T>
    static void Fill(OrderedMap<int, T>& stories, const OrderedMap<int, T>& originals)
    {
        for (auto story = stories.begin(); story != stories.end(); ++story)
            if (const auto original = originals.find(story.key()); original != originals.end())
                Fill(story.value(), original->second);
    }
    // The other way round: the records stay as they are, with the texts of their translation.
    template <class T>
    static void Translate(std::vector<T>& records, std::vector<T> translation)
    {
        // Gaps are closed in this function's own copy of the translation first; otherwise the
        // assignment below would overwrite good texts with blank ones.
        Fill(translation, records);
        for (auto& record : records)
            if (const auto same = std::ranges::find(translation, record.id, &T::id); same != translation.end())
                Of(record) = Of(*same);
    }
    template <class T>
    static void Translate(OrderedMap<int, T>& stories, const OrderedMap<int, T>& translation)
    {
        for (auto story = stories.begin(); story != stories.end(); ++story)
            if (const auto same = translation.find(story.key()); same != translation.end())
                Translate(story.value(), same->second);
    }
    template <class T>
    static void Fill(T& record, const T& original)
    {
        // Pairs the fields of both records by their place in the tuple. A constant tuple of
        // references can still be written through.
        const auto fill = [&]<size_t... I>(std::index_sequence<I...>) {
            const auto texts = Of(record);
            const auto originals = Of(original);
            (Fill(std::get<I>(texts), std::get<I>(originals)), ...);
        };
        fill(std::make_index_sequence<std::tuple_size_v<decltype(Of(record))>>());
    }
};

// A table whose empty texts are those of the original, which is only asked for then. `get` is told the language.
template <class Table>
Task<Shared<Table>> WithAllTexts(QString locale, std::stop_token stop,
    std::function<Task<Shared<Table>>(const QString& locale, std::stop_token stop)> get)
{
    const auto records = co_await get(locale, stop);
    if (!records || locale == "ru" || !OriginalTexts::HasGap(*records))
        co_return records;
    const auto asking = get("ru", StopAfter(OriginalTexts::Patience, stop));
    co_await Settled(asking);
    // When the caller stops, the request ends as well, and that must not pass for a mere failure.
    // Only the caller's own token is checked, as running out of patience is no reason to give up
    // the table.
    ThrowIfStopped(stop);
    const auto originals = asking.IsFailed() ? nullptr : asking.Result();
    if (!originals)
        co_return records;
    const auto complete = std::make_shared<Table>(*records);
    OriginalTexts::Fill(*complete, *originals);
    co_return complete;
}

// A table as it was written, with the texts of its translation, which may be older. Both are asked for at once.
template <class Table>
Task<Shared<Table>> Translated(QString locale, std::stop_token stop,
    std::function<Task<Shared<Table>>(const QString& locale, std::stop_token stop)> get)
{
    const auto asking = get("ru", stop);
    // In Russian this is the same task, so nothing is asked for twice and the table is returned as
    // it is below. Only the translation has a time limit, as there is no table without the
    // original.
    const auto translating = locale == "ru" ? asking : get(locale, StopAfter(OriginalTexts::Patience, stop));
    // Unlike a failed translation, a failure here reaches the caller.
    const auto records = co_await asking;
    co_await Settled(translating);
    ThrowIfStopped(stop);
    const auto texts = translating.IsFailed() ? nullptr : translating.Result();
    if (!records || !texts || texts == records)
        co_return records;
    const auto translated = std::make_shared<Table>(*records);
    OriginalTexts::Translate(*translated, *texts);
    co_return translated;
}

} // namespace Code
