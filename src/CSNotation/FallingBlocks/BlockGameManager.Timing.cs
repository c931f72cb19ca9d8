using CSAppScripts;
using StageEngine;

namespace CSNotation;

// A note is judged when its key goes down and counted when it comes up.
public abstract partial class BlockGameManager<T>
{
    /// <summary>Milliseconds either side of a note.</summary>
    const int OnTimeWindow = 100, Window = 300;
    const int MostOfOnePitch = 5;

    /// <summary>The oldest first.</summary>
    readonly List<KeyEvent> keyEventList = [];

    long Now => (long)(Stream.curPlayTime * 1000);

    /// <param name="late">Milliseconds after the note.</param>
    public static int StatusOf(long late) => late switch
    {
        < -Window or > Window => 0,
        < -OnTimeWindow => 1,
        > OnTimeWindow => 4,
        _ => 5,
    };

    void onCollisionCallback(KeyEvent keyEvent)
    {
        if (keyEventList.Count(waiting => waiting.pitch == keyEvent.pitch) < MostOfOnePitch) keyEventList.Add(keyEvent);
    }

    /// <summary>
    /// Of quick notes on one key the nearest is meant, though one before it may still wait. Both hands may have the key at one moment.
    /// </summary>
    void JudgePress(int pitch)
    {
        if (!Stream.isRun) return;
        int[] waiting = [.. Enumerable.Range(0, keyEventList.Count)
            .Where(i => keyEventList[i].pitch == pitch && !keyEventList[i].isPressed)];
        long nearest = waiting.Select(i => keyEventList[i].startTime).OrderBy(time => Math.Abs(Now - time)).FirstOrDefault();
        foreach (int at in waiting)
            if (keyEventList[at].startTime == nearest) keyEventList[at] = calStatus(keyEventList[at]);
    }

    void JudgeRelease(int pitch)
    {
        for (int i = 0; i < keyEventList.Count; i++)
        {
            if (keyEventList[i].pitch != pitch || !keyEventList[i].isPressed) continue;
            // After the end of the piece it would count for the next run.
            if (Stream.isLoadGame) sendStatus(keyEventList[i]);
            keyEventList.RemoveAt(i--);
        }
    }

    protected virtual KeyEvent calStatus(KeyEvent note)
    {
        long late = Now - note.startTime;
        note = note with { stutus = StatusOf(late), startTime = Now, duration = note.duration - late / 1000f, isPressed = true };
        Image fill = BlockStream.FillOf(note.blockObj);
        fill.Object.Active = true;
        if (note.stutus == 0) return note;
        SceneObject block = note.blockObj;
        note.tweener = Tween.Fill(fill, 1, MathF.Max(0, note.duration)).SetEase(Ease.Linear).OnEnd(() =>
        {
            block.setColor(Stream.correctColor);
            fill.Object.Active = false;
        });
        return note;
    }

    void sendStatus(in KeyEvent note)
    {
        bool isCutShort = note.duration > 1 && (Now - note.startTime) / 1000f < note.duration / 2;
        if (isCutShort && note.tweener is { IsRunning: true }) StopFilling(note);
        if (note.stutus == 0) note.blockObj.setColor(Stream.errorColor);
        Stream.dealKeyCallback(note.stutus);
    }

    /// <summary>A long note was let go in its first half.</summary>
    protected virtual void StopFilling(in KeyEvent note) => note.tweener.Kill();

    protected override void OnFrame()
    {
        if (Stream.recognizeMode != BlockStream.OnScreenKeys) return;
        for (int i = 0; i < keyEventList.Count; i++)
        {
            if (keyEventList[i].stutus != 0 || Now <= keyEventList[i].startTime + Window) continue;
            sendStatus(keyEventList[i]);
            keyEventList.RemoveAt(i--);
        }
    }
}
