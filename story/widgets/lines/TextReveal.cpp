/*
 * Turns a text into a list of letter counts and plays that list at an even pace.
 */
#include "story/widgets/lines/TextReveal.h"

namespace Code {

std::vector<int> RevealSteps(const QString& words, TextEffect effect)
{
    const int total = int(words.size());
    std::vector<int> steps;
    int shown = 0;
    // "We go to sea now" has 16 letters, so words go until 12 are reached: 3, 6, 9, 13. Then come
    // 14, 15 and 16.
    if (effect == TextEffect::TypeSentenceWithWords)
        for (const int byWords = total * 4 / 5; shown < byWords;) {
            const int space = int(words.indexOf(' ', shown));
            shown = space < 0 ? total : space + 1;
            steps.push_back(shown);
        }
    if (effect != TextEffect::None)
        while (shown < total)
            steps.push_back(++shown);
    return steps;
}

void TextReveal::Start(
    RevealedText& text, TextEffect effect, Seconds step, std::stop_token life, std::function<void()> done)
{
    _writing.Kill();
    const auto steps = RevealSteps(text.PlainText(), effect);
    if (steps.empty()) {
        text.SetVisibleCharacters(std::numeric_limits<int>::max());
        return done();
    }
    text.SetVisibleCharacters(0);
    _writing = Tween(
        0, steps.size(), step * steps.size(),
        [&text, steps](double written) {
            // After 2.5 steps the second entry counts. The limit keeps the index inside the list
            // at the very end.
            text.SetVisibleCharacters(written < 1 ? 0 : steps[std::min(size_t(written), steps.size()) - 1]);
        },
        QEasingCurve::Linear);
    _writing.Then(std::move(done)).Start(std::move(life));
}

} // namespace Code
