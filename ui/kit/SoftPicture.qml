import QtQuick
import Platform

// A picture so far out of focus that little more than its light is left. Each layer is twice as fine as the one within:
// enlarged in one step it would show its pixels. They are drawn once. Without a graphics card there is only one, for
// those within others would never be drawn.
Item {
    id: soft

    property alias image: picture.image
    property Item film // that plays before the picture, if one does
    property size grain: Qt.size(32, 18) // what is left of it; more shows more

    implicitWidth: picture.implicitWidth

    component Layer: Item {
        property int fineness: 1

        anchors.fill: parent
        layer.enabled: soft.visible && (fineness === 4 || GraphicsInfo.api !== GraphicsInfo.Software)
        layer.smooth: true
        layer.textureSize: Qt.size(soft.grain.width * fineness, soft.grain.height * fineness)
    }

    Layer {
        fineness: 8

        Layer {
            fineness: 4

            Layer {
                fineness: 2

                Layer {
                    Picture {
                        id: picture
                        anchors.fill: parent
                        fillMode: Picture.Crop
                        fitsWindow: true
                        mipmap: true
                    }

                    ShaderEffectSource {
                        readonly property real seen: soft.film ? soft.film.width * height / Math.max(1, width) : 0

                        anchors.fill: parent
                        visible: soft.film !== null && soft.film.visible
                        opacity: soft.film ? soft.film.opacity : 0
                        sourceItem: soft.visible ? soft.film : null
                        sourceRect: soft.film ? Qt.rect(0, (soft.film.height - seen) / 2, soft.film.width, seen) : Qt.rect(0, 0, 0, 0)
                        textureSize: Qt.size(8 * soft.grain.width, 8 * soft.grain.height)
                        mipmap: true
                    }
                }
            }
        }
    }
}
