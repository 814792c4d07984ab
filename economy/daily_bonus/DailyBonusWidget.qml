import QtQuick
import Platform
import Game

DailyBonusWidgetBehaviour {
    id: widget

    objectName: "DailyBonusWidget"
    anchors.fill: parent
    _bodyCanvasGroup: page.body
    _blackoutCanvasGroup: page.blackout
    _bodyRectTransform: page.box
    _scroll: scroll

    PopupPage {
        id: page
        panelHeight: 1434
        onClosed: widget.leave()

        Row {
            readonly property var words: Localisation.text("DailyReward.Widget.Day").replace(" ", "\u00a0").split("{0}")

            anchors.horizontalCenter: parent.horizontalCenter
            y: 48

            GameText {
                id: word
                text: parent.words[0]
                look: Theme.type.display
            }

            // The reading font's 1 looks like a letter.
            GameText {
                y: word.baselineOffset - baselineOffset
                objectName: "day" + widget.day
                text: widget.day
                look: Theme.type.figure
                size: 78
            }

            GameText {
                text: parent.words[1]
                look: Theme.type.display
            }
        }

        GameText {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 174
            text: Localisation.text("DailyBonusWidget.Description")
            size: 36
            color: Theme.colour.milk
        }

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 255
            spacing: 60

            Repeater {
                model: widget.total

                Row {
                    required property var modelData

                    spacing: 18

                    Saucer {
                        implicitWidth: 108
                        icon: parent.modelData.icon
                    }

                    GameText {
                        anchors.verticalCenter: parent.verticalCenter
                        text: Theme.figure(parent.modelData.amount)
                        look: Theme.type.figure
                        size: 54
                    }
                }
            }
        }

        GameText {
            x: Theme.frame.margin
            y: 396
            text: Localisation.text("DailyBonusWidget.Entry.Label.Free")
            look: Theme.type.label
            color: Theme.colour.milk
        }

        Row {
            x: Theme.frame.margin
            y: 780
            spacing: 15

            Glyph {
                id: premium
                anchors.verticalCenter: parent.verticalCenter
                width: 42
                height: width
            }
            IconInstaller {
                _image: premium
                _iconType: "Subscription"
            }

            GameText {
                text: Localisation.text("DailyBonusWidget.Entry.Label.Premium")
                look: Theme.type.label
            }
        }

        DragArea {
            id: calendar
            objectName: "calendar"
            x: 3
            y: 420
            width: parent.width - 2 * x
            height: 750
            clip: true

            DailyRewardScrollController {
                id: scroll
                _dragArea: calendar
            }

            DailyRewardScrollView {
                y: 27
                width: parent.width
                position: scroll.position
                step: scroll.step
                days: widget.freeDays
                today: widget.day - 1
                claimed: widget.isFreeClaimed
            }

            DailyRewardScrollView {
                y: 423
                width: parent.width
                position: scroll.position
                step: scroll.step
                days: widget.premiumDays
                today: widget.day - 1
                claimed: widget.isClaimed
                premium: true
                locked: !widget.hasPremium
                onClicked: widget.claimPremium()
            }
        }

        GameButton {
            objectName: "takeGift"
            x: Theme.frame.margin
            y: 1188
            width: parent.width - 2 * x
            height: 144
            kind: "lamp"
            icon: widget.isClaimed ? "check" : widget.hasPremium ? "crown" : ""
            text: Localisation.text(widget.isClaimed ? "DailyBonusWidget.Taken" : "PromoCode.Take")
            interactable: !widget.isClaimed
            onClicked: widget.claim()
        }

        GameText {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 1356
            text: Localisation.text("DailyBonusWidget.NextDay").replace("{0}", widget.untilNextDay)
            look: Theme.type.label
            size: 30
            color: Theme.colour.milk
        }
    }
}
