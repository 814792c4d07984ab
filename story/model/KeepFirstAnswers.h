#pragma once

#include <algorithm>
#include <vector>

namespace Code {

// No slide has more than a few dozen answers or things.
constexpr size_t MostAnswers = 100;

// Cuts a list that is far too long down to its first answers. If any of them satisfies `leadsOn`, such a one always
// stays, so that the reader isn't stuck.
template <class T, class Condition>
void KeepFirstAnswers(std::vector<T>& answers, const Condition& leadsOn)
{
    if (answers.size() <= MostAnswers)
        return;
    const auto end = answers.begin() + MostAnswers;
    if (const auto way = std::find_if(answers.begin(), answers.end(), leadsOn); way != answers.end() && way >= end)
        std::iter_swap(way, end - 1);
    answers.erase(end, answers.end());
}

} // namespace Code
