import Game

ReplicaWidget {
    objectName: "line of story 42"
}
