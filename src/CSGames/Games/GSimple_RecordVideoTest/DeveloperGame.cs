namespace CSGames;

/// <summary>A developer's tool in the shape of a game. It needs no material, and in a scene of its own it sets itself up.</summary>
public abstract class DeveloperGame : LittleGameBase
{
    public bool isInitData;

    protected override void OnFirstFrame()
    {
        CLog.E(GetType().Name, "GSimple_RecordVideoTest........Start().. ");
        if (isInitData) return;
        ScreenResolution.setOrientation(false);
        InitData(null);
    }

    /// <summary>Writes the events of a player to the app's log.</summary>
    internal static void LogEvents(VideoPlayer player, Func<string> prepared, Func<double> length)
    {
        void Write(string text) => CLog.i(player.Object.Tag, "视频加载回调." + text);
        player.Prepared += () => Write("prepareCompleted" + prepared());
        player.EndReached += () => Write($"loopPointReached.........{player}");
        player.Started += () => Write($"started.........{player}.....{length()}...{player.FrameRate}.");
        player.Failed += message => Write($"errorReceived.........{player}....{message}");
        player.SeekCompleted += () => Write($"seekCompleted.........{player}");
        player.ClockResynced += seconds => Write($"clockResyncOccurred.........{player}....{seconds}");
        player.FrameReady += frame => Write($"frameReady.........{player}.....{frame}");
    }
}
