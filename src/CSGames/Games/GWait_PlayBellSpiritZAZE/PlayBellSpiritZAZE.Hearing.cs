using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

// Answers that are heard. The game never opens the microphone itself; whoever does hands in what it hears here, on the main thread.
public sealed partial class PlayBellSpiritZAZE
{
    readonly ToneWindow toneDataQueue = new(4);
    /// <summary>Closed for a second after a pitch was judged; closed from a verdict of the ear until the next note is due.</summary>
    bool WaitThenCheck, CanPlayEffect;

    /// <summary>0 while the room is loud enough for a verdict to count.</summary>
    public int IsInputClock { get; private set; } = -1;

    public void tuneCallBack(float fre)
    {
        if (!IsCanCheck || !WaitThenCheck) return;
        IsUserSelect = true;
        if (toneDataQueue.Add(new ToneData { fre = fre }).fre is > 0 and var stable) JudgeCurFre(stable);
    }

    public void JudgeCurFre(float fre)
    {
        WaitThenCheck = false;
        toneDataQueue.Clear();
        After(1, () => WaitThenCheck = true);
        bool isRight = AskedPitches.Any(pitch => SinglePianoBeat.Deal(pitch, fre));
        logError($"得到的声音数据fre：{fre} 正确的声音数据Curfre：{AudioProcess.getFreNew(AskedPitches[0])}");
        logError("检测：" + isRight);
        log(isRight ? "检测正确" : "检测错误");
        ShowEffect(isRight);
    }

    public void UpdateBeatRender(BeatRender beat) =>
        DeskBells.Expect(beat, Array.ConvertAll(BellsOf(beat.pitchArr), DeskBells.FrequencyOf));

    public static void audioEventCallBack(int status, int beatIndex, int isExistEndPoint,
        int offsetTime, int packageLength, int collisionIndex)
    {
        PlayBellSpiritZAZE game = Instance;
        if (game == null) return;
        game.log($"Instance.status：{status} Instance.IsInputClock：{game.IsInputClock} Instance.CanPlayEffect：{game.CanPlayEffect}");
        if (!game.IsCanCheck || game.IsInputClock != 0 || !game.CanPlayEffect) return;
        (game.CanPlayEffect, game.IsUserSelect) = (false, status >= 1);
        try { game.ShowEffect(status >= 1); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    public static void recordVolumeCallback(float dB)
    {
        if (Instance == null) return;
        if (PlatformUtil.isAndroid()) dB += ApplicationData.Instance.androidVolumeOffset;
        Instance.IsInputClock = dB >= Instance.range.maxOctav ? 0 : -1;
    }

    public void StartRecordVolume()
    {
        AudioProcess.setRecordVolumeCallback(recordVolumeCallback);
        AudioProcess.startRecordVolume();
        AudioProcess.enableRecordVolumeCal(true);
        AudioProcess.enableCal(true);
    }

    public static void EndAudioTune()
    {
        AudioProcess.enableRecordVolumeCal(false);
        AudioProcess.enableTuneCal(false);
        AudioProcess.enableChordCal(false);
    }
}
