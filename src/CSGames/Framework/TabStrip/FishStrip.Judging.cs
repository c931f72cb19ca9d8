using com.quorble.Audio;
using CSNotation;

namespace CSGames;

// A beat arrives at the cursor, is asked for, and is marked by the answer.
public abstract partial class FishStrip
{
    [NotCopied] public bool enableAudioProcess = true;
    /// <summary>Beats hit since the last restart.</summary>
    [NotCopied] public int rightBeatNum;

    [NotCopied] protected readonly StripEar ear = new();
    [NotCopied] readonly Dictionary<int, int> results = [];
    [NotCopied] FretLights lights = new();

    protected abstract APMode EarModes { get; }
    /// <summary>Has the beat judged; the answer goes to <see cref="audioCallBack"/>.</summary>
    protected abstract void _dispatchGameBeatRender(int index);
    public void dispatchGameAudioEvent(AudioEvent audioEvent) => AudioProcess.audioDispatch(audioEvent);
    /// <summary>Told of each beat that is marked.</summary>
    protected virtual void updateGameScore(int status) { }

    /// <summary>The share of the beats with notes that were hit; 0 when there are none.</summary>
    protected float RightShare
    {
        get
        {
            int sounding = curTrackRender.beatRenderArr.Count(beat => !Stroke.IsSilent(beat) && beat.noteRenderArr is { Length: > 0 });
            return sounding == 0 ? 0 : (float)rightBeatNum / sounding;
        }
    }

    public void initAudioWarp()
    {
        if (!isInBranchTimeLine || !StripEar.Exists)
        {
            ear.Open(EarModes, audioCallBack);
            AudioProcess.startTune();
            AudioProcess.enableTuneCal(0);
        }
        if (!BLEHelper.instance.isVolumeCosplaMode) return;
        AudioProcess.setRecordVolumeCallback(TabAudio.recordVolumeCallback);
        AudioProcess.enableRecordVolumeCal(1);
    }

    public virtual void startAudioProcess()
    {
        if (!StripEar.Exists) return;
        StripEar.Listen(audioCallBack);
        AudioProcess.enableCal(1);
        resetAudioES();
    }

    /// <summary>Other views of a lesson listen too; each takes the answers when its run begins.</summary>
    protected virtual void TakeEar()
    {
        if (_panelLayer != this) ear.BeginRun();
        _panelLayer = this;
    }

    bool HasLights => FretLights.CanShow(curTrackRender) && !BLEHelper.instance.isVolumeCosplaMode;

    void FlashNext()
    {
        if (HasLights) lights._findAndTurnOnNextBeatToFlash(curTrackRender, collisionIndex);
    }

    protected virtual void Arrive(int index)
    {
        FlashSpot();
        bool hasNotes = BeatAt(index).isEmpty != 1;
        if (hasNotes && HasLights) lights._turnOnBeatRenderLight(curTrackRender, index, false);
        FlashNext();
        if (hasNotes && enableAudioProcess)
        {
            // Nobody plucks a note that is only held on.
            if (StripEar.TryGetTiedResult(curTrackRender, index, results, out int held)) dealAudioCallBack(held, index);
            else _dispatchGameBeatRender(index);
        }
        Bounce(BeatNode(index));
    }

    /// <param name="reserve">The beat's index.</param>
    public static void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        try
        {
            CLog.i(tag, $"audioCallBack status:{status} ,reserve:{reserve}");
            dealAudioCallBack(ApplicationData.Instance.sfftFlag ? AudioProcess.getNewStatus(status, offsetTime) : status, reserve);
        }
        catch (Exception fault)
        {
            CLog.Ex("错误", fault);
        }
    }

    /// <summary>Beats are to be played anew; what is still on its way is about those before.</summary>
    void ForgetAnswers()
    {
        ear.BeginRun();
        results.Clear();
    }

    static void dealAudioCallBack(int status, int index)
    {
        if (_panelLayer == null) return;
        _panelLayer.changeBeatNode(StripEar.Keep(_panelLayer.curTrackRender, index, _panelLayer.results, status), index);
    }

    /// <summary>A hit beat vanishes in stars, a missed one swims on in other colours. One that is out of view counts for nothing.</summary>
    public void changeBeatNode(int status, int index)
    {
        SceneObject node = BeatNode(index);
        // Muted strings look like any others here: who strums them is right, and so is who mutes them. They count for neither.
        bool isMuted = Stroke.IsMuted(BeatAt(index));
        if (node == null || status == 0 && isMuted) return;
        if (!isMuted) updateGameScore(status);
        if (status == 0)
        {
            ShowMiss(BeatAt(index), node);
            return;
        }
        ShowStar();
        if (!isMuted) rightBeatNum++;
        if (status is >= 1 and <= 5) beats.TakeAway(index);
    }
}
