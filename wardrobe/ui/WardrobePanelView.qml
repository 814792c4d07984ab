import QtQuick
import Platform
import Game

// It lies at the window's lower edge and can be pushed down, out of the way of the figure.
WardrobePanelViewBehaviour {
    id: panel

    property bool isDown: false
    readonly property bool hasTabs: tabs.length > 1
    readonly property real travel: 350 + (hasTabs ? 172 : 0)
    property real shift: isDown ? travel : 0
    readonly property real openness: 1 - shift / travel
    readonly property bool isSliding: sliding.running

    // By WardrobeButtonType.
    readonly property var kinds: [
        {
            icon: "appearance",
            text: Localisation.text("Wardrobe.Appearances")
        },
        {
            icon: "costume",
            text: Localisation.text("Wardrobe.Costumes")
        },
        {
            icon: "hair",
            text: Localisation.text("Wardrobe.Hairs")
        },
        {
            icon: "accessory",
            text: Localisation.text("Wardrobe.Accessories")
        },
        {
            icon: "makeup",
            text: Localisation.text("Wardrobe.Makeup")
        }
    ]
    // By WardrobeOffer.
    readonly property var offers: [
        {
            kind: "raised",
            text: Localisation.text("Wardrobe.Wear")
        },
        {
            kind: "lamp",
            text: Localisation.text("Wardrobe.Wear")
        },
        {
            kind: "glaze",
            text: Localisation.text("Wardrobe.Wear")
        },
        {
            kind: "berry",
            text: Localisation.text("RedirectToShopPopup.Button")
        },
        {
            kind: "porcelain",
            icon: "crown",
            text: Localisation.text("Wardrobe.FreeInStore")
        },
        {
            kind: "porcelain",
            icon: "crown",
            text: Localisation.text("Wardrobe.WithSubscription")
        },
        {
            kind: "raised",
            text: Localisation.text("RedirectToWheelPopup.Button")
        },
        {
            kind: "berry",
            gone: true,
            text: Localisation.text("RedirectToShopPopup.Button")
        }
    ]
    readonly property bool isThere: offer !== 0

    function push() {
        if (!isSliding)
            isDown = !isDown;
    }

    implicitWidth: Theme.frame.maxContent
    implicitHeight: hasTabs ? 640 : 468

    Behavior on shift {
        SmoothedAnimation {
            id: sliding
            velocity: 750
        }
    }

    SafeEdges {
        id: edges
    }

    Surface {
        width: parent.width
        height: parent.height + panel.shift + Theme.radius.popup + edges.below
        radius: Theme.radius.popup
        look: Theme.surface.glass
        solid: true
    }

    // While the panel is pushed down, its contents fade before the window's edge would cut them off.
    CanvasGroup {
        anchors.fill: parent
        opacity: Math.min(1, 1.5 * panel.openness)
        interactable: !panel.isDown

        Row {
            id: tabBar
            visible: panel.hasTabs
            x: Theme.frame.margin
            y: 57
            spacing: 12

            Repeater {
                model: panel.tabs

                Surface {
                    required property int modelData
                    readonly property bool isOffered: panel.offered.indexOf(modelData) >= 0

                    width: (panel.width - 2 * Theme.frame.margin + tabBar.spacing) / panel.tabs.length - tabBar.spacing
                    height: 126
                    radius: Theme.radius.card - 6
                    opacity: isOffered ? 1 : 0.5
                    look: Theme.surface.sunk

                    TabButton {
                        objectName: "tab" + parent.modelData
                        anchors.fill: parent
                        opacity: 1
                        icon: panel.kinds[parent.modelData].icon
                        text: panel.kinds[parent.modelData].text
                        interactable: parent.isOffered
                        current: parent.modelData === panel.currentTab
                        onClicked: panel.selectTab(parent.modelData)
                    }
                }
            }
        }

        Item {
            id: piece
            anchors {
                bottom: buttons.top
                bottomMargin: 54
            }
            x: Theme.frame.margin
            width: parent.width - 2 * x
            height: 120

            RoundButton {
                objectName: "previousItem"
                visible: panel.hasArrows
                implicitWidth: 120
                icon: "chevron"
                iconRotation: 180
                onClicked: panel.previous()
            }

            Column {
                anchors.centerIn: parent
                width: parent.width - 2 * (120 + 24)
                spacing: 12

                Glyph {
                    visible: !panel.isThere
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: 72
                    height: width
                    name: "wardrobe"
                    color: Theme.colour.dust
                }

                GameText {
                    objectName: "itemName"
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: panel.isThere ? panel.name : Localisation.text("Wardrobe.Empty")
                    look: panel.isThere ? Theme.type.title : Theme.type.body
                    size: panel.isThere ? 54 : 0
                    color: panel.isThere ? Theme.colour.cream : Theme.colour.milk
                    maximumLineCount: 2
                    elide: Text.ElideRight
                }

                Row {
                    visible: panel.isThere
                    anchors.horizontalCenter: parent.horizontalCenter
                    height: 45
                    spacing: 12

                    Chip {
                        visible: panel.isCanonical
                        marked: true
                        icon: "bookmark"
                        text: Localisation.text("Wardrobe.Canon")
                    }

                    Glyph {
                        anchors.verticalCenter: parent.verticalCenter
                        visible: panel.isWorn
                        width: 36
                        height: width
                        name: "check"
                        color: Theme.colour.lamp
                    }

                    GameText {
                        anchors.verticalCenter: parent.verticalCenter
                        visible: text !== ""
                        text: panel.isWorn ? Localisation.text("Wardrobe.Worn") : panel.isOwned ? Localisation.text("Wardrobe.Yours") : panel.offer === 1 ? "" : Localisation.text("Wardrobe.NotYetYours")
                        size: 32
                        color: panel.isWorn ? Theme.colour.lamp : Theme.colour.milk
                    }
                }
            }

            RoundButton {
                objectName: "nextItem"
                visible: panel.hasArrows
                anchors.right: parent.right
                implicitWidth: 120
                icon: "chevron"
                onClicked: panel.next()
            }
        }

        Item {
            id: buttons
            anchors {
                bottom: parent.bottom
                bottomMargin: 82
            }
            x: Theme.frame.margin
            width: parent.width - 2 * x
            height: 144

            GameButton {
                readonly property var look: panel.offers[panel.offer]

                objectName: "wear"
                width: parent.width - (filter.visible ? filter.width + 24 : 0)
                height: parent.height
                interactable: panel.isThere
                kind: look.kind
                icon: look.icon ?? ""
                text: look.text
                unlit: look.gone ?? false
                price: panel.price > 0 ? Theme.figure(panel.price) : ""
                priceIcon: panel.priceIcon
                costs: price !== "" || panel.offer === 6
                strucken: panel.isStruckThrough
                cost: panel.offer === 2 && !strucken ? price + priceIcon : ""
                thing: panel.thing
                meaning: Button.Answer
                onClicked: panel.confirm()
            }

            RoundButton {
                id: filter
                objectName: "filter"
                visible: panel.hasFilter
                anchors.right: parent.right
                implicitWidth: parent.height
                icon: "filter"
                iconColour: panel.isFiltered ? Theme.colour.lamp : Theme.colour.cream
                onClicked: panel.toggleFilter()
            }
        }
    }

    Button {
        id: handle
        objectName: "handle"
        anchors.horizontalCenter: parent.horizontalCenter
        y: -33
        width: 132
        height: 66
        onClicked: panel.push()

        PressBody {
            pressed: handle.pressed

            Surface {
                anchors.fill: parent
                radius: height / 2
                look: handle.pressed ? Theme.surface.raised.pressed() : Theme.surface.raised
            }

            Glyph {
                anchors.centerIn: parent
                width: 45
                height: width
                name: "chevron"
                rotation: panel.isDown ? -90 : 90

                Behavior on rotation {
                    NumberAnimation {
                        duration: 500
                        easing.type: Theme.motion.slide.easing
                    }
                }
            }
        }
    }
}
