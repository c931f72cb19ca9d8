namespace CSGames;

// The count-down, the run and its controls. The place follows from the time, and the time gives way to the accompaniment.
public abstract partial class FishStrip
{
    protected const int CountFrom = 3;
    const string StartLabel = "开始", PauseLabel = "暂停";

    [NotCopied] public bool isRun;
    /// <summary>1 during the count-down.</summary>
    [NotCopied] public int isTimer;
    /// <summary>The next beat to reach the cursor.</summary>
    [NotCopied] public int collisionIndex;
    /// <summary>How often the end was reached.</summary>
    [NotCopied] public int playTimes;
    [NotCopied] public float speedValue = 1;

    [NotCopied] protected readonly StripClock clock = new();
    int curTime = CountFrom;
    float currentTime;
    /// <summary>The size that the content was last placed for; a host may change it at any time.</summary>
    Vector2 contentSize;

    /// <summary>The place under the cursor, from 0 to the width of the track.</summary>
    public float displacement => clock.Place;
    /// <summary>Seconds of the score under the cursor.</summary>
    public float curPlayTime => clock.Time;
    public float Progress => IsLoaded ? Math.Clamp(displacement / curTrackRender.totalWidth, 0, 1) : 0;
    public bool IsBusy => isRun || isTimer == 1;
    /// <summary>Beats up to this place have arrived.</summary>
    protected float Reached => displacement + collisionPoint.Rect.AnchoredPosition.x - cursorOffset;

    /// <summary>The strip has stopped after its last beat.</summary>
    protected abstract void OnEnd();
    /// <summary>True stops the step before the end is looked for.</summary>
    protected virtual bool StopsEarly() => false;

    protected override void OnFrame()
    {
        if (!IsLoaded) return;
        if (isRun) Step();
        else if (Rect.Size != contentSize) FollowClock();
        Timer();
    }

    void Step()
    {
        SetBubbleMove();
        clock.Advance(Time.Delta * speedValue);
        FollowClock();
        if (StopsEarly()) return;
        if (collisionIndex < curTrackRender.beatRenderLength && Reached >= curTrackRender.beatWidthOffsetArr[collisionIndex])
            Arrive(collisionIndex++);
        sound.Step();
        if (displacement < curTrackRender.totalWidth) return;
        isRun = false;
        sound.StopBacking();
        playTimes++;
        BLEHelper.instance.TurnOffAllLight();
        // The ear's answer to a short last note is still on its way.
        After(0.1f, OnEnd);
    }

    /// <summary>Puts the content, its nodes and the slider where the clock stands.</summary>
    protected virtual void FollowClock()
    {
        contentSize = Rect.Size;
        bubbleRawImage.Object.setContentSizeX(contentSize.y);
        float x = cursorOffset - displacement, y = contentSize.y / 2;
        foreach (SceneObject parent in (ReadOnlySpan<SceneObject>)[beatParent, measureParent, choreParent, lyricsParent])
            parent.setPosition(x, y);
        slider.SetSilently(Progress);
        reload();
    }

    /// <summary>Puts a place of the score under the cursor, and the film above it there, too.</summary>
    protected void MoveTo(float place)
    {
        // Beats that have vanished are to be played again.
        if (place < displacement) StoreAllObj();
        ForgetAnswers();
        clock.Time = clock.TimeAt(Math.Clamp(place, 0, curTrackRender.totalWidth));
        FollowClock();
        _updateCurBeatIndex();
        onSeekVideoCallback?.Invoke(curPlayTime * 1000);
        // The film waits for the end of the count-down, as the strip does.
        onPauseVideoCallback?.Invoke();
    }

    /// <summary>The beat that lies under the cursor is the next to be played.</summary>
    protected virtual void _updateCurBeatIndex() => collisionIndex = RowSearch.IndexAt(curTrackRender.beatWidthOffsetArr, Reached);

    public void SliderController(float value)
    {
        if (isRun || !IsLoaded) return;
        if (value > 0)
        {
            MoveTo(curTrackRender.totalWidth * value);
            return;
        }
        CLog.E(tag, "重置");
        bool wasCounting = isTimer == 1;
        Restart();
        if (wasCounting) Play();
    }

    void Timer()
    {
        if (isTimer != 1) return;
        currentTime += Time.Delta;
        if (currentTime < 1) return;
        currentTime = 0;
        if (--curTime > 0)
        {
            ShowCount();
            return;
        }
        Run();
        OnCountedDown();
    }

    protected virtual void OnCountedDown() => onPlayVideoCallback?.Invoke();

    void ShowCount() => Part(showTime, "ShowTime").Get<Text>().Value = UploadChain.Text(curTime);

    void StopCount()
    {
        (isTimer, curTime, currentTime) = (0, CountFrom, 0);
        if (showTime != null) showTime.Active = false;
    }

    /// <summary>Without a count-down.</summary>
    protected void Run()
    {
        StopCount();
        isRun = true;
        // After a push the frets still show the chord of another place.
        FlashNext();
        TakeEar();
        _playBG();
    }

    /// <summary>Counts down from three, and then runs.</summary>
    public virtual void Play()
    {
        if (!IsLoaded || isRun) return;
        (isTimer, showTime.Active) = (1, true);
        ShowCount();
    }

    /// <summary>Counts only what is left of the count-down, and then runs.</summary>
    protected void CountDown(float left)
    {
        curTime = (int)MathF.Ceiling(left);
        currentTime = curTime - left;
        Play();
    }

    public virtual void Pause()
    {
        Halt();
        onPauseVideoCallback?.Invoke();
    }

    protected void Halt()
    {
        StopCount();
        sound.StopBacking();
        isRun = false;
    }

    public void BranchPlay() => Play();
    public void BranchPause() => Pause();

    void BtnAddListener(SceneObject row)
    {
        SceneObject toggle = Part(row, "StartOrPauseBtn");
        toggle.Get<Button>().Clicked.Add(() => PauseOrStart(toggle));
        Part(row, "Restart").Get<Button>().Clicked.Add(Restart);
    }

    public void PauseOrStart(SceneObject button)
    {
        Text label = button.GetInChildren<Text>(true);
        bool starts = label.Value == StartLabel;
        label.Value = starts ? PauseLabel : StartLabel;
        if (starts) Play();
        else Halt();
    }
}
