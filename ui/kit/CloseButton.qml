import QtQuick
import Platform
import Game

// Closes the screen or popup in which it stands.
RoundButton {
    id: button

    icon: "close"
    BackKey.presses: true

    CloseWidgetButton {
        _closeButton: button
    }
}
