#include "builder/catalogues/KeepTranslations.h"

#include "builder/checks/TranslationChecks.h"
#include "builder/common/Explain.h"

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

void Replace(Value& list, const char* key, Value item)
{
    for (auto& one : list.EditItems())
        if (one[key] == item[key])
            return void(one = std::move(item));
    list.Add(std::move(item));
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
    const Value& English;

    Version At(const QString& key) const { return {Translated[key], Russian[key], English[key]}; }
    Version Of(const Value& chapter) const
    {
        return {
            FindSame(Translated, "Key", chapter), FindSame(Russian, "Key", chapter), FindSame(English, "Key", chapter)};
    }
};

class Keeper
{
public:
    Keeper(const CatalogueItem& item, LostTexts& lost) : _item(item), _lost(lost) {}

    void VisitAll(Value& record, const Value& published)
    {
        for (auto& [key, member] : record.EditMembers()) {
            _table = _item.Kind().TableOf(key);
            Visit(member, published[key]);
        }
    }

private:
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
    void VisitLanguages(Value& record, const Value& published)
    {
        VisitLanguage("en", record, published); // first, since it stands in for others
        for (const auto& former : published.Items())
            if (const auto locale = former["Locale"].Text(); locale != "ru" && locale != "en")
                VisitLanguage(locale, record, published);
        // In the same order, so that the record is the published one as long as nothing has changed.
        std::ranges::stable_sort(record.EditItems(), {}, [&](const Value& one) {
            return std::ranges::find(published.Items(), one["Locale"], [](const Value& former) {
                return former["Locale"];
            }) - published.Items().begin();
        });
    }
    void VisitLanguage(const QString& locale, Value& record, const Value& published)
    {
        const auto in = [](const Value& list, const QString& language) { return FindSame(list, "Locale", language); };
        const Value russian = in(record, "ru"), english = in(record, "en");
        const Value former = in(published, locale), formerRussian = in(published, "ru"),
                    formerEnglish = locale == "en" ? Value() : in(published, "en");
        _name = NameTable(_table, locale);
        _isStandIn = _item.StandIns.contains(_name);
        _isPicture = russian.Has(u"AssetAddress");
        auto kept =
            Keep({_isStandIn ? english : in(record, locale), russian, english}, {former, formerRussian, formerEnglish});
        if (!kept.IsNull())
            Replace(record, "Locale", kept.Set("Locale", locale));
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
            if (auto name = Keep(own, former.Of(item["Key"])); name != own.Translated && !name.IsNull())
                Replace(kept, "Key", name.Set("Key", item["Key"]));
        }
        return kept;
    }
    Value KeepText(Version now, Version former)
    {
        const bool wasTranslated = !IsLeftRussian(FirstOf(former.Translated).Text(), FirstOf(former.Russian).Text()) &&
                                   former.Translated != former.English;
        if (!wasTranslated || now.Russian != former.Russian || !IsLost(FirstOf(now.Translated), FirstOf(now.Russian)))
            return now.Translated;
        if (!_isPicture)
            Tell(former.Translated);
        return former.Translated;
    }
    // A text is lost when it is empty or still Russian. A picture doesn't tell its language: it is lost when there is
    // none, or only another language's, and texts of the same table were lost, too.
    bool IsLost(const Value& text, const Value& russian) const
    {
        if (_isPicture)
            return _lost.contains(_name) && (_isStandIn || text == russian || text.Text().isEmpty());
        return _isStandIn || IsLeftRussian(text.Text(), russian.Text());
    }
    void Tell(const Value& text)
    {
        auto& lost = _lost[_name];
        for (const auto& one : text.IsArray() ? text.Items() : std::vector{text})
            if (!lost.contains(one.Text()))
                lost += one.Text();
    }

    const CatalogueItem& _item;
    LostTexts& _lost;
    QString _table, _name; // "Stories", "Stories (en)"
    bool _isStandIn = false, _isPicture = false;
};

} // namespace

LostTexts KeepTranslations(CatalogueItem& item, const Value& published)
{
    auto record = Json::Read<Value>(item.Record()).value_or(Value());
    LostTexts lost;
    Keeper keeper(item, lost);
    keeper.VisitAll(record, published);
    if (!lost.empty())
        keeper.VisitAll(record, published); // once more, for the pictures of tables that have lost texts
    item.SetRecord(record);
    return lost;
}

} // namespace Code
