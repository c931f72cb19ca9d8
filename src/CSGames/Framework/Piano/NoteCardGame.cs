using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>Pictures come along, each with a note of a score, and leave when it has been played. Each is a question of its own.</summary>
public abstract class NoteCardGame : PianoNoteGame
{
    const int MostMistakes = 3;
    const float HintTime = 3, HintAfterMistake = 0.1f;

    [TemplateField] protected SceneObject card;

    /// <summary>Seconds for an answer, 0 for any.</summary>
    protected float waitTime;
    BeatRender[] beats = [];
    int curPictureBeatIndex, selectTime;
    bool isPlay, isHere;
    /// <summary>The card has no stars yet. Its time runs from when it sets out.</summary>
    bool isOpen;

    protected readonly SinglePictureNode _ddSinglePictureNode = new();

    public bool isKeyDown => _ddSinglePictureNode.isKeyDown;
    [NotCopied] public int[] curPitchArr { get; private set; } = [];

    protected override bool HasBegun => isPlay;
    protected override bool IsWaiting => isPlay && isKeyDown;

    protected abstract void Draw(in BeatRender beat);
    /// <summary>How the picture looks after an answer, or null while it waits for one.</summary>
    protected abstract void Show(bool? isRight);

    /// <summary>A note without one is passed over.</summary>
    protected virtual bool HasPicture(BeatRender beat) => true;
    protected virtual void OnCardLeaving() { }

    protected void ForgetAttempts()
    {
        if (isKeyDown) selectTime = 0;
    }

    bool IsGameOver => curPictureBeatIndex >= beats.Length;

    // The score

    protected void StopCards()
    {
        DropWaits();
        ClearHighLight();
        Tween.Kill(card.Transform);
        _ddSinglePictureNode.gameObject = card;
        isPlay = isHere = isOpen = _ddSinglePictureNode.isKeyDown = false;
    }

    protected TrackRender ReadScore(string url)
    {
        string score = LessonUtil.URLtoLessonPath(url, false);
        SharedEngine.Scores.Claim(this);
        BGTParse.parse(File.Exists(score) ? score : Platform.PackagedFolder + "/bgt/demo.bgt", new BgtConfig(0));
        TrackRender track = BGTParse.render(
            new RenderInfor { baseNoteWidth = 60, spaceHeight = 60, viewWidth = 1334, viewHeight = 240, type = 1 },
            [0]).trackRenderArr[0];
        beats = [.. Stroke.Of(track).Select(stroke => track.beatRenderArr[stroke.Beat]).Where(beat => HasPicture(beat))];
        return track;
    }

    protected void reloadSinglePicture()
    {
        curPictureBeatIndex = 0;
        layoutCurrentTwoBirdBeatNode();
    }

    /// <summary>A card that nobody sees is not answered wrong when its time is over.</summary>
    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        isPlay = true;
        if (isOpen) Await();
    }

    protected override void _BranchPause()
    {
        isPlay = false;
        DelWaitTime();
        DropWaits(ShowHighLight);
    }

    // The pictures

    void layoutCurrentTwoBirdBeatNode()
    {
        Tween.Kill(card.Transform);
        card.Active = !IsGameOver;
        if (IsGameOver)
        {
            log("游戏结束 弹出结果页");
            return;
        }
        ref BeatRender beat = ref beats[curPictureBeatIndex++];
        (curPitchArr, selectTime, isHere, isOpen) = (beat.pitchArr, 0, true, true);
        Pipeline.Clear();
        Draw(beat);
        Show(null);
        _ddSinglePictureNode.initBeatNode();
        if (isPlay) Await();
    }

    /// <summary>Time for an answer begins anew.</summary>
    protected void Await()
    {
        WaitTimeModeNote();
        HintAfter(HintTime);
    }

    protected void WaitTimeModeNote()
    {
        DelWaitTime();
        if (waitTime > 0) After(waitTime, OnWaitOver);
    }

    void DelWaitTime() => DropWaits(OnWaitOver);

    void HintAfter(float seconds)
    {
        DropWaits(ShowHighLight);
        After(seconds, ShowHighLight);
    }

    void ShowHighLight()
    {
        foreach (int pitch in curPitchArr) keyboard.OnLightKeyForPitch(pitch);
    }

    void ClearHighLight()
    {
        DropWaits(ShowHighLight);
        foreach (int pitch in curPitchArr) keyboard.OnClearLightKey(pitch);
    }

    // Answers

    protected void AnswerRight()
    {
        companion.Cheer();
        Show(true);
        Pulse();
        EndCard();
    }

    /// <param name="counts">The third mistake ends the question.</param>
    protected void AnswerWrong(bool counts = true)
    {
        companion.Wonder();
        Play("PianoGame/uhOh");
        Show(false);
        Pulse().OnEnd(() => Show(null));
        if (counts && ++selectTime >= MostMistakes) EndCard();
        else HintAfter(HintAfterMistake);
    }

    void OnWaitOver()
    {
        selectTime = MostMistakes;
        AnswerWrong();
    }

    Tween Pulse()
    {
        Tween.Kill(card.Transform);
        card.Transform.LocalScale = Vector3.one;
        return Tween.Scale(card.Transform, 1.1f, GrowTime).Loops(2, LoopKind.ThereAndBack);
    }

    void EndCard()
    {
        isOpen = _ddSinglePictureNode.isKeyDown = false;
        DelWaitTime();
        ClearHighLight();
        PostToServer();
    }

    void PostToServer() => GameEnd(ResultOf(selectTime, IsGameOver ? null : GameOver));

    /// <summary>The picture leaves, and the next one comes.</summary>
    void GameOver()
    {
        if (!isHere) return;
        isHere = false;
        OnCardLeaving();
        _ddSinglePictureNode.Leave(layoutCurrentTwoBirdBeatNode);
    }
}
