#include "devserver/GameServer.h"
