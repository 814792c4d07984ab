import QtQuick
import Platform
import Game

BaseInfoPopupWidgetBehaviour {
    id: popup

    property alias box: box

    objectName: "popup"
    anchors.fill: parent
    _bodyCanvasGroup: body
    _blackoutCanvasGroup: blackout
    _bodyTransform: box
    _buttonsRoot: box.buttons
    _contentRoot: box.texts
    _title: title
    _primaryButton: Component {
        PopupGameButton {}
    }
    _currencyButton: Component {
        PopupGameButton {
            role: "currency"
        }
    }
    _secondaryButton: Component {
        PopupGameButton {
            role: "secondary"
            kind: isInstead ? "lamp" : "raised"
        }
    }
    _content: Component {
        PopupText {}
    }
    _smallContent: smallText
    _uidContent: smallText
    _scrollContent: Component {
        PopupScrollText {}
    }

    Component {
        id: smallText

        PopupText {
            words.size: 28
            words.color: Theme.colour.dust
        }
    }

    CanvasGroup {
        id: blackout
        anchors.fill: parent

        Veil {
            anchors.fill: parent
        }
    }

    CanvasGroup {
        id: body
        anchors.fill: parent

        PopupBox {
            id: box
            failed: popup.hasErrorTitle
            closable: popup.hasTopCloseButton
            onClosed: popup.Close()

            PopupContent {
                id: title
                _text: box.title
            }
        }
    }
}
