import QtQuick
import Game

// A button of a popup in the colour of what it means: one amber way on, glaze where something is paid.
PopupButton {
    id: row

    property string role: "primary"
    property string kind: costs ? "glaze" : isOfSubscription ? "porcelain" : Positioner.isFirstItem ? "lamp" : "raised"

    objectName: entry
    width: parent ? parent.width : 0
    height: Theme.size.button
    _button: button

    GameButton {
        id: button
        objectName: row.role
        anchors.fill: parent
        kind: row.kind
        text: row.title
        icon: row.leftIcon || row.rightIcon
        iconAfter: row.leftIcon === "" && row.rightIcon !== ""
        price: row.currencyText
        priceIcon: row.currencyIcon
    }
}
