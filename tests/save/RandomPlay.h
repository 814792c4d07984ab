#pragma once

#include "tests/save/SaveWorld.h"

#include <iostream>
#include <random>
#include <sstream>

namespace Code::inline SaveTests {

// What decides in a random play, the same for each seed, and what tells of the play when it has failed.
class RandomPlay
{
protected:
    explicit RandomPlay(unsigned seed) : chance(seed) {}
    ~RandomPlay()
    {
        if (testing::Test::HasFailure())
            std::cerr << diary.str() << '\n';
    }

    int Pick(int count) { return int(chance() % unsigned(count)); }
    bool Happens(double probability) { return std::uniform_real_distribution(0., 1.)(chance) < probability; }
    // Of a request.
    Fate PickFate(
        const std::vector<Fate>& troubles = {Fate::Lost, Fate::AnswerLost, Fate::Late, Fate::Refused, Fate::Garbled})
    {
        const bool isAnswered = isPeace || !isStormy || Happens(0.6);
        return isAnswered ? Fate::Answered : troubles[size_t(Pick(int(troubles.size())))];
    }

    std::mt19937 chance;
    bool isStormy = false, isPeace = false;
    std::ostringstream diary;
};

} // namespace Code::inline SaveTests
