#pragma once

#include "builder/checks/SeenOutfits.h"
#include "story/model/ChapterModel.h"
#include "story/model/SlideDto.h"

#include <set>

namespace Code {

// The slides and the outfits of a story, as the content server has them now.
struct WrittenStory
{
    struct Chapter
    {
        bool IsEnabled = false;
        Shared<std::vector<SlideDto>> Slides{}; // null: they can't be had
    };
    std::vector<Chapter> Chapters{};
    std::vector<WardrobeEntityDto> Outfits{};
    Code::SeenOutfits SeenOutfits{};
};

// What players see of a story. Its hidden chapters and what is prepared for them may be unfinished, so whatever only
// they need may be missing.
class SeenParts
{
public:
    enum class Kind
    {
        Slide,
        Person,
        Item,
        Costume,
        HairStyle,
        Accessory
    };

    SeenParts() = default; // all of it
    explicit SeenParts(const WrittenStory& story);

    // The hero, who is in each chapter, whether or not its slides name her.
    void AddPerson(int id)
    {
        if (_parts)
            _parts->emplace(Kind::Person, id);
    }
    bool Has(Kind kind, int id) const { return !_parts || _parts->contains({kind, id}); }
    // The same for clothes. Those in which a person begins are seen wherever that person is.
    template <class Look>
    bool HasLook(Kind kind, const Look& look) const
    {
        return (look.character == 0 || Has(Kind::Person, look.character)) && (look.main || Has(kind, look.id));
    }

private:
    std::optional<std::set<std::pair<Kind, int>>> _parts;
};

} // namespace Code
