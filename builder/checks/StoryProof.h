#pragma once

#include "builder/common/Remarks.h"

#include <map>
#include <vector>

namespace Code {

// What a reader would miss, and the tool's button or switch that makes it.
struct Flaw
{
    QString Missing{};
    QString Button{};
};
using Flaws = std::vector<Flaw>;
struct StoryProof;

inline const QString HasNobody =
    "она ни у кого не откроется. Включите в записи истории new_wardrobe (люди из слоёв) или "
    "migrated_from_legacy_height (люди целиком)";

// For a tool that runs without its window, and has no buttons.
void ForgetButtons(Flaws& flaws);
void ForgetButtons(StoryProof& proof);

// "нет реплик, нет вещи 5 и ещё 3. Поможет «Собрать серию 1»"
QString Describe(const Flaws& flaws);
// ". Поможет «Собрать серию 1»"; empty where nothing of the tool helps.
QString DescribeHelp(const Flaws& flaws);

// What keeps a story from being read.
struct StoryProof
{
    struct Chapter
    {
        Code::Flaws Flaws{};
        std::map<QString, Code::Flaws> Translations{}; // by language
    };
    Flaws Common{};
    std::map<int, Chapter> Chapters{}; // by id
    // With these it can be read all the same.
    Code::Remarks Remarks{};
    std::map<QString, Flaws> Untranslated{}; // by table
};

} // namespace Code
