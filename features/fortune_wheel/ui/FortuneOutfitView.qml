import QtQuick
import Platform
import Game

// Somebody from head to foot, the outfit's name below, and arrows where there are others.
FortuneOutfitViewBehaviour {
    id: view

    readonly property real column: Math.max(0, (width - Theme.frame.maxContent) / 2) + Theme.frame.margin
    property real foot: height - 441 // where the name stands
    property bool isChosen // then nobody else comes in its place

    anchors.fill: parent
    _compositeView: figure

    Waiting {
        anchors.horizontalCenter: parent.horizontalCenter
        y: parent.height * 0.36 - height / 2
        visible: figure.isWaiting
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
        opacity: isWaiting ? 0 : 1 // the name already belongs to the next person

        Behavior on opacity {
            NumberAnimation {
                duration: Theme.motion.fade.ms
            }
        }
    }

    Fade {
        id: fade
        y: view.foot - height
        width: parent.width
        height: 420
        from: 0
    }

    SafeEdges {
        id: edges
    }

    Rectangle {
        y: view.foot
        width: parent.width
        height: parent.height - y + edges.below
        color: fade.night
    }

    Column {
        anchors.horizontalCenter: parent.horizontalCenter
        y: view.foot
        width: Theme.frame.maxContent - 2 * Theme.frame.margin
        spacing: 6

        GameText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: view.name
            look: Theme.type.title
            size: 54
            wrapMode: Text.NoWrap
            elide: Text.ElideRight
        }

        GameText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: view.origin
            color: Theme.colour.milk
            maximumLineCount: 2
            elide: Text.ElideRight
        }
    }

    RoundButton {
        objectName: "previousOutfit"
        visible: view.count > 1
        x: view.column
        y: parent.height * 0.41
        implicitWidth: 120
        icon: "chevron"
        iconRotation: 180
        interactable: !view.isChosen
        onClicked: view.MovePrevious()
    }

    RoundButton {
        objectName: "nextOutfit"
        visible: view.count > 1
        x: parent.width - view.column - width
        y: parent.height * 0.41
        implicitWidth: 120
        icon: "chevron"
        interactable: !view.isChosen
        onClicked: view.MoveNext()
    }
}
