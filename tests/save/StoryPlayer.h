/*
 * Gives a test the game's services with the slots of one story already loaded. End() drops the
 * player but keeps the server and the device folder, so End(), Begin() and LoadSlots() in this
 * order play a restart of the game.
 */
#pragma once

#include "devserver/GameServer.h"
#include "platform/Log.h"
#include "reader/StoryReading.h"
#include "save/ISlotsService.h"
#include "tests/support/Await.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace Code::inline SaveTests {

// A player of the first story, with the game's real services and a server of their own.
struct StoryPlayer : testing::Test
{
    static constexpr int Story = 1;

    FrameLoop loop;
    GameServer server;
    QTemporaryDir device;
    std::optional<StoryReading> player;

    StoryPlayer()
    {
        Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG"));
        qputenv("XDG_DATA_HOME", device.path().toUtf8());
        Begin();
        LoadSlots();
    }
    ~StoryPlayer() override
    {
        End();
        Log::SetPrinting(true);
    }
    void Begin()
    {
        player.emplace(StoryReading::Options{
            .addresses = {server.Url(), {}, {}, {}, {server.ContentUrl()}}, .preferences = device.filePath("player")});
        Await(player->Enter(), server);
    }
    void LoadSlots() { Await(Slots().LoadSlotsAsync(Story, SlotsLoadingMode::Default), server); }
    void End()
    {
        player.reset();
        // The server goes on for ten seconds without the player, so what was still on its way can
        // arrive.
        Await(Delay(10s), server);
    }
    template <class T>
    T& Get()
    {
        return player->Services().Get<T>();
    }
    ISlotsService& Slots() { return Get<ISlotsService>(); }
};

} // namespace Code::inline SaveTests
