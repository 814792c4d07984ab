#pragma once

#include "menu/cards/StoryCardView.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class StoryCardDataFactory;
class StoryViewService;

// A story's card that stands by itself: it fetches what it shows, follows the language and its own page, and tells more
// when it is highlighted. Only the gallery shows it.
class StoryWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(StoryWidgetBehaviour)
    Q_PROPERTY(Code::StoryCardView* story READ Story NOTIFY refreshed)
    Q_PROPERTY(QString state MEMBER _state NOTIFY refreshed)
    Q_PROPERTY(QString badge MEMBER _badge NOTIFY refreshed)
    Q_PROPERTY(bool isNew MEMBER _isNew NOTIFY refreshed)
    Q_PROPERTY(bool isSoon MEMBER _isSoon NOTIFY refreshed)
    Q_PROPERTY(bool isShortView MEMBER _isShortView CONSTANT)
    Q_PROPERTY(bool isHighlighted MEMBER _isHighlighted NOTIFY refreshed)
public:
    struct Factory : UIFactory<StoryWidget, Shared<StoryModel>, bool>
    {
    };

    void Construct(Shared<StoryModel> model, bool isShortView, StoryCardDataFactory& storyCardDataFactory,
        StoryViewService* storyViewService, ILocalizationManager& localizationManager);

    void ToggleHighlight(bool isShowHighlight);
    Q_INVOKABLE void open();

signals:
    void refreshed();

protected:
    void Awake() override;

private:
    Task<> Init(std::stop_token stop);
    void Refresh(std::shared_ptr<StoryCardData> card);
    QString StateText(const StoryCardData& card) const;
    QString BadgeText(const StoryCardData& card) const;
    StoryCardView* Story() const { return _story.get(); }

    Shared<StoryModel> _model;
    bool _isShortView = false;
    StoryCardDataFactory* _storyCardDataFactory = nullptr;
    StoryViewService* _storyViewService = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    std::unique_ptr<StoryCardView> _story;
    QString _state, _badge;
    bool _isNew = false, _isSoon = false, _isHighlighted = false;
    Subscriptions _subscriptions;
    Routine _build;
};

} // namespace Code
