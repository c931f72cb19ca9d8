using System.Text.Json.Nodes;
using com.quorble.Audio;
using CSAppScripts;
using CSGames;
using Xunit;

namespace Games;

sealed class MNModeSing : IGamePlays
{
    const string InSegments = "一段一段唱", Rhythm = "看谱念节奏", HostPanel = "LessonCompleteNewPanel2";
    const float Beat = 60f / 90;

    static readonly (int Pitch, float Beats)[] first = [(60, 1), (62, 1), (64, 1), (60, 1), (64, 1), (65, 1), (67, 2)];
    static readonly (int Pitch, float Beats)[] second = [(69, 1), (67, 1), (65, 1), (64, 1), (62, 1), (64, 1), (60, 2)];

    public IEnumerable<GamePlay> Plays =>
    [
        new(14, "sings the whole song", child => SingAll(child), "completed=0 getStar=3", "看谱唱歌"),
        new(14, "sings an octave lower, as men do", child => SingAll(child, -12), "completed=0 getStar=3", "看谱唱歌"),
        new(14, "sings every note too high", child => SingAll(child, 3), "completed=0 getStar=1", "看谱唱歌"),
        new(14, "listens to half of the song, then sings it", ListenThenSing, "completed=0 getStar=3", "看谱唱歌"),
        new(14, "listens to the teacher, then sings segment by segment", FollowTheTeacher, "completed=0 getStar=3", InSegments),
        new(14, "misses a segment three times and skips it", MissAndSkip, null, InSegments, true, Appersion.InstitutionEdition),
        new(14, "picks a segment counted in beats", PickSegment, null, "先唱全曲", true, Appersion.InstitutionEdition),
        new(14, "keeps silent, then speaks the rhythm", SpeakRhythm, null, Rhythm),
        new(14, "sings from two staves while the score is played", SingTwoStaves, "completed=0 getStar=3", "两行谱"),
        new(14, "hands in a filmed song", HandIn, "completed=0 getStar=3", "视唱录像作业"),
    ];

    static MNModeSingLayer Game => MNModeSingLayer.mnLayer;

    static void Sing(Child child, IEnumerable<(int Pitch, float Beats)> notes, float from, int off = 0, float beat = Beat)
    {
        child.WaitUntil(() => Game.IsRun == 1 && Game.curPlayTime >= from * beat - 0.02f, "first note", 30);
        foreach ((int pitch, float beats) in notes)
        {
            // A song is sung without gaps, a rhythm is spoken in short syllables.
            if (beat == Beat) child.Sing(AudioProcess.getFreNew(pitch + off));
            else child.SoundNote(AudioProcess.getFreNew(pitch));
            from += beats;
            child.WaitUntil(() => Game.IsRun == 0 || Game.curPlayTime >= from * beat - 0.02f, "next note");
            if (from == 10) child.Pose("singing");
        }
        child.Hush();
    }

    internal static void SingAll(Child child, int off = 0) => Sing(child, [.. first, .. second], 4, off);

    static void SingTwoStaves(Child child)
    {
        List<string> answers = [];
        Game.staveDataCallback = (_, beat, status, _, track) => answers.Add($"{track}:{beat}{(status > 0 ? "" : "!")}");
        (Game.enableMIDIPlay, Game.trackSettingsArr) = (true, [new() { isPlay = false }, new() { isPlay = true }]);
        Game.initMIDIPlayer();
        child.WaitUntil(() => com.quorble.Midi.MidiPlayer.isPlaying, "the played score");
        Sing(child, [(67, 1), (64, 1), (60, 1), (55, 1), (57, 1), (59, 1), (60, 2)], 4);
        child.Find(HostPanel);
        Assert.Equal("0:4 0:5 1:6 1:7 1:8 1:9 0:10 1:10", string.Join(' ', answers));
    }

    static void ListenThenSing(Child child)
    {
        child.Tap("PlayDemoButton");
        child.WaitUntil(() => Game.curPlayTime > 10 * Beat, "half of the song", 30);
        child.Tap("PlayDemoButton");
        Assert.True(Game.curPlayTime < Beat);
        SingAll(child);
    }

    static void FollowTheTeacher(Child child)
    {
        child.Tap("PlayDemoButton");
        int judged = 0;
        Game.staveDataCallback = (_, _, _, _, _) => judged++;
        Sing(child, first, 4);
        child.WaitUntil(() => child.Sees("Point1"), "segments", 30);
        Assert.Equal(0, judged);
        Assert.Equal("0", child.Read("scoreNode/Value"));
        child.WaitUntil(() => Game.isCountingDown, "count-in");
        child.Pose("segments");
        Sing(child, first, 4);
        child.GoOn();
        Sing(child, second, 12);
        child.GoOn();
        Assert.False(Game.isCountingDown, "The count begins under the voice.");
        SingAll(child);
    }

    static void AwaitResult(Child child, string level)
    {
        child.WaitUntil(() => child.Sees("resultPanel"), "result", 30);
        child.Pose("result " + level);
        Assert.Equal(level, child.Read("levelText"));
    }

    static void MissAndSkip(Child child)
    {
        AwaitResult(child, "C");
        // The countdown leads into the first segment by itself.
        child.WaitUntil(() => !child.Sees("resultPanel"), "first segment", 10);
        for (int attempt = 1; attempt <= 3; attempt++)
        {
            AwaitResult(child, "C");
            Assert.Equal(attempt == 3, child.Sees("GoNextButton"));
            if (attempt < 3) child.Tap("ReplayButton");
        }
        Assert.Equal("跳过练习", child.Read("GoNextButton/Text"));
        child.Tap("GoNextButton");
        Sing(child, second, 12);
        AwaitResult(child, "A+");
        child.Tap("GoNextButton");
        SingAll(child);
        AwaitResult(child, "A+");
        child.WaitUntil(() => File.Exists(AudioRecordManager.mp3FilePath) && !File.Exists(AudioRecordManager.wavFilePath), "recording", 3);
        child.Tap("PlayAudioButton");
        Assert.True(child.Sees("PlayAudioButton/Ring"));
        child.Tap("GoNextButton");
    }

    static void PickSegment(Child child)
    {
        child.Tap("Point2");
        Assert.True(child.Sees("Point3"));
        Sing(child, second[..5], 12);
        child.Find("resultPanel");
        Assert.Equal(5 / 7f, child.Find("resultPanel").Get<MNMSResultPanel>().segmentPercentage);
        child.Tap("Canvas/Back");
    }

    static void SpeakRhythm(Child child)
    {
        Assert.False(child.Sees("PlayDemoButton"));
        List<int> statuses = [];
        Game.onResultCallback += (status, _, _, _, _, _, _, _, _, _) => statuses.Add(status);
        child.WaitUntil(() => statuses.Count == 1, "second try", 30);
        float[] lengths = [1, 1, 0.5f, 0.5f, 1, 1, 0.5f, 0.5f, 2];
        Sing(child, lengths.Select(beats => (55, beats)), 2, beat: 60f / 84);
        child.Find(HostPanel);
        Assert.Equal([2, 0], statuses);
    }

    static void HandIn(Child child)
    {
        JsonNode data = null;
        Game.onResultCallback_2021 += result => data = JsonNode.Parse(result.jsonData);
        child.Find("RecordTipPanel");
        child.Wait(0.5f);
        const string Picture = "PerformanceRecorder(Clone)/Camera", Sign = "PerformanceRecorder(Clone)/Record";
        Assert.Equal((true, false), (child.Sees(Picture), child.Sees(Sign)));
        child.Tap("RecordTipPanel/View/Right");
        child.WaitUntil(() => Game.isCountingDown, "count-in");
        Assert.True(child.Sees(Picture) && child.Sees(Sign));
        SingAll(child);
        child.WaitUntil(() => child.Sees("btns/Btn_SubmitB"), "preview", 600);
        child.Tap("btns/Btn_SubmitB");
        child.WaitUntil(() => child.Sees(HostPanel), "result", 600);
        Assert.Equal("1 14 1", $"{data["pitchRightPercent"]} {data["totalCount"]} {data["resultArr"][0]}");
    }
}
