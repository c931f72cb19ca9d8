/*
 * Checks that player values, observed values, the game clock and timers hold up across simulated
 * program runs. Start builds a stage and points the data folder at the test's own temporary
 * folder, so a second Start in one test finds what the first left on disk. The file is inspected
 * after a pause or after the stage is disposed, the two moments by which values must have been
 * written. Folder and clock source are static, and xUnit runs tests of one collection one after
 * another.
 */
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Foundation;

[Collection("stage")]
public class PlayerDataTests : IDisposable
{
    readonly TempFolder folder = new();
    public void Dispose() => folder.Dispose();

    StageFixture Start()
    {
        var stage = new StageFixture();
        Platform.DataFolder = folder.Path;
        return stage;
    }

    /// <summary>
    /// The method's own name hides System.IO.File inside this class, hence the full name.
    /// </summary>
    string File(string player) => System.IO.File.ReadAllText(folder["userData/CPlayerPrefs/" + player + ".txt"]);

    [Fact]
    public void ThePlayersFileIsWrittenAndReadBack()
    {
        using (StageFixture stage = Start())
        {
            Assert.Equal(7, CPlayerPrefs.GetLong("a", 7));
            Assert.True(CPlayerPrefs.isNewDevice);
            CPlayerPrefs.SetLong("a", 5);
            CPlayerPrefs.SetLong("b", -1);
            CPlayerPrefs.SetDouble("t", 2.5);
            CPlayerPrefs.SetString("n", "x");
            stage.Loop.Pause(true);
            // Two █ part the sections: whole numbers, doubles, strings.
            Assert.Equal("a➜5▌\r\nb➜-1▌\r\n█t➜2.5▌\r\n█n➜x▌", File("defData"));
            CPlayerPrefs.SetPlayerId("12");
            Assert.False(CPlayerPrefs.HasKey("a"));
            Assert.Equal(CBaseInfo.GetLocalId(EAppOpenType.e02_newInstall), CBaseInfo.GetLocalId(EAppOpenType.e01_open));
            CPlayerPrefs.SetDouble("t", 1234567.891);
        }
        // Nothing paused this player, so ending the stage wrote the file. Empty sections keep
        // their █.
        Assert.Equal("█t➜1234567.891▌\r\n█", File("12"));
        using (Start())
        {
            Assert.False(CPlayerPrefs.isNewDevice);
            Assert.Equal((5, -1, 2.5, "x"),
                (CPlayerPrefs.GetLong("a"), CPlayerPrefs.GetLong("b"), CPlayerPrefs.GetDouble("t"), CPlayerPrefs.GetString("n")));
            CPlayerPrefs.SetPlayerId("12");
            Assert.Equal(1234567.891, CPlayerPrefs.GetDouble("t"));
            // The second stage changed no value, so its end must not bring the folder back.
            Directory.Delete(folder["userData"], true);
        }
        Assert.False(Directory.Exists(folder["userData"]));
        CM4Data empty = new();
        empty.S_Read("██");
        Assert.Equal("██", empty.S_GetDataString());
    }

    [Fact]
    public void ObservedValuesTellTheirListeners()
    {
        using StageFixture stage = Start();
        var coins = new CLongData("coins", 5, isCanLessThanZero: false);
        List<long> heard = [];
        coins.d_ChangleEvent += heard.Add;
        coins.Value = 8;
        // Refused because of isCanLessThanZero: the value stays 8 and the listener hears nothing.
        coins.Value = -1;
        Assert.Equal([8], heard);
        // The stored 8 wins over the default 3.
        Assert.Equal(8, new CLongData("coins", 3).Value);
        var sound = new CBoolData("sound", true);
        Assert.True(sound.Value);
        CPlayerPrefs.SetLong("sound", 2);
        Assert.False(sound.Value);
    }

    [Fact]
    public void TheGameClockCountsTheTimeAway()
    {
        long boot = 1000;
        var real = CGameSystemTime.bootSeconds;
        CGameSystemTime.bootSeconds = () => boot;
        try
        {
            // Two whole seconds of play precede each absence: 2 + 3600 = 3602, then 3602 + 2 + 300
            // = 3904. In the last run the boot clock, 300, is behind the earlier 4600, so the
            // whole 300 counts as time away.
            Play(0, 0);
            boot = 4600;
            Play(3600, 3602);
            boot = 300;
            Play(300, 3904);
        }
        finally { CGameSystemTime.bootSeconds = real; }

        void Play(float away, float total)
        {
            using StageFixture stage = Start();
            Assert.Equal(away, CGameSystemTime.GetInstance.OffLineTime);
            Assert.Equal(total, CTimer.GetCurrTime(), 0.1f);
            stage.Run(2.1f);
        }
    }

    [Fact]
    public void ATimerCountsDownInSeconds()
    {
        using StageFixture stage = Start();
        List<string> texts = [];
        bool ended = false;
        var timer = new CTimer { onUpdateStringEvent = texts.Add, onEndEvent = () => ended = true };
        timer.CurrStartExecute(0, 59, true);
        stage.Run(58.5f);
        Assert.False(ended);
        stage.Run(2);
        Assert.True(ended);
        // Sixty texts from 59 down to 0; the number sits between two tags, which makes it piece 2
        // of the split.
        Assert.Equal(Enumerable.Range(0, 60).Reverse().Select(seconds => $"{seconds}"), texts.Select(text => text.Split('>', '<')[2]));
    }
}
