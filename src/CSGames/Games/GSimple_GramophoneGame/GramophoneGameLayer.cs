using System.Globalization;

namespace CSGames;

/// <summary>The record, the gramophone and what is heard from them.</summary>
public sealed class GramophoneGameLayer : Component
{
    const string Tag = nameof(GramophoneGameLayer);
    const float Reach = 100, SlideTime = 0.5f, ReminderAfter = 25, TurnsPerSecond = 0.5f;
    /// <summary>A piece that stops so short of its end has played to it.</summary>
    const float EndMargin = 0.5f;
    const int StartPrompt = 0, IdleReminder = 1, EndPrompt = 6;

    [TemplateField] GramophoneGame game;
    [TemplateField] List<AudioClip> audios = [];

    Action onGameOverCall;
    AudioSource prompts;
    SceneObject shadowOnGramophone, beat, hand;
    UiRect point, home, record;
    Image recordShadow;
    Slider progress;
    AudioClip mp3BgClip;
    string mp3Path = "";
    bool isPlaying, isSet, isFrist, isOver, isLoading, waitsForMusic, isPlayingEnjoyAudio, isPlayingEndAudio;
    float pauseTime;
    double dumpingTime;
    /// <summary>Where finger and record were when the drag began, seen from the spindle.</summary>
    Vector2 startMousePos, startItemPos;

    protected override void OnCreated()
    {
        prompts = Object.GetOrAdd<AudioSource>();
        point = Object.getChildByName("gramophone/point").Rect;
        shadowOnGramophone = Object.getChildByName("gramophone/point/Image");
        beat = Object.getChildByName("gramophone/beat");
        home = Object.getChildByName("point").Rect;
        record = Object.getChildByName("point/record").Rect;
        recordShadow = record.Get<Image>();
        hand = Object.getChildByName("point/record/hand");
        progress = Object.getChildByName("Progress").Get<Slider>();
        hand.Rect.AnchoredPosition = new(0, -33);
        Tween.MoveAnchoredY(hand.Rect, -25, 1).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack);
        DragListener drag = DragListener.Get(record.Object);
        drag.onBeginDrag = OnBeginDrag;
        drag.onDrag = OnDrag;
        drag.onEndDrag = OnEndDrag;
    }

    public void RegistCall(Action gameOver) => onGameOverCall = gameOver;

    public void Init(string music)
    {
        if (music != mp3Path || mp3BgClip == null) LoadRecord(music);
    }

    public void Reset()
    {
        Tween.Kill(record);
        record.SetParent(home, false);
        record.AnchoredPosition = Vector2.zero;
        record.LocalEulerAngles = Vector3.zero;
        shadowOnGramophone.Active = hand.Active = true;
        recordShadow.Enabled = beat.Active = progress.Object.Active = false;
        recordShadow.CatchesPointer = true;
        isPlaying = isSet = isOver = waitsForMusic = isPlayingEnjoyAudio = false;
        isFrist = true;
        pauseTime = 0;
    }

    public static string ConvertLessionUrl(string url) => string.IsNullOrEmpty(url) ? "" : LessonUtil.URLtoLessonPath(url, false);

    void LoadRecord(string music)
    {
        mp3Path = music;
        mp3BgClip = null;
        isLoading = music != "";
        if (!isLoading) return;
        SoundClips.Load(ConvertLessionUrl(music), (clip, error) =>
        {
            if (this == null || mp3Path != music) return;
            if (clip == null) CLog.E(Tag, "playLocalAudio________playLocalAudio failed-->" + error);
            (mp3BgClip, isLoading) = (clip, false);
            if (waitsForMusic && isPlaying) PlayTargetAudio();
        });
    }

    // The host

    public void Play()
    {
        isPlaying = true;
        if (!isSet && isFrist && game.IsGuidAudioEmpty()) PlayAudio(StartPrompt);
        isFrist = false;
        dumpingTime = Time.Now;
        if (isSet && !isOver) PlayTargetAudio();
    }

    public void Pause()
    {
        isPlaying = beat.Active = false;
        StopAudio();
    }

    protected override void OnDisabled()
    {
        if (isPlaying) Pause();
    }

    void StopAudio()
    {
        prompts.Stop();
        if (isPlayingEnjoyAudio) CLog.i(Tag, "暂停时间：" + pauseTime.ToString(CultureInfo.InvariantCulture));
        isPlayingEnjoyAudio = isPlayingEndAudio = false;
        AudioManager.Instance.StopMp3();
    }

    public void PlayAudio(int index)
    {
        StopAudio();
        prompts.Clip = audios[index];
        prompts.Play();
    }

    /// <summary>The closing words, and after them the music if there is any.</summary>
    public void PlayEndAudio()
    {
        StopAudio();
        Pulse();
        AudioManager.Instance.Play(audios[EndPrompt], () =>
        {
            if (this == null || !isPlayingEndAudio) return;
            isPlayingEndAudio = false;
            if (mp3BgClip != null) PlayTargetAudio();
            else Finish();
        }, 0);
        isPlayingEndAudio = true;
    }

    protected override void OnFrame()
    {
        if (!isPlaying) return;
        if (!isSet && Time.Now - dumpingTime > ReminderAfter)
        {
            PlayAudio(IdleReminder);
            dumpingTime = Time.Now;
        }
        if (!isPlayingEnjoyAudio || !AudioManager.Instance.isPlaying) return;
        pauseTime = AudioManager.Instance.GetAudioTime();
        progress.Value = pauseTime / mp3BgClip.Length;
        record.Rotate(new Vector3(0, 0, -360 * TurnsPerSecond * Time.Delta));
    }

    // The record

    void OnBeginDrag(SceneObject dragged)
    {
        dumpingTime = Time.Now;
        if (isSet) return;
        Tween.Kill(record);
        record.SetParent(point, true);
        // On a slow computer a quick finger is far from there by now.
        (startMousePos, startItemPos) = (PlaceOf(DragListener.pointEventData.PressPosition), record.LocalPosition);
        hand.Active = false;
        recordShadow.Enabled = true;
    }

    void OnDrag(SceneObject dragged)
    {
        dumpingTime = Time.Now;
        // A little higher, so that the finger doesn't cover it.
        if (!isSet && isPlaying)
        {
            Vector2 way = PlaceOf(DragListener.pointEventData.Position) - startMousePos;
            record.LocalPosition = startItemPos + way + new Vector2(0, record.Size.y / 4);
        }
    }

    Vector2 PlaceOf(Vector2 finger) =>
        UiSpace.ScreenToLocal(point, finger, DragListener.pointEventData.PressCamera, out Vector2 place) ? place : startMousePos;

    void OnEndDrag(SceneObject dragged)
    {
        dumpingTime = Time.Now;
        if (isSet) return;
        Tween.Kill(record);
        bool isOnGramophone = isPlaying && IsContent();
        if (!isOnGramophone) record.SetParent(home, true);
        Tween slide = Tween.MoveAnchored(record, Vector2.zero, SlideTime);
        if (isOnGramophone)
        {
            prompts.Stop();
            isSet = true;
            slide.OnEnd(() => { if (isPlaying) PlayTargetAudio(); });
        }
        else hand.Active = true;
        recordShadow.Enabled = false;
    }

    bool IsContent() => ((Vector2)record.LocalPosition).Length < Reach;

    void PlayTargetAudio()
    {
        waitsForMusic = isLoading;
        if (isLoading) return;
        if (mp3BgClip == null)
        {
            if (mp3Path == "") Finish();
            else BadMaterial.Refuse(game, "The record's music cannot be loaded: " + mp3Path);
            return;
        }
        progress.Object.Active = true;
        Pulse();
        CLog.i(Tag, "播放音乐欣赏，开始时间：" + pauseTime.ToString(CultureInfo.InvariantCulture));
        AudioManager.Instance.Play(mp3BgClip, OnMusicStopped, pauseTime);
        isPlayingEnjoyAudio = true;
    }

    void OnMusicStopped()
    {
        if (this == null || !isPlayingEnjoyAudio || pauseTime < mp3BgClip.Length - EndMargin) return;
        isPlayingEnjoyAudio = false;
        Finish();
    }

    void Pulse()
    {
        var light = beat.Get<Image>();
        beat.Active = true;
        Tween.Kill(light);
        beat.setAlpha(0);
        Tween.Fade(light, 1, 1).Loops(-1, LoopKind.ThereAndBack);
    }

    void Finish()
    {
        if (isOver) return;
        isOver = true;
        isPlaying = beat.Active = false;
        onGameOverCall?.Invoke();
    }
}
