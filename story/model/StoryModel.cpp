/*
 * Builds a stat either from a server record, which has one name, or from bundle data, which has a
 * name for each language. GetName hides the difference from callers.
 */
#include "story/model/StoryModel.h"

#include "content/StoryCardConfig.h"

namespace Code {

StatModel::StatModel(const StatDto& dto, const QString& imagePath)
    : Id(dto.id), Order(dto.order), Character(dto.character), IsNotNegative(dto.is_non_negative),
      IsPersistent(dto.is_persistent), ImagePath(imagePath), _name(dto.name)
{
}

StatModel::StatModel(const StatData& data)
    : Id(data.Id), Order(data.Order), Character(data.CharacterId), IsNotNegative(data.IsNonNegative),
      IsPersistent(data.IsPersistent), ImagePath(data.AssetAddress)
{
    // If a locale comes twice, the first name stays.
    for (const auto& name : data.LocalizedNames)
        _localizedNames.try_emplace(name.Locale, name.Value);
}

QString StatModel::GetName(const QString& locale) const
{
    if (!_name.isEmpty())
        return _name;
    // The languages are tried in the order LanguagesFor gives them. An empty translation counts as
    // missing, so the next language gets its turn.
    for (const auto& language : LanguagesFor(locale))
        if (const auto found = _localizedNames.find(language);
            found != _localizedNames.end() && !found->second.isEmpty())
            return found->second;
    return "";
}

} // namespace Code
