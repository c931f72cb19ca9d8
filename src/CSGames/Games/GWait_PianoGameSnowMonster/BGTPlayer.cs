using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>
/// A beat that was sung: the keys of its notes, 0 to 7, and the pitches of these keys, which a real
/// piano has to sound. In C it may also sound the beat in the octave in which it is written.
/// </summary>
public sealed record NoteInfo(List<int> noteNumbered, int[] pitchList, int[] written);

/// <summary>Sings the melodies of the snow monsters from their scores, and keeps what was sung for the child to play back.</summary>
public sealed class BGTPlayer : Component
{
    const string tag = "BGTPlayer";
    const int HighDo = 7;

    [TemplateField] MusicPracticeManager _musicPracticeManager;
    [TemplateField] AudioClip yourTurn, gameEndAudio;

    /// <summary>The first is the beat that the child has to play next.</summary>
    public readonly Queue<NoteInfo> noteInfoList = [];
    /// <summary>The material's own sounds, by key.</summary>
    [NotCopied] public string[] musicList = [];
    [NotCopied] public Action<int> NoteSung;
    /// <summary>The guide has been heard to its end; the melody; the prompt after it.</summary>
    [NotCopied] public Action GuideEnded, Sung, TurnOpened;

    BeatRender[] beats = [];
    MeasureRender[] measures = [];
    /// <summary>Counts the guides, so that one that was cut off starts nothing.</summary>
    int guide;

    /// <summary>It is the child's turn.</summary>
    [NotCopied] public bool audioPointEnd { get; private set; }

    /// <summary>Takes a melody up, and says which keys it needs.</summary>
    public HashSet<int> setBGTMusicData(string[] bgtpath, int bgtIndex)
    {
        beats = [];
        if (bgtIndex >= bgtpath.Length)
        {
            CLog.E(tag, $"数组越界....Count={bgtpath.Length}....bgtIndex={bgtIndex}");
            return [];
        }
        SharedEngine.Scores.Claim(this);
        _musicPracticeManager.setData(PlayMode.BeatMode, 0, int.MaxValue, bgtpath[bgtIndex], "", false);
        _musicPracticeManager.onBeatCollisionCallback = ChangeAnimalStatus;
        _musicPracticeManager.onTempoTapGameOverCallBack = TestGameOver;
        if (_musicPracticeManager.musicScoreRender.trackRenderArr is [TrackRender track, ..])
            (beats, measures) = (track.beatRenderArr, track.measureRenderArr);
        else CLog.E(tag, "数组为空....msr._musicScoreRender.trackRenderArr.Length == 0");
        // The next melody begins at once, and may need other keys.
        BackgroundWork.ReadAhead(Enumerable.Range(0, GWait_PianoGameSnowMonster.pitches.Length).Select(SoundOf));
        return [.. beats.SelectMany(KeysOf)];
    }

    /// <summary>The material's own, or the program's.</summary>
    string SoundOf(int key) => key < musicList.Length ? musicList[key]
        : FormattableString.Invariant($"{Platform.PackagedFolder}/mp3/Voice/voice{GWait_PianoGameSnowMonster.pitches[key]}.mp3");

    /// <summary>The monsters sing every song from their own do. A note between two keys has none.</summary>
    IEnumerable<int> KeysOf(BeatRender beat)
    {
        if (beat.isEmpty == 1) return [];
        int signature = measures[beat.measureRenderIndex].key;
        return beat.noteRenderArr.Select(KeyOf).Where(key => key >= 0);

        int KeyOf(NoteRender note)
        {
            int name = NoteName.Of(beat, note, signature, NameKind.Degree);
            return name == 1 && note.octave > 0 ? HighDo : name - 1;
        }
    }

    /// <summary>What is said before the first melody.</summary>
    public void PlayGuideAudio(string sound)
    {
        int mine = ++guide;
        AudioManager.Instance.PlayMp3(sound, null, () => { if (this != null && guide == mine) GuideEnded(); });
    }

    public void StartPlay()
    {
        if (beats.Length == 0) return;
        _musicPracticeManager.Reset();
        _musicPracticeManager.Play();
    }

    public void ChangeStopCurMidi()
    {
        DropWaits();
        guide++;
        audioPointEnd = false;
        noteInfoList.Clear();
        _musicPracticeManager.Pause();
        AudioManager.Instance.StopMp3();
    }

    void ChangeAnimalStatus(int beatIndex)
    {
        // A note that only goes on is not sung anew.
        if (beatIndex < 0 || beatIndex >= beats.Length || _musicPracticeManager.CheckIsBieBeat(beatIndex)) return;
        List<int> keys = [.. KeysOf(beats[beatIndex])];
        // A beat cuts off what still rings of the one before.
        AudioProcess.clearAllTracks();
        foreach (int key in keys)
        {
            if (key < musicList.Length) PlayAudioForUrl(key);
            else playAudioClip(key);
            NoteSung(key);
        }
        if (keys.Count == 0) return;
        int[] written = measures[beats[beatIndex].measureRenderIndex].key % 10 == 0 ? beats[beatIndex].pitchArr : [];
        noteInfoList.Enqueue(new(keys, [.. keys.Select(key => GWait_PianoGameSnowMonster.pitches[key])], written));
    }

    public void PlayAudioForUrl(int key)
    {
        AudioProcess.addAudioTrackFileName(SoundOf(key));
        AudioProcess.playAllTracks();
    }

    public void playAudioClip(int key) => AudioManager.Instance.PlayOneShot(SoundOf(key));

    void TestGameOver()
    {
        Sung();
        PlayAudioOneShot(yourTurn, gamePointAudio);
    }

    void gamePointAudio()
    {
        audioPointEnd = true;
        TurnOpened();
    }

    public void playOneGameEndVideo(Action then)
    {
        audioPointEnd = false;
        PlayAudioOneShot(gameEndAudio, then);
    }

    void PlayAudioOneShot(AudioClip clip, Action then)
    {
        AudioManager.Instance.Play(clip);
        After(clip.Length, then);
    }

    protected override void OnDestroyed()
    {
        AudioProcess.clearAllTracks();
        SharedEngine.Scores.Release(this);
    }
}
