import QtQuick
import Platform
import Game

// Three columns of cards; all prices of a row stand in one line.
OutfitCollectionViewBehaviour {
    id: collection

    property bool isSold: true
    readonly property real rowGap: isSold ? 36 : 24

    property var rows: []
    readonly property real cardWidth: 312
    readonly property int columns: 3
    readonly property real headingHeight: 90 // new cards have a mark above them, which needs room

    onChanged: rows = layOut() // no binding: each name would lay it out anew

    // Tells where each row lies. A row without cards is a heading.
    function layOut() {
        const rows = [];
        let y = 0;
        for (let section = 0; section < sections.length; ++section) {
            const cards = sections[section];
            rows.push({
                y: y,
                height: headingHeight,
                section: section,
                cards: [],
                lines: 0
            });
            y += headingHeight;
            for (let first = 0; first < cards.length; first += columns) {
                const row = cards.slice(first, first + columns);
                const lines = row.some(card => metrics.advanceWidth(card.name) > cardWidth - 3) ? 2 : 1;
                const height = 415 + 37 * lines + (isSold ? 75 : 0);
                rows.push({
                    y: y,
                    height: height,
                    section: section,
                    cards: row,
                    first: first,
                    lines: lines
                });
                y += height + rowGap;
            }
            y += Theme.space.l - rowGap;
        }
        return rows;
    }

    implicitWidth: columns * cardWidth + (columns - 1) * 24
    implicitHeight: rows.length > 0 ? rows[rows.length - 1].y + rows[rows.length - 1].height : 0

    FontMetrics {
        id: metrics
        font.family: Theme.type.caption.family
        font.weight: Theme.type.caption.weight
        font.pixelSize: 30
    }

    Repeater {
        model: collection.rows.length

        Loader {
            id: place

            required property int index
            readonly property var row: collection.rows[index] || null

            y: row ? row.y : 0
            active: row !== null && row.y < collection.seenTo && row.y + row.height > collection.seenFrom
            sourceComponent: row !== null && row.cards.length > 0 ? cards : heading

            Component {
                id: heading

                GameText {
                    width: collection.width
                    text: collection.labels[place.row?.section] ?? "" // rows and labels change one after the other
                    look: Theme.type.heading
                    wrapMode: Text.NoWrap
                    elide: Text.ElideRight
                }
            }

            Component {
                id: cards

                Row {
                    spacing: 24

                    Repeater {
                        model: place.row ? place.row.cards.length : 0

                        OutfitItemView {
                            required property int index

                            objectName: "outfit" + place.row.section + "_" + (place.row.first + index)
                            card: place.row.cards[index]
                            isSold: collection.isSold
                            lines: place.row.lines
                        }
                    }
                }
            }
        }
    }
}
