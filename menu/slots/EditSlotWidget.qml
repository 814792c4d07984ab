import QtQuick
import Platform
import Game

EditSlotWidgetBehaviour {
    id: widget

    objectName: "EditSlotWidget"
    anchors.fill: parent
    onViewModelChanged: {
        name.text = widget.name;
        description.text = widget.description;
        name.input.forceActiveFocus();
        name.input.selectAll();
    }

    CanvasGroup {
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }

        Panel {
            anchors.centerIn: parent
            width: 888
            height: rows.height + 126
            radius: Theme.radius.popup

            Column {
                id: rows
                x: 60
                y: 66
                width: parent.width - 2 * x
                spacing: 36

                Column {
                    width: parent.width
                    spacing: 6

                    GameText {
                        width: parent.width
                        horizontalAlignment: Text.AlignHCenter
                        text: Localisation.text("EditSlotWidget.Header")
                        look: Theme.type.title
                    }

                    GameText {
                        width: parent.width
                        visible: text !== ""
                        horizontalAlignment: Text.AlignHCenter
                        text: widget.chapter
                        look: Theme.type.caption
                        size: 30
                        color: Theme.colour.lamp
                    }
                }

                TextField {
                    id: name
                    objectName: "slotName"
                    width: parent.width
                    hint: Localisation.text("EditSlotWidget.Name")
                    AboveKeyboard.button: save
                    input.maximumLength: widget.longestName
                    onAccepted: description.input.forceActiveFocus()
                }

                TextField {
                    id: description
                    objectName: "slotDescription"
                    width: parent.width
                    lines: 3
                    hint: Localisation.text("EditSlotWidget.Description")
                    AboveKeyboard.button: save
                    input.maximumLength: widget.longestDescription
                    onAccepted: save.Click()
                }

                GameButton {
                    id: save
                    objectName: "saveSlot"
                    width: parent.width
                    kind: "lamp"
                    text: Localisation.text("EditSlotWidget.Save")
                    busy: widget.isSaving
                    interactable: !busy
                    onClicked: widget.save(name.typed, description.typed)
                }
            }

            CloseButton {
                objectName: "close"
                anchors {
                    right: parent.right
                    top: parent.top
                    margins: -18
                }
            }
        }
    }
}
