#pragma once

#include "platform/RevealedText.h"
#include "platform/Tween.h"

namespace Code {

enum class TextEffect
{
    None = 0, // the whole text at once
    Typewriter = 1,
    TypeSentenceWithWords = 2 // most of it word by word, the end letter by letter
};

// How many letters are written after each step.
std::vector<int> RevealSteps(const QString& words, TextEffect effect);

// Writes a text while one looks on.
class TextReveal
{
public:
    // `done` comes once, when the text stands there as a whole: written, completed or shown at once.
    void Start(RevealedText& text, TextEffect effect, Seconds step, std::stop_token life, std::function<void()> done);
    void Complete() { _writing.Complete(); }

private:
    Tween _writing;
};

} // namespace Code
