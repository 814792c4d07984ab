import QtQuick
import Platform
import Game

// The way between the menu's main screens. `places` is a list of { icon, text, raised, news, closed }; a raised one is a
// round plate that stands above the edge, and breathes as long as it has news. The phone's back key presses one
// that `leadsOut`.
Surface {
    id: bar

    property var places: []
    property int current: 0

    signal chosen(int index)

    implicitWidth: Theme.frame.width
    implicitHeight: 222
    radius: 60
    look: Theme.surface.panel
    solid: true

    // Its lower corners lie below the window.
    height: implicitHeight + radius + edges.below

    SafeEdges {
        id: edges
    }

    Row {
        anchors.horizontalCenter: parent.horizontalCenter

        Repeater {
            model: bar.places.length // a button that is being pressed stays when its place has news

            Button {
                id: place

                required property int index
                readonly property var modelData: bar.places[index]
                readonly property bool current: index === bar.current
                readonly property bool raised: modelData.raised === true
                readonly property color ink: !interactable ? Theme.faded(Theme.colour.dust, 0.6) : current ? Theme.colour.lamp : modelData.news ? Theme.colour.cream : Theme.colour.milk

                width: Math.min(bar.width, Theme.frame.maxContent - 60) / bar.places.length
                height: bar.implicitHeight
                interactable: !modelData.closed
                BackKey.presses: modelData.leadsOut === true
                onClicked: bar.chosen(index)

                Surface {
                    visible: place.raised
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: -34
                    width: 132
                    height: width
                    radius: width / 2
                    look: place.interactable ? Theme.surface.raised : Theme.surface.closed

                    GoOnSign {
                        visible: place.raised && place.modelData.news === true
                        anchors.centerIn: parent
                        width: parent.width + 18
                        thickness: 0.07
                    }

                    Glyph {
                        anchors.centerIn: parent
                        width: 102
                        height: width
                        name: place.raised ? place.modelData.icon : ""
                        rotation: place.pressed ? 30 : 0
                        opacity: place.interactable ? 1 : 0.25

                        Behavior on rotation {
                            NumberAnimation {
                                duration: Theme.motion.release.ms
                                easing.type: Theme.motion.release.easing
                            }
                        }
                    }
                }

                Glyph {
                    visible: !place.raised
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: 30
                    width: 60
                    height: width
                    name: place.raised ? "" : place.modelData.icon
                    color: place.ink
                }

                GameText {
                    id: label
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: 108
                    text: place.modelData.text
                    look: Theme.type.caption
                    size: 28
                    color: !place.interactable ? Theme.colour.dust : place.current ? Theme.colour.lamp : Theme.colour.milk
                }

                Ring {
                    visible: place.current
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: label.y + 38
                    width: 15
                    height: width
                    thickness: 0.3
                    color: Theme.colour.lamp
                }
            }
        }
    }
}
