import QtQuick
import Platform
import Game

// A button of a popup in the colour of what it means: one amber way on, glaze where something is paid. What destroys
// isn't the way on; not doing it is.
PopupButton {
    id: row

    property string role: "primary"
    // The first one, unless that only copies the player's number.
    readonly property bool isCopy: entry === "CopyUID" || entry === "UIDCopied"
    readonly property bool isWayOn: !isCopy && !destroys && Positioner.index === (parent && parent.children[0].isCopy ? 1 : 0)
    readonly property bool isInstead: Positioner.index === 1 && parent.children[0].destroys === true
    readonly property string leadingIcon: leftIcon || rightIcon
    readonly property bool isCoin: costs && currencyText === "" // what is paid with lies on a saucer
    readonly property bool isGift: currencyText.startsWith("+")
    readonly property bool isOnlyOne: Positioner.isFirstItem && Positioner.isLastItem
    property string kind: costs && !isGift ? "glaze" : isOfSubscription ? "porcelain" : isWayOn ? "lamp" : "raised"

    objectName: entry
    width: parent ? parent.width : 0
    height: Theme.size.button
    _button: button

    GameButton {
        id: button
        objectName: row.role
        anchors.fill: parent
        kind: row.kind
        dangerous: row.destroys
        answers: row.role === "primary" && !row.isCopy
        BackKey.presses: row.refuses || (row.isOnlyOne && (!row.costs || row.isGift))
        text: row.title
        icon: row.isCoin ? "" : row.leadingIcon
        iconAfter: row.leftIcon === "" && row.rightIcon !== ""
        costs: row.costs
        takes: row.takes
        price: row.currencyText
        priceIcon: row.currencyIcon || row.leadingIcon
    }
}
