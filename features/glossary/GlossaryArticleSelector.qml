import QtQuick
import Platform
import Game

GlossaryArticleSelectorBehaviour {
    id: selector

    readonly property real distance: 417 // from one picture to the next

    implicitHeight: 700
    _scrollRect: area
    _itemDistance: distance

    DragArea {
        id: area
        objectName: "articles"
        anchors.fill: parent

        Repeater {
            model: selector.items

            Loader {
                id: card

                required property int index
                required property var modelData
                readonly property bool chosen: index === selector.current

                width: 306
                height: 420
                x: selector.width / 2 - width / 2 + (index + 0.5 - selector.position * selector.items.length) * selector.distance
                y: 315 - height / 2
                z: chosen ? 1 : 0
                active: modelData.isNear
                sourceComponent: Button {
                    onClicked: selector.select(card.index)

                    Item {
                        id: art

                        anchors.fill: parent
                        scale: card.chosen ? 1.5 : 1
                        opacity: card.chosen ? 1 : 0.6

                        Behavior on scale {
                            NumberAnimation {
                                duration: 500
                                easing.type: card.chosen ? Easing.OutBack : Easing.OutCubic
                            }
                        }
                        Behavior on opacity {
                            NumberAnimation {
                                duration: 500
                            }
                        }

                        RoundedArt {
                            anchors.fill: parent
                            edge: Theme.surface.raised

                            Rectangle {
                                anchors.fill: parent
                                color: Theme.colour.night2
                            }

                            ComingPicture {
                                anchors.fill: parent
                                fillMode: Picture.Crop
                                image: card.modelData.image
                            }
                        }
                    }

                    GameText {
                        y: card.height + 21
                        width: parent.width + 60
                        x: -30
                        horizontalAlignment: Text.AlignHCenter
                        text: card.modelData.title
                        look: Theme.type.caption
                        color: Theme.colour.milk
                        wrapMode: Text.NoWrap
                        elide: Text.ElideRight
                        opacity: card.chosen ? 0 : 1

                        Behavior on opacity {
                            NumberAnimation {
                                duration: Theme.motion.fade.ms
                            }
                        }
                    }
                }
            }
        }
    }
}
