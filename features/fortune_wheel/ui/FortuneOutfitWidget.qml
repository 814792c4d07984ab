import QtQuick
import Platform
import Game

// What can still be won, to look at.
CanvasGroup {
    id: preview

    property bool shown: false
    readonly property alias outfits: outfits

    objectName: "FortuneOutfitWidget"
    anchors.fill: parent
    opacity: shown ? 1 : 0
    interactable: shown
    blocksTaps: shown
    covers: true

    Behavior on opacity {
        NumberAnimation {
            duration: Theme.motion.fade.ms
        }
    }

    FortuneOutfitView {
        id: outfits
        foot: height - 330
    }

    RoundButton {
        objectName: "closePreview"
        BackKey.presses: true
        x: parent.width - outfits.column - width
        y: 78
        icon: "close"
        onClicked: preview.shown = false
    }
}
