/*
 * Checks what the game remembers outside of the saves: the sound and text settings, the
 * catalogue's last view and launch dates, and values that belong to one player. The first three
 * tests share one Preferences object, which plays the disk, while new services on top of it play
 * new runs. The last test needs real files and a FrameLoop, and changes the player by opening
 * another name.
 */
#include "platform/FrameLoop.h"
#include "platform/Preferences.h"
#include "save/PlayerPreferences.h"
#include "save/SaveLoad.h"
#include "save/SettingsSaverService.h"
#include "save/UserSettingsService.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Code;

namespace {

struct SettingsTest : testing::Test
{
    // Does in its constructor what the game does at a start: Construct, then Initialize.
    struct Run : SettingsSaverService
    {
        explicit Run(Preferences& preferences)
        {
            Construct(preferences);
            Initialize();
        }
    };
    Run NewRun() { return Run(preferences); }
    Preferences preferences{QString()};
};

TEST_F(SettingsTest, SettingsComeBackInTheNextRun)
{
    auto settings = NewRun();
    EXPECT_TRUE(settings.GetSavedSoundState());
    EXPECT_TRUE(settings.GetSavedProgressButtonState());
    EXPECT_EQ(settings.GetSavedReplicaFontSize(), 45);
    settings.SaveSoundState(false);
    settings.SaveReplicaFontSize(40);
    settings.SaveProgressButtonState(false);
    EXPECT_EQ(
        preferences.GetString("User_Settings"), R"({"SoundState":false,"FontSize":40,"ProgressButtonState":false})");

    // Each of these is a new run, so the values can come only from the preferences.
    EXPECT_FALSE(NewRun().GetSavedSoundState());
    EXPECT_FALSE(NewRun().GetSavedProgressButtonState());
    EXPECT_EQ(NewRun().GetSavedReplicaFontSize(), 40);
}

TEST_F(SettingsTest, SpoiltSettingsReadAsTheUsualOnes)
{
    // Cut short, the wrong kind of document, and the wrong type of a member: each gives the usual
    // size, 45, and none throws.
    for (const char* text : {"{\"Font", "[]", R"({"FontSize":"large"})"}) {
        preferences.SetString("User_Settings", text);
        EXPECT_EQ(NewRun().GetSavedReplicaFontSize(), 45) << text;
    }
}

TEST_F(SettingsTest, TheCatalogueRemembersWhatWasOpenedLast)
{
    UserSettingsService catalogue;
    catalogue.Construct(preferences);
    EXPECT_FALSE(catalogue.GetLastViewStoryId());
    EXPECT_FALSE(catalogue.IsTilesStoryViews());
    catalogue.SetLastViewStoryId(12);
    catalogue.SetMenuTypeView(false);
    EXPECT_EQ(catalogue.GetLastViewStoryId(), 12);
    EXPECT_EQ(catalogue.IsTilesStoryViews(), false);

    const QDateTime launch({2026, 12, 22}, {23, 59, 1}, Qt::UTC);
    catalogue.SetLaunchDate(12, launch);
    // Counted in steps of 100 ns from the beginning of the year 1.
    EXPECT_EQ(preferences.GetString("StoryLaunchDateTimeUtc12"), "639335807410000000");
    EXPECT_EQ(catalogue.GetLaunchData(12), launch);
    // Nothing, a trailing letter, the first moment of the year 10000, and a negative count: none
    // is a date. Spaces around a number, as below, do no harm.
    for (const char* text : {"", "12a", "3155378976000000000", "-1"}) {
        preferences.SetString("StoryLaunchDateTimeUtc12", text);
        EXPECT_FALSE(catalogue.GetLaunchData(12)) << text;
    }
    preferences.SetString("StoryLaunchDateTimeUtc12", " 639335807410000000 ");
    EXPECT_EQ(catalogue.GetLaunchData(12), launch);
}

TEST_F(SettingsTest, WhatBelongsToAPlayerIsntTheNextOnes)
{
    FrameLoop loop;
    const QTemporaryDir folder;
    // Set before the device's storage is built, so that the test writes into its own folder.
    qputenv("XDG_DATA_HOME", folder.path().toUtf8());
    AppLife life;
    LocalSaveLoad device;
    device.Construct(life);
    PlayerPreferences own;
    own.Construct(device);
    device.Open("vera");
    own.SetInt("wheel", 5);
    own.SetString("day", "22");
    own.DeleteKey("day");
    device.Open("lev");
    // The 7 is the fallback, so lev sees nothing of vera's 5.
    EXPECT_EQ(own.GetInt("wheel", 7), 7);
    device.Open("vera");
    EXPECT_EQ(own.GetInt("wheel"), 5);
    EXPECT_FALSE(own.HasKey("day"));
}

} // namespace
