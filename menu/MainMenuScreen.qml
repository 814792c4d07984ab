import QtQuick
import Platform
import Game

MainMenuScreenBehaviour {
    objectName: "MainMenuScreen"
    anchors.fill: parent
    name: UIScreen.MainMenu
    _catalogScreen: catalog
    _categoryScreen: categories
    _controlScreen: control

    CanvasGroup {
        anchors.fill: parent

        Ground {
            id: ground
            anchors.fill: parent
        }

        CategoryScreen {
            id: categories
            anchors.fill: parent
            bottomMargin: 222 + Theme.space.l
        }

        SafeEdges {
            id: edges
        }

        // What is scrolled up sinks into the night above.
        Rectangle {
            y: -edges.above
            width: parent.width
            height: 252 + edges.above
            opacity: Math.min(1, categories.scrolled / height)
            gradient: Gradient {
                GradientStop {
                    position: 0.6
                    color: ground.upper
                }
                GradientStop {
                    position: 1
                    color: Theme.faded(ground.upper, 0)
                }
            }
        }

        CatalogScreen {
            id: catalog
            anchors.fill: parent
        }

        ControlScreen {
            id: control
            name: UIScreen.MainMenu
        }

        MenuCheatsScreen {
            anchors.fill: parent
        }
    }
}
