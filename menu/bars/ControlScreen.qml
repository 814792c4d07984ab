import QtQuick
import Game

ControlScreenBehaviour {
    anchors.fill: parent
    _topBarView: top
    _bottomBarView: bottom

    TopBarView {
        id: top
        anchors.horizontalCenter: parent.horizontalCenter
    }

    BottomBarView {
        id: bottom
        anchors.bottom: parent.bottom
        width: parent.width
    }
}
