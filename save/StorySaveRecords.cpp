/*
 * Checks while compiling that the save records are described completely, and implements the
 * copying of a slot's data and the search for its null members. That search walks the description,
 * so it depends on the check.
 */
#include "save/StorySaveRecords.h"

#include "save/UserGameData.h"

#include <boost/pfr/tuple_size.hpp>

namespace Code {

namespace {

// A member that the description of its record leaves out would never be saved.
template <class... Records>
constexpr bool AreDescribedWhole =
    ((boost::pfr::tuple_size_v<Records> ==
         boost::mp11::mp_size<boost::describe::describe_members<Records, boost::describe::mod_public>>::value) &&
        ...);
// Compares counts: a field added to one of these types but not to its BOOST_DESCRIBE_STRUCT stops
// the build here.
static_assert(AreDescribedWhole<UserGameData, BaseCostumesSaveData, AccessoriesSaveData, AppearancesSaveData,
    MakeupSaveData, ChapterEquippedItems, StoryGameData, SlotMetaData, StoryWardrobeCharactersData::CharacterData>);

} // namespace

StoryGameData StoryGameData::Clone() const
{
    auto copy = *this;
    // A fresh record, not a null one, so that Missing() doesn't name it in the copy. IsOpen and
    // ChosenAt are reset too.
    copy.slotMetaData = SlotMetaData();
    return copy;
}

std::set<QString> StoryGameData::Missing() const
{
    using namespace boost::describe;
    std::set<QString> missing;
    boost::mp11::mp_for_each<describe_members<StoryGameData, mod_public>>([&](auto member) {
        const auto& value = this->*member.pointer;
        // A string is missing when it is null, not when it is merely empty. Plain numbers fit
        // neither test and are passed over.
        if constexpr (requires { value.isNull(); }) {
            if (value.isNull())
                missing.insert(member.name);
        } else if constexpr (requires { value.has_value(); }) {
            if (!value)
                missing.insert(member.name);
        }
    });
    return missing;
}

} // namespace Code
