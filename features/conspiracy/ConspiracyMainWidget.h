#pragma once

#include "features/conspiracy/BigCardPopup.h"
#include "features/conspiracy/CardView.h"
#include "features/conspiracy/IConspiracyService.h"
#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/Routine.h"

namespace Code {

struct OpenStory;
class IStoryScreen;

// Why the cards were opened.
enum class ConspiracyMainWidgetShowMode
{
    None = 0, // by the player
    FirstPointsReceived = 1,
    ConspiracyHappened = 2
};

// The table: a row for each person, a card for each point. The cards are dealt one after the other.
class ConspiracyMainWidget : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::Button* _closeButton MEMBER _closeButton)
    Q_PROPERTY(QQuickItem* _parentTransform MEMBER _parentTransform) // of the cards
    Q_PROPERTY(QSizeF _cardSize MEMBER _cardSize)
    Q_PROPERTY(double _cardOffset MEMBER _cardOffset) // between two of them
    Q_PROPERTY(double progress MEMBER _progress NOTIFY progressChanged)
    Q_PROPERTY(int people READ People CONSTANT)
    Q_PROPERTY(QImage background READ Background CONSTANT)
    QML_NAMED_ELEMENT(ConspiracyMainWidgetBehaviour)
public:
    using Factory = StoryWidgetFactory<ConspiracyMainWidget>;

    void Construct(const ConspiracyConfig& conspiracyConfig, IConspiracyService& conspiracyService,
        const OpenStory& open, IStoryScreen& storyScreen, CardView::Factory& cards,
        ConspiracyInfoPopup::Factory& infoPopups, BigCardPopup::Factory& bigCardPopups);

    Event<> CloseEvent; // fired while the screen is dark

    // Shows the table at once, so it is to be called while the screen is dark. The cards are dealt afterwards.
    void Show(ConspiracyMainWidgetShowMode mode);
    Q_INVOKABLE void Close();

signals:
    void progressChanged();

protected:
    void Awake() override;

private:
    struct Row
    {
        ConspiratorData conspirator;
        QImage picture{};
        std::vector<Ref<CardView>> cards{};
    };

    int People() const { return int(_conspiracyConfig->Conspirators.size()); }
    QImage Background() const;

    Task<> LoadPicture(size_t row);
    void RemoveCards();
    Task<> FillCardsAsync(ConspiracyMainWidgetShowMode mode, std::stop_token closed);
    Task<> FillProgressBar(std::stop_token closed);
    // Moves a new card from the lower edge to its place.
    Task<CardView*> Deal(size_t row, double column);
    Task<> DealFaces(size_t row, std::stop_token closed);
    void TurnGreyWhoDidNotJoin();
    Task<> CloseInTheDark();

    const ConspiracyConfig* _conspiracyConfig = nullptr;
    IConspiracyService* _conspiracyService = nullptr;
    const OpenStory* _open = nullptr;
    IStoryScreen* _storyScreen = nullptr;
    CardView::Factory* _cards = nullptr;
    ConspiracyInfoPopup::Factory* _infoPopups = nullptr;
    BigCardPopup::Factory* _bigCardPopups = nullptr;

    CanvasGroup* _canvasGroup = nullptr;
    Button* _closeButton = nullptr;
    QQuickItem* _parentTransform = nullptr;
    QSizeF _cardSize;
    double _cardOffset = 0;
    double _progress = 0;

    std::vector<Row> _rows;
    bool _isShown = false;
    Subscriptions _taps;
    Routine _dealing;
};

} // namespace Code
