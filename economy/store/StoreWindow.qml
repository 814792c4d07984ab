import QtQuick
import Platform
import Game

// The store's shop window, for whichever screen shows it.
CanvasGroup {
    id: store

    property int tab
    property bool isInsideStory
    property bool hasBanner
    property bool hasWebShop
    property bool isAway
    property bool wasAway // since the tab was opened
    readonly property alias tabs: tabs
    readonly property alias banner: banner
    readonly property alias others: others

    readonly property bool takesMoney: tab !== 8 // outfits cost the game's own currency
    readonly property bool isClosed: isAway && takesMoney

    readonly property real margin: Math.max(0, (width - Theme.frame.maxContent) / 2) + Theme.frame.margin
    readonly property real head: 372
    readonly property var packs: ({
            0: [pack("coffee_3", "coffee", 3, 1), pack("coffee_10", "coffee", 10, 2, "more"), pack("coffee_30", "coffee", 30, 3, "more")],
            2: [pack("donuts_30", "donut", 30, 1), pack("donuts_90", "donut", 90, 2, "more"), pack("donuts_200", "donut", 200, 3, "more"), pack("donuts_450", "donut", 450, 5), pack("donuts_1000", "donut", 1000, 6), pack("donuts_2500", "donut", 2500, 10, "good")],
            9: [pack("stars_20", "star", 20, 1), pack("stars_60", "star", 60, 2, "more"), pack("stars_150", "star", 150, 3, "more")]
        })[store.tab] || []
    property var shelf: [] // those that are shown, the smallest first

    function pack(id, icon, amount, pieces, praise) {
        return {
            id: id,
            icon: icon,
            amount: amount,
            pieces: pieces,
            praise: praise
        };
    }

    // What a pack's chip says: that no other pack is cheaper for each piece, or how much more one gets for the same
    // money than in the smallest one.
    function praise(pack) {
        const each = other => other.cost / other.amount;
        if (!pack.modelData.praise || !pack.cost || !shelf[0]?.cost)
            return "";
        if (pack.modelData.praise === "good")
            return shelf.every(other => each(pack) <= each(other)) ? Localisation.text("Store.GoodPrice") : "";
        const more = Math.round(100 * (each(shelf[0]) / each(pack) - 1));
        return more > 0 ? Localisation.text("Store.More").replace("{0}", more) : "";
    }

    // Whether something on the tab is still on its way, as its isComing says: what stands below would jump.
    function isAnyComing(contents) {
        for (let i = 0; i < contents.length; ++i)
            if (contents[i].visible && contents[i].isComing === true)
                return true;
        return false;
    }

    function toTop() {
        list.contentY = 0;
        wasAway = isAway;
    }

    onIsAwayChanged: wasAway = wasAway || isAway

    anchors.fill: parent
    covers: true

    Ground {
        anchors.fill: parent
    }

    Flickable {
        id: list
        objectName: "goods"
        anchors.fill: parent
        contentHeight: goods.height
        boundsBehavior: Flickable.DragAndOvershootBounds

        Column {
            id: goods
            x: store.margin
            width: parent.width - 2 * x
            topPadding: store.head
            bottomPadding: (store.isInsideStory ? Theme.frame.safeBottom : 222) + Theme.space.l
            spacing: Theme.space.l

            GameText {
                visible: store.wasAway && store.takesMoney
                opacity: store.isAway ? 1 : 0 // when the prices are there, they stay where they are
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: Localisation.text("Store.Away")
                color: Theme.colour.milk
            }

            Column {
                id: others
                width: parent.width
                spacing: Theme.space.l
            }

            GameText {
                visible: store.packs.length === 0 && others.height === 0 && !store.isClosed
                width: parent.width
                topPadding: 120
                horizontalAlignment: Text.AlignHCenter
                text: Localisation.text("Store.Empty")
                look: Theme.type.read
                italic: true
                color: Theme.colour.milk
            }

            Grid {
                columns: 3
                columnSpacing: 24
                rowSpacing: 36

                Repeater {
                    model: store.packs
                    onItemAdded: (index, item) => store.shelf = store.shelf.concat(item)
                    onItemRemoved: (index, item) => store.shelf = store.shelf.filter(other => other !== item)

                    StorePack {
                        id: pack

                        required property var modelData

                        productId: modelData.id
                        icon: modelData.icon
                        pieces: modelData.pieces
                        chip: store.praise(pack)
                        softCurrency: icon === "coffee" ? modelData.amount : 0
                        hardCurrency: icon === "donut" ? modelData.amount : 0
                        trophyCurrency: icon === "star" ? modelData.amount : 0
                        closed: store.isAway
                    }
                }
            }

            // What it is for, and how it comes for nothing.
            Panel {
                visible: store.packs.length > 0 && about.text !== ""
                width: parent.width
                height: words.height + 72

                SoftCurrencyWidget {
                    id: refill
                }

                Saucer {
                    x: 36
                    anchors.verticalCenter: parent.verticalCenter
                    implicitWidth: 108
                    icon: store.tab === 0 ? "coffee" : "star"
                }

                Column {
                    id: words
                    x: 180
                    anchors.verticalCenter: parent.verticalCenter
                    width: parent.width - x - 36
                    spacing: 12

                    GameText {
                        id: about
                        width: parent.width
                        text: store.tab === 0 ? Localisation.text("Store.Coffee.About") : store.tab === 9 ? Localisation.text("Store.Stars.About") : ""
                    }

                    GameText {
                        visible: store.tab === 0 && refill.countdown !== ""
                        width: parent.width
                        text: Localisation.text("Store.Coffee.Next", refill.countdown)
                        look: Theme.type.label
                        color: Theme.colour.lamp
                    }
                }
            }

            GameButton {
                id: banner
                objectName: "webShop"
                visible: (store.hasBanner || (store.isAway && store.hasWebShop)) && !store.isAnyComing(others.children)
                width: parent.width
                kind: store.isAway ? "lamp" : "raised"
                icon: "globe"
                text: Localisation.text("Store.WebShop")
            }
        }
    }

    GroundCover {
        width: parent.width
        height: store.head - 15
        groundHeight: parent.height
        fading: height - tabs.y - tabs.height
    }

    StoreToggleButtons {
        id: tabs
        x: store.margin
        y: 216
        width: store.width - 2 * x
    }

    ControlScreen {
        visible: !store.isInsideStory
        name: UIScreen.Store
    }

    // Over a story no bar tells what the player has.
    Balances {
        visible: store.isInsideStory
        x: store.margin
        y: 78
        room: way.x - spacing - x

        SoftCurrencyWidget {
            id: coffee
            width: coffeeCounter.width
            height: coffeeCounter.height

            Counter {
                id: coffeeCounter
                interactable: false
                icon: coffee.icon
                amount: coffee.amount
                countdown: coffee.countdown
            }
        }
        HardCurrencyWidget {
            id: donuts
            width: donutCounter.width
            height: donutCounter.height

            Counter {
                id: donutCounter
                interactable: false
                icon: donuts.icon
                amount: donuts.amount
            }
        }
        TrophyCurrencyWidget {
            id: stars
            width: starCounter.width
            height: starCounter.height

            Counter {
                id: starCounter
                interactable: false
                icon: stars.icon
                amount: stars.amount
            }
        }
    }

    CloseButton {
        id: way
        objectName: "close"
        visible: store.isInsideStory
        x: store.width - store.margin - width
        y: 72
    }

    PurchaseCover {}
}
