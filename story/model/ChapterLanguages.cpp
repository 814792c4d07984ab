#include "story/model/ChapterLanguages.h"

#include "core/ILocalizationManager.h"

namespace Code {

namespace {

struct SlideText
{
    int id = 0;
    QString text;

    friend bool operator==(const SlideText&, const SlideText&) = default;
};
BOOST_DESCRIBE_STRUCT(SlideText, (), (id, text))

using Texts = std::optional<std::vector<SlideText>>;

} // namespace

void ChapterLanguages::Construct(
    IAppServerService& server, IRequestService& requests, ILocalizationManager& localization)
{
    _content = {server, requests};
    _localization = &localization;
}

// Some servers name the language of their answer. With others the texts are compared with the Russian and the English
// ones, which such a server sends when it has no translation: if they are the same, the chapter isn't translated.
Task<QString> ChapterLanguages::Find(int chapterId, QString chosen, std::stop_token stop) const
{
    if (chosen == _localization->RuLocaleCode())
        co_return chosen;
    const auto told = std::make_shared<QString>();
    const auto read = [this, chapterId, stop, told](const QString& locale) -> Task<Texts> {
        return _content.GetSlidesQuietly<SlideText>(
            chapterId, locale, stop, [told](const QString& language) { *told = language; });
    };
    const auto texts = co_await read(chosen);
    if (!told->isEmpty())
        co_return *told;
    if (!texts || texts->empty())
        co_return chosen;
    for (const auto& other : {_localization->RuLocaleCode(), QString("en")})
        if (other != chosen && texts == co_await read(other))
            co_return other;
    co_return chosen;
}

} // namespace Code
