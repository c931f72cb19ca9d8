using com.quorble.Audio;
using com.quorble.common;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>
/// A score passes on its staff, and under each pulse of its measures lies something to pick up. ZAZE runs along below; the child taps when
/// one reaches him.
/// </summary>
public abstract class RunnerGame : LittleGameBase
{
    /// <summary>Canvas units from the bottom of the staff's view up to the paper.</summary>
    const float PaperEdge = 66;
    static readonly Color missed = Color.Parse("#FF5A5A");

    [TemplateField] protected MusicalNotationGamePractice mnPractice;
    [TemplateField] protected MusicalNotationGameLayer mnLayer;
    [TemplateField] protected Runner runner;
    [TemplateField] protected Image tipImg;
    [TemplateField] RhythmTouch rhythmTouch;
    [TemplateField] PlayEffect playEffect;
    [TemplateField] SceneObject rhythmGameBeatObj, videoplay, hint;
    [TemplateField] protected Image background;
    [TemplateField] Image cursor;
    [TemplateField] Text resuceText;
    [TemplateField] AudioClip catchSound;

    /// <summary>The pictures in sight, by their pulse.</summary>
    readonly Dictionary<int, SceneObject> customObjDic = [];
    /// <summary>Those with a picture, and when they are due.</summary>
    int[] pulses = [];
    float[] pulseTimes = [];
    StrokeJudge judge;
    /// <summary>Whoever taps along until then still counts in.</summary>
    float countInEnd;
    /// <summary>Seconds of the score at the last pause.</summary>
    float pausedAt;
    /// <summary>The pulses that were picked up. None counts twice when the score is pushed back.</summary>
    readonly HashSet<int> counted = [];
    protected CountIn countDownPanel;
    protected Sprite curSprite;
    /// <summary>The middle of a picture, seen from its pulse on the lowest line.</summary>
    protected Vector2 pictureSize, picturePlace = new(0, -240);
    protected float passPercentage;
    protected bool isRun, hasBackAudioFile;

    protected int beatCount => pulses.Length;
    protected int correctNum => counted.Count;
    /// <summary>Nothing to judge is nothing missed.</summary>
    protected bool IsPassed => beatCount == 0 || Rate >= passPercentage;
    protected float Rate => beatCount == 0 ? 0 : (float)correctNum / beatCount;
    protected float Scrolled => mnLayer.getBeatOffset(0, 0) + mnLayer.GetBeatRender(0, 0).beatOffsetWidth;

    /// <summary>During a pause the score may be moved by hand.</summary>
    protected virtual bool HasScrollBar => false;

    /// <summary>Whether a pulse has a picture and is judged.</summary>
    protected abstract bool Counts(int pulse);
    protected abstract void OnGameOver();
    /// <summary>Seconds before and after a pulse in which its picture can be picked up.</summary>
    protected abstract float PickUpTime(float pulse);
    /// <summary>Seconds after which a picture that was missed turns red.</summary>
    protected abstract float MarkDelay { get; }
    /// <summary>How far down a picture goes that was lost, and comes back.</summary>
    protected abstract (float Depth, float Seconds) Dip { get; }

    protected override void OnCreated()
    {
        countDownPanel = new(this, Play);
        rhythmTouch.onClickAction = Tap;
        mnPractice.onGameOverEvent = _ =>
        {
            Pause();
            OnGameOver();
        };
        // Backing tracks belong to the ear, also when nobody listens.
        SharedEngine.OpenEar(this, APMode.APMode_Flow);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        SharedEngine.Ear.Release(this);
    }

    protected void ShowBackground(string url) => BirdGame.ShowPicture(url, background);

    /// <param name="bgtPath">Local files.</param>
    /// <param name="cursorOffset">Of the cursor and of the place where pictures are picked up, from the left edge.</param>
    protected void LayStrip(string bgtPath, string backAudioPath, float noteWidth, float lineSpace, float cursorOffset, float pickOffset)
    {
        float left = -Object.Rect.Size.x / 2;
        cursor.Rect.AnchoredPosition = new(left + cursorOffset, cursor.Rect.AnchoredPosition.y);
        runner.StandAt(left + pickOffset);
        Pause();
        videoplay.Active = guide_video_url != "";
        mnPractice.initUI(noteWidth, lineSpace, 150, 0, false, cursorOffset, false, true, false);
        (mnLayer.OnCustomTempoNodeCreateEvent, mnLayer.OnCustomTempoNodeRemoveEvent) =
            (OnCustomTempoNodeCreateEvent, OnCustomTempoNodeRemoveEvent);
        mnPractice.initData(File.Exists(bgtPath) ? bgtPath : Platform.PackagedFolder + "/bgt/demo.bgt");
        mnPractice.EnableAudioProcess = mnPractice.EnableMidiPlay = false;
        mnLayer.changeTrack(0);
        mnPractice.Reset();
        addAudioTrackName(backAudioPath);
        mnPractice.EnableBackAudioPlay = true;
        AllowScroll(false);
        mnLayer.hiddenCursorNode(true);
        mnLayer.hiddenLyricsNode(true);

        float[] places = mnLayer.getTrackRender(0).tempoWidthOffsetArr;
        pulses = [.. Enumerable.Range(0, places.Length).Where(Counts)];
        pulseTimes = Array.ConvertAll(pulses, pulse => mnLayer.Clock.TimeAt(places[pulse]));
        judge = new StrokeJudge(pulseTimes, [.. pulseTimes.Select(time => StrokeWindow.Around(PickUpTime(time)))]);
        countInEnd = pulses is [> 0 and int first, ..] ? (mnLayer.Clock.TimeAt(places[first - 1]) + pulseTimes[0]) / 2 : 0;
        pausedAt = 0;
        counted.Clear();
        hint.Active = true;
        runner.Reset();
        ShowCount();
    }

    public void addAudioTrackName(string audioPath)
    {
        hasBackAudioFile = File.Exists(audioPath);
        mnPractice.ClearAudioTracks();
        if (hasBackAudioFile) mnPractice.AddAudioTrackPath(audioPath, true);
        log(hasBackAudioFile ? "背景音乐1" : "背景音乐2");
    }

    void AllowScroll(bool allows)
    {
        mnLayer.setEnableScroll(allows);
        SceneObject bar = mnLayer.GetScrollViewNode().getChildByName("Scrollbar Horizontal");
        (bar.Active, bar.Rect.AnchoredPosition) = (allows, new(0, PaperEdge));
    }

    void ShowCount() => resuceText.Value = $"{correctNum}/{beatCount}";
    public void VideoRePlay() => PlayGuideVideo(guide_video_url);

    // Running

    public virtual void Play()
    {
        if (mnLayer.CurPlayTime < pausedAt) OpenAgain();
        rhythmTouch.Enabled = isRun = true;
        AllowScroll(false);
        mnPractice.Play();
        ChangeAnima("isrun");
    }

    public virtual void Pause()
    {
        countDownPanel.Stop();
        rhythmTouch.Enabled = false;
        if (!isRun) return;
        isRun = false;
        pausedAt = mnLayer.CurPlayTime;
        mnPractice.Pause();
        AllowScroll(HasScrollBar);
        ChangeAnima("isbreath");
    }

    /// <summary>The score was pushed back: what lies ahead can be picked up once more.</summary>
    void OpenAgain()
    {
        // What has only just passed can still be picked up.
        judge.Begin(mnLayer.CurPlayTime - PickUpTime(mnLayer.CurPlayTime));
        for (int i = 0; i < pulses.Length; i++)
        {
            if (!judge.IsOpen(i) || !customObjDic.TryGetValue(pulses[i], out SceneObject node) || node == null) continue;
            node.Active = true;
            node.Get<Image>().Color = Color.white;
        }
    }

    /// <summary>"isbreath", "isrun", "ispunch1", "ispunch2" or "ishit"; after the last three he runs on.</summary>
    public void ChangeAnima(string next) => runner.ChangeAnima(next);

    protected override void _BranchPause() => Pause();

    protected override void OnFrame()
    {
        if (!isRun) return;
        runner.BGMove(Scrolled);
        while (judge.TryMiss(mnLayer.CurPlayTime - MarkDelay, out int missed)) Lose(missed);
    }

    // Judging

    void Tap()
    {
        float now = mnLayer.CurPlayTime;
        if (judge.TryStrike(now, out int struck, out _)) PickUp(pulses[struck]);
        else if (now > countInEnd && judge.TrySpoil(now, float.MaxValue, out int spoilt)) Lose(spoilt);
    }

    void Lose(int stroke) => TurnRed(pulses[stroke], Dip.Depth, Dip.Seconds);

    /// <summary>The pulse whose turn it is in so many seconds at most; -1 when there is none.</summary>
    protected int PulseWithin(float seconds) =>
        judge.NextOpen is >= 0 and int next && pulseTimes[next] - mnLayer.CurPlayTime < seconds ? pulses[next] : -1;

    // What lies on the way

    SceneObject OnCustomTempoNodeCreateEvent(int trackIndex, int beatIndex)
    {
        SceneObject node = rhythmGameBeatObj.Spawn(mnLayer.Transform);
        Image picture = node.Get<Image>();
        Tween.Kill(node.Transform);
        (picture.Sprite, picture.Color) = (curSprite, Color.white);
        (node.Rect.SizeDelta, node.Rect.AnchoredPosition) = (pictureSize, picturePlace);
        node.Active = trackIndex == 0 && Counts(beatIndex);
        if (trackIndex == 0) customObjDic[beatIndex] = node;
        return node;
    }

    SceneObject OnCustomTempoNodeRemoveEvent(int trackIndex, int index)
    {
        if (index < 0) customObjDic.Clear();
        else customObjDic.Remove(index);
        return null;
    }

    /// <summary>Null for a pulse out of sight, without a picture, or picked up.</summary>
    protected SceneObject PictureOf(int pulse) =>
        customObjDic.TryGetValue(pulse, out SceneObject node) && node != null && node.Active ? node : null;

    protected void PickUp(int pulse, bool isHeard = false)
    {
        if (!Take(pulse, isHeard)) return;
        hint.Active = false;
        counted.Add(pulse);
        ShowCount();
        Get<AudioSource>().PlayOnce(catchSound);
        if (isRun) ChangeAnima(correctNum % 2 == 1 ? "ispunch1" : "ispunch2");
    }

    /// <summary>False when no picture lies there.</summary>
    protected bool Take(int pulse, bool isHeard)
    {
        if (PictureOf(pulse) is not { } picture) return false;
        picture.Active = false;
        if (isHeard) playEffect.PlayAni();
        else playEffect.PlayTap();
        return true;
    }

    /// <param name="dip">How far down the picture goes, and comes back.</param>
    protected void TurnRed(int pulse, float dip = 0, float seconds = 0)
    {
        if (PictureOf(pulse) is not { } picture) return;
        picture.Get<Image>().Color = missed;
        if (dip == 0) return;
        Tween.Complete(picture.Transform);
        Tween.MoveAnchoredY(picture.Rect, picturePlace.y - dip, seconds).Loops(2, LoopKind.ThereAndBack);
    }
}
