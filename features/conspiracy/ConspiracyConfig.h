#pragma once

#include "core/AppSettingsConfig.h"

#include <vector>

namespace Code {

// A character whose relation points hold a number of the card game.
struct RelationData
{
    int CharacterId = 0;
    QString CharacterName;
};
BOOST_DESCRIBE_STRUCT(RelationData, (), (CharacterId, CharacterName))

// Somebody who may be won over, with a card for each point.
struct ConspiratorData
{
    QString CardName;  // a key of the interface's texts
    QString CardFront; // files of the game
    QString BigCardFront;
    RelationData PointsCharacterRelation;
    RelationData ConspiratorFlagCharacterRelation;
};
BOOST_DESCRIBE_STRUCT(
    ConspiratorData, (), (CardName, CardFront, BigCardFront, PointsCharacterRelation, ConspiratorFlagCharacterRelation))

// The card game of one story. Each deployment of the content has a record of its own: ConspiracyProdConfig.json,
// ConspiracyTestConfig.json.
struct ConspiracyConfig
{
    std::vector<ConspiratorData> Conspirators;
    int StoryId = 0;
    int ThresholdPointsValue = 4;
    RelationData StateCharacterRelation;

    static ConspiracyConfig Read(AdminPanelDeploy deploy);
};
BOOST_DESCRIBE_STRUCT(ConspiracyConfig, (), (Conspirators, StoryId, ThresholdPointsValue, StateCharacterRelation))

} // namespace Code
