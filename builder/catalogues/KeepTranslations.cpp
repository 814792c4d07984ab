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
        auto kept = now.Translated;
        if (now.Russian.IsText())
            return KeepText(now, former);
        for (const auto& [key, member] : now.Russian.Members())
            if (key != u"Locale" && key != u"Key")
                if (const auto one = Keep(now.At(key), former.At(key)); one != now.Translated[key])
                    kept.Set(key, one);
        for (int i = 0; i < now.Russian.Count() && now.Russian.IsArray(); ++i) {
            const auto& item = now.Russian[i];
            if (!item.Has(u"Key")) { // tags, which are kept or replaced together
                const bool isSame = now.Russian == former.Russian && former.Translated.Count() > 0;
                return isSame && IsLost(now.Translated[0], item) ? Take(former.Translated) : kept;
            }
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
        const bool isSame =
            now.Russian == former.Russian && !IsLeftRussian(former.Translated.Text(), former.Russian.Text());
        return isSame && IsLost(now.Translated, now.Russian) ? Take(former.Translated) : now.Translated;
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
