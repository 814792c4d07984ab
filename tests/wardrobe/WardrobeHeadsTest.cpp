/*
 * Checks the row of heads in the wardrobe: the hero, then those the player has met in the order of
 * meeting, then a lock for each of the others who can be dressed.
 */
#include "characters/CharacterModel.h"
#include "wardrobe/ui/WardrobeCharactersPanel.h"

namespace Code {

namespace {

Shared<CharacterModel> Somebody(int id, bool isMain = false, bool isLeftOut = false, bool supportsWardrobe = true)
{
    auto character = std::make_shared<CharacterModel>();
    character->Id = id;
    character->Main = isMain;
    character->ExcludeFromFavoritesList = isLeftOut;
    character->SupportsWardrobe = supportsWardrobe;
    return character;
}

} // namespace

TEST(WardrobeHeadsTest, HeroThenWhomThePlayerHasMetThenLocks)
{
    constexpr int lock = 0;
    const std::vector characters{Somebody(2), Somebody(3), Somebody(1, true), Somebody(4, false, true),
        Somebody(5, false, false, false), Somebody(6)};
    // Persons 4 and 5 never get a head or a lock, so four places remain. With {6, 2} met they are
    // 1, 6, 2 and a lock for 3.
    const std::vector<std::pair<std::vector<int>, std::vector<int>>> cases{
        {{}, {1, lock, lock, lock}}, {{6, 2}, {1, 6, 2, lock}},
        {{3, 4, 99, 5, 2, 6}, {1, 3, 2, 6}}, // one who is left out, one whom nobody knows, one without a wardrobe
    };
    for (const auto& [order, wanted] : cases) {
        std::vector<int> heads;
        // A null entry in the list stands for a lock and is turned into 0 to compare.
        for (const auto& character : ListWardrobeHeads(characters, order))
            heads.push_back(character ? character->Id : lock);
        EXPECT_EQ(heads, wanted);
    }
}

} // namespace Code
