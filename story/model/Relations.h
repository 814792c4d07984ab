#pragma once

#include "platform/Json.h"

namespace Code {

enum class RelationOperation
{
    None,
    Add,
    Sub,
    Set
};

namespace RelationOperationUtils {
RelationOperation ParseToEnum(const QString& operation);
}

// A change of the points with one character, as choices, item choices and slides carry it. The amount has its sign.
struct RelationChangeDto
{
    int charId = 0;
    QString charName{};
    QString operation{};
    int points = 0;
};
BOOST_DESCRIBE_STRUCT(RelationChangeDto, (), (charId, charName, operation, points))

struct CharacterRelationData
{
    int CharId = 0;
    QString CharName;
    int Points = 0;

    friend bool operator==(const CharacterRelationData&, const CharacterRelationData&) = default;
};
BOOST_DESCRIBE_STRUCT(CharacterRelationData, (), (CharId, CharName, Points))

// Character id → the player's points with that character in one chapter.
using ChapterRelations = OrderedMap<int, CharacterRelationData>;
void AddPoints(ChapterRelations& relations, const std::map<int, int>& more); // by character

// A chapter as it was when it was finished. Its points are the reader's for good: none of its slides brings them again
// when the studio adds to it.
struct FinishedPart
{
    int Slide = 0;
    ChapterRelations Points{};
};
BOOST_DESCRIBE_STRUCT(FinishedPart, (), (Slide, Points))

// The game data text of a chapter's save on the server.
struct ChapterGameData
{
    std::optional<ChapterRelations> RelationProgress;
    int LastSlideId = 0;
    std::optional<int> Version;
};
BOOST_DESCRIBE_STRUCT(ChapterGameData, (), (RelationProgress, LastSlideId, Version))

// The relations of one saved chapter as read back from the server.
struct ChapterProgressData
{
    std::optional<quint64> Version;
    int ChapterId = 0;
    int ChapterOrder = 0;
    int LastSavedSlideId = 0;
    ChapterRelations RelationData;
};

} // namespace Code
