import QtQuick
import Platform
import Game

FortuneRewardWidgetBehaviour {
    id: reward

    property real hub: height * 0.36 // the middle of the disc, on which a saucer is served
    property real discScale: 1 // the disc is smaller in low windows, and the saucer with it
    readonly property bool hasPerson: outfits.count > 0
    readonly property int fade: 400

    anchors.fill: parent
    _outfitView: outfits
    onGiven: {
        counting.restart();
        if (!hasPerson)
            coming.restart();
    }

    CanvasGroup {
        id: stage
        objectName: "FortuneRewardWidget"
        anchors.fill: parent
        opacity: reward.shown ? 1 : 0
        interactable: reward.shown
        blocksTaps: reward.shown
        covers: true

        Behavior on opacity {
            NumberAnimation {
                duration: reward.fade
                easing.type: Theme.motion.fade.easing
            }
        }

        FortuneOutfitView {
            id: outfits
            visible: reward.hasPerson
            isChosen: reward.taken
        }

        Saucer {
            visible: !reward.hasPerson
            anchors.horizontalCenter: parent.horizontalCenter
            y: reward.hub - height / 2
            implicitWidth: 360
            scale: reward.discScale

            Glyph {
                id: glyph
                objectName: "prize"
                anchors.centerIn: parent
                width: 264
                height: width
                name: reward.icon

                SequentialAnimation {
                    id: coming

                    PropertyAction {
                        target: glyph
                        property: "scale"
                        value: 0.6
                    }
                    PropertyAction {
                        target: glyph
                        property: "rotation"
                        value: 0
                    }
                    PauseAnimation {
                        duration: stage.opacity < 1 ? reward.fade : 0 // until the panel is there
                    }
                    ParallelAnimation {
                        NumberAnimation {
                            target: glyph
                            property: "scale"
                            to: 1
                            duration: 600
                            easing.type: Easing.OutElastic
                        }
                        NumberAnimation {
                            target: glyph
                            property: "rotation"
                            to: 5
                            duration: 600
                            easing.type: Easing.OutElastic
                        }
                    }
                }
            }
        }

        GameText {
            id: amount

            property real shown: reward.amount

            objectName: "rewardAmount"
            visible: !reward.hasPerson && reward.amount > 0
            anchors.horizontalCenter: parent.horizontalCenter
            y: reward.hub + 321 * reward.discScale - height / 2
            text: "+" + Theme.figure(shown)
            look: Theme.type.figure
            size: 156

            NumberAnimation {
                id: counting
                target: amount
                property: "shown"
                from: 0
                to: reward.amount
                duration: Theme.motion.count.ms
                easing.type: Theme.motion.count.easing
            }
        }

        RoundButton {
            objectName: "closeReward"
            BackKey.presses: true
            visible: reward.canClose
            x: outfits.column
            y: 78
            icon: "close"
            onClicked: reward.CloseAll()
        }

        GameButton {
            objectName: "takeReward"
            visible: stage.opacity > 0
            BackKey.presses: !reward.hasChoice
            anchors {
                horizontalCenter: parent.horizontalCenter
                bottom: parent.bottom
                bottomMargin: 96
            }
            width: Theme.frame.maxContent - 2 * Theme.frame.margin
            height: 150
            kind: "lamp"
            answers: reward.hasChoice // the thumb must rest first: whoever takes prize after prize hasn't chosen yet
            text: Localisation.text("FortuneWheel.Take")
            busy: reward.taken && stage.opacity > 0 // no sign of waiting runs where nobody can see it
            interactable: !reward.taken
            onClicked: reward.Get()

            SeenFirst {}
        }
    }
}
