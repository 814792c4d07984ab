import QtQuick
import Game

// The gap between a line and its answers. A fuse burns there when the time to answer is limited.
Item {
    id: gap

    property bool hasAnswers
    property bool isTimed
    property real timePassed

    height: isTimed ? 58 : hasAnswers ? 24 : 0

    Fuse {
        objectName: "fuse"
        visible: gap.isTimed
        anchors.centerIn: parent
        value: 1 - gap.timePassed
    }
}
