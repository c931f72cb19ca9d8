using System.Globalization;

namespace CSGames;

/// <summary>The child lays a record on the gramophone and listens to it. Nothing is judged.</summary>
public sealed class GramophoneGame : LittleGameBase
{
    const float Reach = 100, SlideTime = 0.5f, ReminderAfter = 25, TurnsPerSecond = 0.5f;
    /// <summary>A piece that stops so short of its end has played to it.</summary>
    const float EndMargin = 0.5f;
    const int StartPrompt = 0, IdleReminder = 1;

    /// <summary>Prompts by number; 6 ends the music.</summary>
    [TemplateField] List<AudioClip> audios = [];

    AudioSource prompts;
    SceneObject shadowOnGramophone, beat, hand;
    UiRect point, home, record;
    Image recordShadow;
    Slider progress;
    AudioClip mp3BgClip;
    string mp3Path = "";
    bool isPlaying, isSet, isFrist, isOver, isLoading, waitsForMusic;
    float pauseTime, dumpingTime;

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
        Tween.MoveAnchoredY(hand.Rect, -13, 0.6f).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack);
        DragListener drag = DragListener.Get(record.Object);
        drag.onBeginDrag = _ => Lift();
        drag.onDrag = _ => Carry();
        drag.onEndDrag = _ => Drop();
    }

    protected override void _InitData(JsonNode node)
    {
        string music = node.At("game_data").At(0).At("material_data").At(0).Text("bgMusic");
        isInCourse = JsonReading.Parse(jsonDataStr).Has("game_group");
        if (music != mp3Path || mp3BgClip == null) LoadRecord(music);
        Tween.Kill(record);
        record.SetParent(home, false);
        record.AnchoredPosition = Vector2.zero;
        record.LocalEulerAngles = Vector3.zero;
        shadowOnGramophone.Active = hand.Active = true;
        recordShadow.Enabled = beat.Active = progress.Object.Active = false;
        recordShadow.CatchesPointer = true;
        isPlaying = isSet = isOver = waitsForMusic = false;
        isFrist = true;
        pauseTime = 0;
    }

    void LoadRecord(string music)
    {
        mp3Path = music;
        mp3BgClip = null;
        isLoading = music != "";
        if (!isLoading) return;
        SoundClips.Load(LessonUtil.URLtoLessonPath(music, false), (clip, error) =>
        {
            if (this == null || mp3Path != music) return;
            if (clip == null) logError("playLocalAudio________playLocalAudio failed-->" + error);
            (mp3BgClip, isLoading) = (clip, false);
            if (waitsForMusic && isPlaying) PlayTargetAudio();
        });
    }

    // The host

    protected override void _BranchPlay()
    {
        isPlaying = true;
        if (!isSet && isFrist && string.IsNullOrEmpty(GuideAudioPath)) PlayAudio(StartPrompt);
        isFrist = false;
        dumpingTime = Time.Now;
        if (isSet && !isOver) PlayTargetAudio();
    }

    protected override void _BranchPause()
    {
        isPlaying = beat.Active = false;
        prompts.Stop();
        AudioManager.Instance.StopMp3();
    }

    protected override void _BranchBack() => _BranchPause();

    protected override void OnDisabled()
    {
        if (isPlaying) _BranchPause();
    }

    void PlayAudio(int index)
    {
        if (index >= audios.Count) return;
        prompts.Clip = audios[index];
        prompts.Play();
    }

    protected override void OnFrame()
    {
        if (!isPlaying) return;
        if (!isSet && Time.Now - dumpingTime > ReminderAfter)
        {
            PlayAudio(IdleReminder);
            dumpingTime = Time.Now;
        }
        if (!beat.Active || mp3BgClip == null || !AudioManager.Instance.isPlaying) return;
        pauseTime = AudioManager.Instance.GetAudioTime();
        progress.Value = pauseTime / mp3BgClip.Length;
        record.Rotate(new Vector3(0, 0, -360 * TurnsPerSecond * Time.Delta));
    }

    // The record

    void Lift()
    {
        dumpingTime = Time.Now;
        if (isSet) return;
        Tween.Kill(record);
        record.SetParent(point, true);
        hand.Active = false;
        recordShadow.Enabled = true;
    }

    void Carry()
    {
        dumpingTime = Time.Now;
        PointerEvent finger = DragListener.pointEventData;
        // The finger doesn't cover it.
        if (!isSet && isPlaying && UiSpace.ScreenToLocal(point, finger.Position, finger.PressCamera, out Vector2 place))
            record.LocalPosition = place + new Vector2(0, record.Size.y / 4);
    }

    void Drop()
    {
        dumpingTime = Time.Now;
        if (isSet) return;
        Tween.Kill(record);
        bool isOnGramophone = isPlaying && ((Vector2)record.LocalPosition).Length < Reach;
        if (!isOnGramophone) record.SetParent(home, true);
        Tween slide = Tween.MoveAnchored(record, Vector2.zero, SlideTime);
        if (isOnGramophone)
        {
            isSet = true;
            slide.OnEnd(() => { if (isPlaying) PlayTargetAudio(); });
        }
        else hand.Active = true;
        recordShadow.Enabled = false;
    }

    void PlayTargetAudio()
    {
        waitsForMusic = isLoading;
        if (isLoading) return;
        if (mp3BgClip == null)
        {
            if (mp3Path == "") Finish();
            else BadMaterial.Refuse(this, "The record's music cannot be loaded: " + mp3Path);
            return;
        }
        beat.Active = progress.Object.Active = true;
        var light = beat.Get<Image>();
        Tween.Kill(light);
        beat.setAlpha(0);
        Tween.Fade(light, 1, 1).Loops(-1, LoopKind.ThereAndBack);
        log("播放音乐欣赏，开始时间：" + pauseTime.ToString(CultureInfo.InvariantCulture));
        AudioManager.Instance.Play(mp3BgClip, () => { if (this != null && isPlaying && pauseTime > mp3BgClip.Length - EndMargin) Finish(); }, pauseTime);
    }

    void Finish()
    {
        if (isOver) return;
        isOver = true;
        isPlaying = beat.Active = false;
        bool isInstitution = ApplicationData.Instance.appType == Appersion.InstitutionEdition;
        GameEnd(isInstitution
            ? new GameResultInfo
            {
                status = 0,
                mode = 6,
                showIntegralTime = showIntegralTime,
                integral = integral,
                isCanNext = true,
                isPostToServer = true,
                isShowDefaultPanel = false,
                isCanShowResultPanel = true,
                resultCallType = EGameResultCallType.onResultCallbackNormal
            }
            : new GameResultInfo
            {
                status = 0,
                mode = 0,
                getStar = 3,
                integral = 3,
                passCut = 0,
                showIntegralTime = showIntegralTime,
                postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
                isCanNext = false,
                isPostToServer = true,
                isShowDefaultPanel = false,
            });
    }
}
