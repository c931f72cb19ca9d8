using System.Collections;
using com.quorble.Audio;

namespace CSGames;

// Spoken tips, the voices of the steps, and the melody.
public sealed partial class GRhythm_DictationPitch
{
    enum Tip { None, Listen, Place, Again, Answer, Correct, Wrong, Drop, Shown }

    const string PlacingWords = "把音符放回五线谱";
    static readonly string[] tipClips = ["", "guide1", "guide2", "guide3", "guide4", "correct", "wrong", "drop", "shown"];
    static readonly int[] stepPitches = [60, 62, 64, 65, 67, 69, 71, 72];

    // Set by the template
    public AudioSource backMusic, tipsMusic;
    public Text caption;

    Tip currentTipsIndex;
    /// <summary>A tip has not ended; its time is being counted.</summary>
    bool isPlayingMusic, isPlayMusic;
    float playTipsTime;
    /// <summary>The step that is sung under the finger, or 0.</summary>
    int heldStep;
    bool isVoiceDue;
    /// <summary>The melody sounds; it has been asked for in this question.</summary>
    bool isPlaybgtMusic, isPlayingOnce;
    /// <summary>Where the shown notes begin in the melody's file, and how long they last.</summary>
    float mp3StartTime, mp3EndTime;

    static AudioClip ClipOf(string name) => LittleGameAssetsTools.Load<AudioClip>(Folder + "Media/Audios/" + name);

    static string WordsOf(Tip tip) => tip switch
    {
        Tip.Listen => "仔细听，记住每个音",
        Tip.Place => PlacingWords,
        Tip.Again => "再试一次吧",
        Tip.Answer => "一起来看正确答案",
        Tip.Correct => "全对了，真棒！",
        Tip.Wrong => "有的音符放错了",
        Tip.Shown => "正确答案是这样的",
        _ => "哎呀，音符掉下来了",
    };

    void PlayTipsMusic(Tip tip)
    {
        isPlayMusic = isPlayingMusic = true;
        currentTipsIndex = tip;
        caption.Value = WordsOf(tip);
        tipsMusic.Clip = ClipOf(tipClips[(int)tip]);
        playTipsTime = tipsMusic.Clip.Length + (tip == Tip.Correct ? 0.5f : 0);
        tipsMusic.Play();
    }

    void CountTip()
    {
        if (!isPlayMusic) return;
        playTipsTime -= Time.Delta;
        if (playTipsTime <= 0) TipsMp3CallBack();
    }

    void TipsMp3CallBack()
    {
        isPlayMusic = isPlayingMusic = false;
        switch (currentTipsIndex)
        {
            case Tip.Listen: StartSweep(); break;
            case Tip.Again:
                AllNoteDrop();
                isPause = false;
                break;
            case Tip.Answer: AdjustmentCorrectPos(); break;
            case Tip.Correct or Tip.Shown: OnGameover(); break;
            case Tip.Wrong: PlayTipsMusic(resultJudgmentNum == 1 ? Tip.Again : Tip.Answer); break;
            case Tip.Drop when currentStemCount == 1 && resultJudgmentNum == 0: PlayTipsMusic(Tip.Place); break;
            default: StartGame(); break;
        }
    }

    void PlayBackground()
    {
        if (backMusic.IsPlaying || isPlaybgtMusic) return;
        if (backMusic.Time > 0) backMusic.Resume();
        else backMusic.Play();
    }

    /// <summary>Under the finger a step is sung again and again; in a sweep it rings once.</summary>
    public void PlayVoice(int step, bool isDrag)
    {
        if (step < 1) return;
        StopVoice();
        string path = $"{Platform.PackagedFolder}/mp3/{(isDrag ? "Voice" : "PressClock")}/voice{stepPitches[step - 1]}.mp3";
        if (isDrag && File.Exists(path)) heldStep = step;
        AudioManager.Instance.PlayMp3(path, end: () => isVoiceDue = heldStep > 0);
    }

    void RepeatVoice()
    {
        if (isVoiceDue) PlayVoice(heldStep, true);
    }

    public void StopVoice()
    {
        // A sound that is stopped reports its end too, and must not begin again.
        (heldStep, isVoiceDue) = (0, false);
        AudioManager.Instance.StopMp3();
    }

    public void ClickSmallHorn()
    {
        if (!isPause && !isPlaybgtMusic) StartRoutine(PlayMp3());
    }

    IEnumerator PlayMp3()
    {
        backMusic.Pause();
        isPlayingOnce = isPlaybgtMusic = true;
        AudioProcess.resumeSilentTrack(0);
        StartMelody();
        yield return Wait.Seconds(mp3EndTime);
        PauseMp3();
        PlayBackground();
    }

    void StartMelody()
    {
        AudioProcess.setTrackStartTime(0, mp3StartTime);
        AudioProcess.playAllTracks();
    }

    void PauseMp3()
    {
        isPlaybgtMusic = false;
        AudioProcess.silentTrack(0);
    }
}
