#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"

namespace Code {

class ILocalizationManager;
class PromotionFactory;
class PromotionService;
class StoriesModelsStorage;
struct Promotion;

// What a view says of an offer. It follows each new list; of an offer that is over it keeps the last.
//
//     PromotionViewBase { id: promotion; promotionId: "500_donuts_offer" }
class PromotionViewBase : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QString promotionId READ PromotionId WRITE SetPromotionId NOTIFY changed)
    Q_PROPERTY(QString type READ Type NOTIFY changed)                // "Fast"
    Q_PROPERTY(bool isTooEarly READ IsTooEarly NOTIFY changed)       // first the player has to read on
    Q_PROPERTY(bool isSoldInStore READ IsSoldInStore NOTIFY changed) // and nowhere else
    Q_PROPERTY(bool isGone READ IsGone NOTIFY changed)               // run out, bought or withdrawn
    Q_PROPERTY(int storyId READ StoryId NOTIFY changed)
    Q_PROPERTY(QString hint READ Hint NOTIFY changed) // what to do first, in words; empty if there are none
    Q_PROPERTY(QString time READ Time NOTIFY timeChanged)
    QML_ELEMENT
public:
    void Construct(PromotionService& promotions, PromotionFactory& activities, StoriesModelsStorage& stories,
        ILocalizationManager& localization);

    const QString& PromotionId() const { return _promotionId; }
    void SetPromotionId(const QString& id);

signals:
    void changed();
    void timeChanged();

protected:
    void Awake() override;

private:
    void SetPromotion();
    QString Type() const;
    bool IsTooEarly() const;
    bool IsSoldInStore() const;
    bool IsGone() const;
    int StoryId() const;
    QString StoryName() const;
    QString Hint() const;
    QString Time() const;

    PromotionService* _promotions = nullptr;
    PromotionFactory* _activities = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    ILocalizationManager* _localization = nullptr;
    QString _promotionId;
    std::shared_ptr<const Promotion> _promotion;
    Subscription _ticks;
    Subscriptions _changes;
};

} // namespace Code
