/*
 * Reads the operation of a relation change from its text and sums points by character.
 */
#include "story/model/Relations.h"

namespace Code {

RelationOperation RelationOperationUtils::ParseToEnum(const QString& operation)
{
    if (operation == u"add")
        return RelationOperation::Add;
    if (operation == u"sub")
        return RelationOperation::Sub;
    if (operation == u"set")
        return RelationOperation::Set;
    // Any other text, "Add" with a capital included, ends up here.
    return RelationOperation::None;
}

void AddPoints(ChapterRelations& relations, const std::map<int, int>& more)
{
    // A character not yet in the relations starts at 0 without a name; one with 3 points and a
    // change of -1 ends at 2.
    for (const auto& [character, points] : more)
        relations.try_emplace(character, CharacterRelationData{character, {}, 0}).first.value().Points += points;
}

} // namespace Code
