import QtQuick
import Platform
import Game

// The short notices of the tram's story, for both kinds: with an icon and without.
StaticPopupSystemBehaviour {
    id: notice

    objectName: "toast"
    anchors.horizontalCenter: parent ? parent.horizontalCenter : undefined
    width: 984
    height: sign.height
    _canvasGroup: group

    CanvasGroup {
        id: group
        anchors.fill: parent

        Surface {
            id: sign
            width: parent.width
            height: sizes.height + 60
            radius: Theme.radius.chip
            look: Theme.surface.tram

            Saucer {
                id: saucer
                visible: face.implicitWidth > 0
                x: 12
                anchors.verticalCenter: parent.verticalCenter
                implicitWidth: 90

                Picture {
                    id: face
                    anchors.fill: parent
                    anchors.margins: 12
                    image: notice.icon
                    fillMode: Picture.Fit
                }
            }

            Column {
                id: sizes
                x: 126
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width - 2 * x

                Repeater {
                    model: [54, 99, 144]

                    PopupContainerOption {
                        required property int modelData

                        width: sizes.width
                        height: words.height
                        _text: words
                        _isMaxSize: modelData === 144

                        RevealedText {
                            id: words
                            width: parent.width
                            height: Math.max(parent.modelData, implicitHeight)
                            look: Theme.type.label
                            size: 36
                            color: Theme.colour.cream
                            alignment: Qt.AlignHCenter
                            // Colours the points that were gained or lost.
                            onChanged: text = text.replace(/([+-])(\d+)$/, (gain, sign, points) => {
                                const isLost = sign === "-";
                                return `<color=${isLost ? Theme.colour.coral : Theme.colour.mint}>${isLost ? "−" : "+"}${points}</color>`;
                            })
                        }
                    }
                }
            }
        }
    }
}
