import QtQuick
import Platform
import Game

RatingWidgetBehaviour {
    id: widget

    objectName: "RatingWidget"
    anchors.fill: parent
    _bodyCanvasGroup: stage.body
    _blackoutCanvasGroup: stage.blackout
    _bodyRectTransform: stage.box

    PopupStage {
        id: stage
        title: Localisation.text("Rating.Header")
        textRows: [
            BalancedText {
                text: Localisation.text("Rating.Description")
                size: 38
                color: Theme.colour.milk
            },
            Row {
                anchors.horizontalCenter: parent ? parent.horizontalCenter : undefined
                spacing: 24

                Repeater {
                    model: 5

                    Button {
                        id: star

                        required property int index
                        readonly property bool lit: index < widget.stars

                        objectName: "star" + (index + 1)
                        width: 120
                        height: width
                        onClicked: widget.choose(index + 1)

                        Glyph {
                            anchors.fill: parent
                            name: star.lit ? "rate_lit" : "rate"
                            color: star.lit ? Theme.colour.lamp : Theme.colour.dust
                            scale: star.pressed ? 0.9 : 1

                            // The stars light up from left to right.
                            Behavior on color {
                                SequentialAnimation {
                                    PauseAnimation {
                                        duration: star.lit ? star.index * 45 : 0
                                    }
                                    ColorAnimation {
                                        duration: Theme.motion.fade.ms
                                    }
                                }
                            }
                        }
                    }
                }
            }
        ]
        buttonRows: [
            GameButton {
                objectName: "rate"
                width: parent ? parent.width : 0
                kind: "lamp"
                interactable: widget.stars > 0
                text: Localisation.text("Rating.Rate")
                onClicked: widget.rate()
            },
            GameButton {
                objectName: "notNow"
                BackKey.presses: true
                width: parent ? parent.width : 0
                text: Localisation.text("Rating.Back")
                onClicked: widget.Close()
            }
        ]
    }
}
