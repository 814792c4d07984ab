import QtQuick
import Platform
import Game

ProgressTransferBehaviour {
    id: transfer

    property string guest // who gives way to the profile that comes; empty: nobody loses anything

    readonly property bool asks: shown === 1
    readonly property var titles: ({
            1: "Settings.Transfer",
            4: "Settings.Success.Exclamation",
            7: "DeviceFull.Header",
            8: "Purchase.Late.Header"
        })
    readonly property var outcomes: ["", "ProgressTransfer.Description", "ProgressTransfer.NotExist", "ProgressTransfer.Passed", "ProgressTransfer.Success", "ProgressTransfer.Failed", "ProgressTransfer.Own", "ProgressTransfer.NoRoom", "ProgressTransfer.Late"]

    signal copied

    anchors.fill: parent
    onShownChanged: if (asks)
        uid.clear()

    CanvasGroup {
        objectName: "ProgressTransfer"
        anchors.fill: parent
        visible: transfer.shown !== 0

        Veil {
            anchors.fill: parent
        }

        Panel {
            anchors.centerIn: parent
            width: 888
            height: rows.height + 120
            radius: Theme.radius.popup

            Column {
                id: rows
                x: 60
                y: 66
                width: parent.width - 2 * x
                spacing: 36

                GameText {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: Localisation.text(transfer.titles[transfer.shown] ?? "Settings.Error.Exclamation")
                    look: Theme.type.title
                }

                BalancedText {
                    text: transfer.shown !== 0 ? Localisation.text(transfer.outcomes[transfer.shown]) : ""
                    size: 38
                    color: Theme.colour.milk
                }

                BalancedText {
                    objectName: "guestLeftBehind"
                    visible: transfer.asks && transfer.guest !== ""
                    text: Localisation.text("ProgressTransfer.Guest", transfer.guest)
                    size: 38
                    color: Theme.colour.milk
                }

                GameButton {
                    objectName: "copyGuest"
                    visible: transfer.asks && transfer.guest !== ""
                    width: parent.width
                    icon: "copy"
                    text: Localisation.text("CopyUID")
                    onClicked: transfer.copied()
                }

                TextField {
                    id: uid
                    objectName: "transferUid"
                    visible: transfer.asks
                    width: parent.width
                    hint: Localisation.text("ProgressTransfer.Field")
                    AboveKeyboard.button: wayOut
                    input.inputMethodHints: Qt.ImhNoAutoUppercase
                    onAccepted: transfer.confirm(typed)
                }

                GameButton {
                    objectName: "transferConfirm"
                    visible: transfer.asks
                    width: parent.width
                    kind: "lamp"
                    text: Localisation.text("ProgressTransfer.Confirm")
                    busy: transfer.isBusy
                    interactable: !transfer.isBusy
                    onClicked: transfer.confirm(uid.typed)
                }

                GameButton {
                    id: wayOut
                    objectName: "transferClose"
                    BackKey.presses: true
                    width: parent.width
                    interactable: !transfer.isBusy
                    text: Localisation.text(transfer.asks ? "Rating.Back" : "Button.Close")
                    onClicked: transfer.close()
                }
            }
        }
    }
}
