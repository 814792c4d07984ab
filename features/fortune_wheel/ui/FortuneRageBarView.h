#pragma once

#include "features/fortune_wheel/ui/FortuneIntermediatePrize.h"

namespace Code {

class ILocalizationManager;
class IPopupBuilderService;

// The way to the outfit that comes for sure, with a prize at each mark.
class FortuneRageBarView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(int spins MEMBER _spins NOTIFY changed)
    Q_PROPERTY(int spinsLeft READ SpinsLeft NOTIFY changed) // until the outfit
    Q_PROPERTY(double progress READ Progress NOTIFY changed)
    Q_PROPERTY(QList<int> marks READ Marks CONSTANT)
    Q_PROPERTY(QQuickItem* _popupParent MEMBER _popupParent)
    QML_NAMED_ELEMENT(FortuneRageBarViewBehaviour)
public:
    void Construct(IPopupBuilderService& popupBuilder, ILocalizationManager& localization,
        FortuneIntermediatePrize::Factory& prizes);

    void RefreshRageBarValue(int spins);
    // How far the bar is filled, from 0 to 1. It jumps under the marks, which hide that.
    static double RemapBarValue(int spins);

    // Ends when the player has closed the announcement.
    Task<> ShowIntermediatePrizePopupAsync(FortuneRageMark mark);
    Q_INVOKABLE void ShowRageBarInfo();
    Q_INVOKABLE void ShowIntermediatePrizeInfo(int mark);

signals:
    void changed();

private:
    FortuneIntermediatePrize& Open(const FortuneMarkNews& news);
    int SpinsLeft() const;
    double Progress() const { return RemapBarValue(_spins); }
    QList<int> Marks() const;

    IPopupBuilderService* _popupBuilder = nullptr;
    ILocalizationManager* _localization = nullptr;
    FortuneIntermediatePrize::Factory* _prizes = nullptr;
    QQuickItem* _popupParent = nullptr;
    int _spins = 0;
};

} // namespace Code
