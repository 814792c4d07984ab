#pragma once

#include "core/ILocalizationManager.h"
#include "platform/FrameLoop.h"
#include "platform/Label.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "ui/loading/IProgressUpdateStrategy.h"

#include <array>

namespace Code {

// A strategy that animates a text of its own from Start to Stop.
class TextRoutine : public IProgressUpdateStrategy
{
public:
    explicit TextRoutine(Label& text) : _text(&text) {}
    void Start() override;
    void UpdateProgress(const ProgressContext&) override {}
    void Stop() override { _running.Stop(); }

protected:
    // Lets the text breathe between half and full opacity.
    virtual Task<> Run(std::stop_token stop);

    Ref<Label> _text;

private:
    Routine _running;
};

// "42%"
class PercentageProgressStrategy : public TextRoutine
{
public:
    using TextRoutine::TextRoutine;
    void UpdateProgress(const ProgressContext& progress) override;
};

// "42.50%", and in the other text the name of what is being loaded.
class OperationProgressStrategy : public TextRoutine
{
public:
    OperationProgressStrategy(Label& progressText, Label& operationText)
        : TextRoutine(progressText), _operationText(&operationText)
    {
    }
    void UpdateProgress(const ProgressContext& progress) override;

private:
    Ref<Label> _operationText;
};

// Hints in random order, each growing three dots.
class RandomStatusProgressStrategy : public TextRoutine
{
public:
    static constexpr Seconds DELAY_TIME = 0.8s;

    RandomStatusProgressStrategy(Label& text, ILocalizationManager& localization);
    void Start() override;

private:
    Task<> Run(std::stop_token stop) override;

    ILocalizationManager& _localization;
    std::array<QString, 15> _statuses;
    size_t _currentIndex = 0;
};

// "Logging in", whatever is reported.
class AuthProgressStrategy : public TextRoutine
{
public:
    static constexpr const char* AutorizationKey = "Auth.Process";

    AuthProgressStrategy(Label& text, ILocalizationManager& localization)
        : TextRoutine(text), _localization(localization)
    {
    }

private:
    Task<> Run(std::stop_token stop) override;

    ILocalizationManager& _localization;
};

} // namespace Code
