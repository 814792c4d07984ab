/*
 * Declares the widget in which the player names the hero. The template supplies the input field,
 * and its calls to type() and saveHeroName() bring the text back.
 */
#pragma once

#include "story/screen/IStoryPanels.h"
#include "story/screen/IStoryScreen.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class IStorySaves;
class StoryHero;

class ChangeHeroNameWidget : public UIWidget, public IChangeHeroNameWidget
{
    Q_OBJECT
    Q_PROPERTY(QString presentName MEMBER _presentName CONSTANT)
    Q_PROPERTY(QQuickItem* _heroNameInputField MEMBER _heroNameInputField)
    QML_NAMED_ELEMENT(ChangeHeroNameWidgetBehaviour)
public:
    void Construct(StoryHero& hero, const OpenStory& open, IStorySaves& slotsService, IStoryScreen* storyScreen);

    // Only fills the field; saving still takes saveHeroName().
    void GoOnWith(const QString& typed) override { _heroNameInputField->setProperty("text", typed); }

    Q_INVOKABLE void type(const QString& typed);
    Q_INVOKABLE void saveHeroName(const QString& typed);

protected:
    // The template must have set the field by now.
    void Start() override { _heroNameInputField->forceActiveFocus(); }

private:
    StoryHero* _hero = nullptr;
    const OpenStory* _open = nullptr;
    IStorySaves* _slotsService = nullptr;
    QQuickItem* _heroNameInputField = nullptr;
    // Stays empty if no story screen was given.
    StoryHold _hold;
    QString _presentName;
    // Never reset, so one widget serves one naming.
    bool _isNamed = false;
};

} // namespace Code
