import Game

SimpleLoadingScreenContainerBehaviour {
    anchors.fill: parent
    _loadingScreen: loading

    SimpleLoadingScreen {
        id: loading
    }
}
