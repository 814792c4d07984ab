import QtQuick
import Platform
import Game

// Somebody from head to foot, the outfit's name below, and arrows where there are others.
FortuneOutfitViewBehaviour {
    id: view

    readonly property real column: Math.max(0, (width - Theme.frame.maxContent) / 2) + Theme.frame.margin
    readonly property real foot: height - 441 // where the name stands

    anchors.fill: parent
    _compositeView: figure

    Waiting {
        anchors.centerIn: figure
        visible: figure.isWaiting && !figure.isDrawn && view.visible
    }

    Glyph {
        anchors.centerIn: figure
        visible: !figure.isWaiting && !figure.isDrawn && view.count > 0
        width: 360
        height: width
        name: "costume"
        color: Theme.colour.dust
    }

    CompositeView {
        id: figure
        objectName: "person"
        anchors.horizontalCenter: parent.horizontalCenter
        y: 177
        width: 0.5625 * height
        height: view.foot + 48 - y
    }

    Fade {
        y: view.foot - height * 0.75
        width: parent.width
        height: 480
        from: 0
        visible: view.count > 0
    }

    GameText {
        anchors.horizontalCenter: parent.horizontalCenter
        y: view.foot
        width: Theme.frame.maxContent - 2 * Theme.frame.margin
        horizontalAlignment: Text.AlignHCenter
        text: view.name
        look: Theme.type.title
        size: 54
        maximumLineCount: 2
        elide: Text.ElideRight
    }

    RoundButton {
        objectName: "previousOutfit"
        visible: view.count > 1
        x: view.column
        y: parent.height * 0.41
        implicitWidth: 120
        icon: "chevron"
        iconRotation: 180
        onClicked: view.MovePrevious()
    }

    RoundButton {
        objectName: "nextOutfit"
        visible: view.count > 1
        x: parent.width - view.column - width
        y: parent.height * 0.41
        implicitWidth: 120
        icon: "chevron"
        onClicked: view.MoveNext()
    }
}
