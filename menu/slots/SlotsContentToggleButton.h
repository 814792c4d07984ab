/*
 * Keeps one flag that decides which of two items is visible. Awake sets it to the details, and
 * from then on ToggleContent, which QML can call, moves the flag and both items together.
 */
#pragma once

#include "platform/Behaviour.h"
#include "platform/CanvasGroup.h"

namespace Code {

// Switches the description of a story between its details, which come first, and its save slots.
class SlotsContentToggleButton : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(QQuickItem* _detailsContent MEMBER _detailsContent)
    Q_PROPERTY(QQuickItem* _slotsContent MEMBER _slotsContent)
    Q_PROPERTY(bool showsDetails MEMBER _isActiveDetailContent NOTIFY toggled)
    QML_NAMED_ELEMENT(SlotsContentToggleButtonBehaviour)
public:
    Q_INVOKABLE void ToggleContent(bool isActiveDetails);
    // The canvas group has to be set before this is called: it is used without a check.
    void ChangeVisibility(bool value) { _canvasGroup->SetShown(value); }

signals:
    void toggled();

protected:
    void Awake() override { ToggleContent(true); }

private:
    CanvasGroup* _canvasGroup = nullptr;
    QQuickItem* _detailsContent = nullptr;
    QQuickItem* _slotsContent = nullptr;
    bool _isActiveDetailContent = true;
};

} // namespace Code
