#include "builder/catalogues/KeepTranslations.h"

#include "builder/checks/TranslationChecks.h"

#include <set>

namespace Code {

namespace {

using Json::Value;

// The item of a list in which `key` has the value `like`.
const Value& FindSame(const Value& list, const char* key, const Value& like)
{
    static const Value none;
    for (const auto& item : list.Items())
        if (item[key] == like)
            return item;
    return none;
}

// Of tags the first one tells whether they are lost: they are kept or replaced together.
const Value& FirstOf(const Value& texts)
{
    return texts.IsArray() ? texts[0] : texts;
}

struct Version
{
    const Value& Translated;
    const Value& Russian;

    Version At(const QString& key) const { return {Translated[key], Russian[key]}; }
    Version Of(const Value& chapter) const
    {
        return {FindSame(Translated, "Key", chapter), FindSame(Russian, "Key", chapter)};
    }
};

class Keeper
{
public:
    QStringList Kept{};

    // Looks for lists of languages, which records have at any depth.
    void Visit(Value& record, const Value& published)
    {
        if (record.IsObject())
            for (auto& [key, member] : record.EditMembers())
                Visit(member, published[key]);
        if (!record.IsArray())
            return;
        if (record[0].Has(u"Locale") || published[0].Has(u"Locale"))
            return VisitLanguages(record, published);
        for (auto& item : record.EditItems())
            Visit(item, FindSame(published, "Id", item["Id"]));
    }

private:
    void VisitLanguages(Value& record, const Value& published)
    {
        const Value russian = FindSame(record, "Locale", "ru"), formerRussian = FindSame(published, "Locale", "ru");
        _isPicture = russian.Has(u"AssetAddress");
        for (const auto& former : published.Items()) {
            const auto& locale = former["Locale"];
            if (locale == Value("ru"))
                continue;
            const Value now = FindSame(record, "Locale", locale);
            _locale = locale.Text();
            auto kept = Keep({now, russian}, {former, formerRussian});
            if (kept == now || kept.IsNull())
                continue;
            kept.Set("Locale", locale);
            std::erase_if(record.EditItems(), [&](const Value& one) { return one["Locale"] == locale; });
            record.Add(kept);
        }
    }
    Value Keep(Version now, Version former)
    {
        const bool areTags = now.Russian.IsArray() && !now.Russian[0].Has(u"Key");
        if (now.Russian.IsText() || areTags)
            return KeepText(now, former);
        auto kept = now.Translated;
        for (const auto& [key, member] : now.Russian.Members())
            if (key != u"Locale" && key != u"Key")
                if (const auto one = Keep(now.At(key), former.At(key)); one != now.Translated[key])
                    kept.Set(key, one);
        for (const auto& item : now.Russian.Items()) {
            const auto own = now.Of(item["Key"]);
            auto name = Keep(own, former.Of(item["Key"]));
            if (name == own.Translated || name.IsNull())
                continue;
            std::erase_if(kept.EditItems(), [&](const Value& one) { return one["Key"] == item["Key"]; });
            kept.Add(name.Set("Key", item["Key"]));
        }
        return kept;
    }
    Value KeepText(Version now, Version former)
    {
        const bool isSame = now.Russian == former.Russian &&
                            !IsLeftRussian(FirstOf(former.Translated).Text(), FirstOf(former.Russian).Text());
        return isSame && IsLost(FirstOf(now.Translated), FirstOf(now.Russian)) ? Take(former.Translated)
                                                                               : now.Translated;
    }
    // A text is lost when it is empty or still Russian. A picture doesn't tell its language: it is lost when there is
    // none, or only the Russian one, and texts of the same language were lost, too.
    bool IsLost(const Value& text, const Value& russian) const
    {
        if (_isPicture)
            return _lost.contains(_locale) && (text == russian || text.Text().isEmpty());
        return IsLeftRussian(text.Text(), russian.Text());
    }
    Value Take(const Value& former)
    {
        _lost.insert(_locale);
        for (const auto& tag : former.Items())
            Kept += tag.Text();
        if (former.IsText() && !_isPicture)
            Kept += former.Text();
        return former;
    }

    std::set<QString> _lost; // languages
    QString _locale;
    bool _isPicture = false;
};

} // namespace

QStringList KeepTranslations(Value& record, const Value& published)
{
    Keeper keeper;
    keeper.Visit(record, published);
    const auto texts = keeper.Kept;
    if (!texts.isEmpty())
        keeper.Visit(record, published); // once more, for the pictures of languages that have lost texts
    return texts;
}

} // namespace Code
