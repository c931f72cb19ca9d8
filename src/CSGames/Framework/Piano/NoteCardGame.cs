using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>Cards come along, each with a note of a score, and leave when it has been played. Each is a question of its own.</summary>
public abstract class NoteCardGame : PianoNoteGame
{
    protected const int MostMistakes = 3;
    const float HintTime = 3, HintAfterMistake = 0.1f;

    /// <summary>What the card does. An answered one has its stars and waits for the host.</summary>
    enum CardStage { None, Coming, Waiting, Answered, Leaving }

    /// <summary>Seconds for an answer, 0 for any.</summary>
    protected float waitTime;
    BeatRender[] beats = [];
    MeasureRender[] measures = [];
    int curPictureBeatIndex;
    CardStage stage;
    bool isRunning, isTimedOut;

    [NotCopied] protected BeatRender curBeatRender { get; private set; }
    /// <summary>Mistakes with this card.</summary>
    [NotCopied] protected int selectTime { get; set; }
    /// <summary>The card's time runs from the start or from a pause, and not from when the card set out.</summary>
    [NotCopied] protected bool IsAtStart { get; private set; }

    /// <summary>The key that the card's note is written in.</summary>
    protected int Signature => measures[curBeatRender.measureRenderIndex].key;
    public int[] curPitchArr => curBeatRender.pitchArr ?? [];
    /// <summary>Those of the card's notes that are struck; the others are held on from the card before.</summary>
    protected int[] Asked => Stroke.StruckOf(curBeatRender, curPitchArr);
    protected int CardCount => beats.Length;
    /// <summary>Of all cards.</summary>
    protected IEnumerable<int> Pitches => beats.SelectMany(beat => beat.pitchArr);
    protected bool HasNextCard => curPictureBeatIndex < beats.Length;
    /// <summary>The card has no stars yet.</summary>
    bool IsOpen => stage is CardStage.Coming or CardStage.Waiting;

    public bool IsCardWaiting => IsWaiting;
    /// <summary>From the answer until the next card has arrived.</summary>
    protected bool IsCardOver => stage is not (CardStage.None or CardStage.Waiting);
    protected override bool HasBegun => isRunning;
    protected override bool IsWaiting => isRunning && stage == CardStage.Waiting;

    /// <summary>2 or 3 for keys that all lie in groups of so many black ones, else -1.</summary>
    public static int GetKeyType(int[] keys) => KeyData.Of(keys).keyGroupType;

    // What the card looks like

    /// <summary>Brings in a card for <see cref="curBeatRender"/>.</summary>
    protected abstract void BringCard(Action arrived);
    protected abstract void SendCardAway(Action gone);
    /// <summary>At once. There may be none.</summary>
    protected abstract void RemoveCard();
    protected abstract void ShowMistake();

    // What a game may decide

    /// <summary>A note without one is passed over.</summary>
    protected virtual bool HasPicture(BeatRender beat) => true;
    protected virtual bool IsPatient => waitTime <= 0;
    protected virtual bool HasKeys => true;
    /// <summary>The key of the screen that stands for a note.</summary>
    protected virtual int KeyOf(int pitch) => pitch;
    /// <summary>Seconds from the answer to the host's stars.</summary>
    protected virtual float RecordDelay => 0;
    protected virtual GameResultInfo ResultOfCard(Action goOn) => ResultOf(selectTime, HasNextCard ? goOn : null);
    protected virtual void OnAnsweredCardLeaving() { }
    protected virtual void OnLastCardGone() { }

    // The score

    /// <param name="namesThings">Its pitches name pictures.</param>
    protected TrackRender ReadScore(string url, bool namesThings = false)
    {
        string score = LessonUtil.URLtoLessonPath(url, false);
        SharedEngine.Scores.Claim(this);
        BGTParse.parse(File.Exists(score) ? score : Platform.PackagedFolder + "/bgt/demo.bgt", new BgtConfig(0));
        TrackRender[] tracks = BGTParse.render(
            new RenderInfor { baseNoteWidth = 60, spaceHeight = 60, viewWidth = 1334, viewHeight = 240, type = 1 },
            [0]).trackRenderArr;
        WrittenPitch.Take(tracks, namesThings);
        TrackRender track = tracks[0];
        beats = [.. Stroke.Of(track).Select(stroke => track.beatRenderArr[stroke.Beat]).Where(beat => HasPicture(beat))];
        (measures, curPictureBeatIndex) = (track.measureRenderArr, 0);
        return track;
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        isRunning = true;
        if (stage == CardStage.None) layoutCurrentTwoBirdBeatNode();
        if (IsOpen) Await(isStart: true);
    }

    /// <summary>A card that nobody sees is not answered wrong when its time is over.</summary>
    protected override void _BranchPause()
    {
        isRunning = false;
        DropWaits(OnWaitOver);
        DropWaits(ShowHighLight);
    }

    /// <summary>A card without an answer comes in anew when the game begins again.</summary>
    protected void StopCards()
    {
        if (IsOpen) curPictureBeatIndex--;
        DropWaits();
        TakeCardAway();
        (isRunning, stage) = (false, CardStage.None);
    }

    // The cards

    protected void reloadSinglePicture()
    {
        curPictureBeatIndex = 0;
        layoutCurrentTwoBirdBeatNode();
    }

    void layoutCurrentTwoBirdBeatNode()
    {
        TakeCardAway();
        if (!HasNextCard)
        {
            OnLastCardGone();
            return;
        }
        (curBeatRender, selectTime, isTimedOut, stage) = (beats[curPictureBeatIndex++], 0, false, CardStage.Coming);
        Pipeline.Clear();
        BringCard(() => stage = CardStage.Waiting);
        if (isRunning) Await(isStart: false);
    }

    void TakeCardAway()
    {
        DropWaits(OnWaitOver);
        ClearHighLight();
        RemoveCard();
    }

    /// <summary>The card that waits comes in once more. Its mistakes still count.</summary>
    protected void RebuildCard()
    {
        if (!IsOpen) return;
        int mistakes = selectTime;
        curPictureBeatIndex--;
        layoutCurrentTwoBirdBeatNode();
        selectTime = mistakes;
    }

    // Time and hints

    void Await(bool isStart)
    {
        IsAtStart = isStart;
        WaitTimeModeNote();
        HintAfter(HintTime);
    }

    /// <summary>Time for an answer begins anew.</summary>
    protected void WaitTimeModeNote()
    {
        DropWaits(OnWaitOver);
        if (!IsPatient) After(waitTime, OnWaitOver);
    }

    void OnWaitOver() => TimeOut();

    protected virtual void TimeOut()
    {
        (isTimedOut, selectTime) = (true, MostMistakes);
        AnswerWrong();
    }

    void HintAfter(float seconds)
    {
        DropWaits(ShowHighLight);
        if (HasKeys) After(seconds, ShowHighLight);
    }

    void ShowHighLight()
    {
        foreach (int pitch in Asked) keyboard.OnLightKeyForPitch(KeyOf(pitch));
    }

    void ClearHighLight()
    {
        DropWaits(ShowHighLight);
        if (!HasKeys) return;
        foreach (int pitch in Asked) keyboard.OnClearLightKey(KeyOf(pitch));
    }

    // Answers

    /// <param name="counts">The third mistake ends the question.</param>
    protected void AnswerWrong(bool counts = true)
    {
        companion.Wonder();
        ShowMistake();
        if (counts && ++selectTime >= MostMistakes) EndCard();
        else HintAfter(HintAfterMistake);
    }

    protected virtual void EndCard()
    {
        stage = CardStage.Answered;
        DropWaits(OnWaitOver);
        ClearHighLight();
        if (RecordDelay > 0) After(RecordDelay, PostToServer);
        else PostToServer();
    }

    void PostToServer() => GameEnd(ResultOfCard(GoOn));

    /// <summary>The card leaves, and the next one comes. One that nobody answered leaves quietly, and earns nothing.</summary>
    void GoOn()
    {
        if (stage != CardStage.Answered) return;
        stage = CardStage.Leaving;
        if (!isTimedOut)
        {
            OnAnsweredCardLeaving();
            AddScore();
        }
        SendCardAway(layoutCurrentTwoBirdBeatNode);
    }
}
