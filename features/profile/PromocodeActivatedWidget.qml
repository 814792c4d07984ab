import QtQuick
import Platform
import Game

PromocodeActivatedWidgetBehaviour {
    id: widget

    objectName: "PromocodeActivatedWidget"
    anchors.fill: parent
    _bodyCanvasGroup: stage.body
    _blackoutCanvasGroup: stage.blackout
    _bodyRectTransform: stage.box

    PopupStage {
        id: stage
        title: Localisation.text("PromoCode.Gift")
        textRows: Row {
            anchors.horizontalCenter: parent ? parent.horizontalCenter : undefined
            spacing: 48

            Repeater {
                model: widget.gifts

                Column {
                    id: gift

                    required property var modelData

                    spacing: 18
                    opacity: modelData.amount > 0 ? 1 : 0.4

                    Saucer {
                        implicitWidth: 200
                        icon: gift.modelData.icon
                    }

                    GameText {
                        id: figure

                        property real shown: 0

                        anchors.horizontalCenter: parent.horizontalCenter
                        text: Theme.figure(shown)
                        look: Theme.type.figure
                        size: 60

                        NumberAnimation on shown {
                            to: gift.modelData.amount
                            duration: Theme.motion.count.ms
                            easing.type: Theme.motion.count.easing
                        }
                    }
                }
            }
        }
        buttonRows: GameButton {
            objectName: "take"
            BackKey.presses: true
            width: parent ? parent.width : 0
            kind: "lamp"
            text: Localisation.text("PromoCode.Take")
            onClicked: widget.Close()
        }
    }
}
