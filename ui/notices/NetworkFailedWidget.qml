import QtQuick
import Game

NetworkFailedWidgetBehaviour {
    id: widget
    anchors.fill: parent
    _button: copy
    _popupContainer: toasts

    Notice {
        failed: true
        title: Localisation.text("NetworkFailed.Header")
        text: Localisation.text("NetworkErrorWidget.Description")
        onClosed: widget.Close()
        buttons: GameButton {
            id: copy
            objectName: "copy"
            width: parent.width
            icon: "copy"
            text: Localisation.text("CopyUID")
        }
    }

    Item {
        id: toasts
        anchors.fill: parent
    }
}
