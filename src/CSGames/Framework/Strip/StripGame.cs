using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>A game around the first track of a score on the staff strip. It draws its own mark in place of the strip's cursor.</summary>
public abstract class StripGame : LittleGameBase
{
    [TemplateField] protected MusicalNotationGamePractice mnPractice;
    [TemplateField] protected MusicalNotationGameLayer mnLayer;
    [TemplateField] protected Text scoreText;

    /// <summary>What stands on the beats in view.</summary>
    protected readonly Dictionary<int, SceneObject> customObjDic = [];
    protected BeatRender[] beats = [];

    protected int NoteCount => beats.Count(beat => beat.isEmpty != 1);

    /// <summary>Seconds in which the strip moves so far, at the speed that it has at a moment of the score.</summary>
    protected float SecondsFor(float way, float at) => mnLayer.Clock.SecondsFor(way, at);

    /// <summary>What stands on a beat; null leaves the note alone. Nothing stands where a note is only held on.</summary>
    protected virtual SceneObject MakeNode(in BeatRender beat) => null;
    /// <summary>The strip has reached its end.</summary>
    protected abstract void OnGameOver();

    protected static string Local(string url) => LessonUtil.URLtoLessonPath(url, false);

    protected override void OnCreated()
    {
        mnPractice.onGameOverEvent = _ => OnGameOver();
        mnLayer.onBeatSelectedEvent = (_, _) => OnBeatSelectedEvent();
    }

    /// <summary>Backing tracks belong to the ear, also where nobody listens.</summary>
    protected void NeedBacking() => SharedEngine.OpenEar(this, APMode.APMode_Flow);

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        SharedEngine.Ear.Release(this);
    }

    /// <summary>Score and music are local files; null is no music at all. The strip stands at its start afterwards.</summary>
    protected void OnDrawStaveUI(string score, string music, StripLayout layout)
    {
        mnPractice.initUI(layout.NoteWidth, layout.LineSpace, layout.TrackSpace, layout.HeadMeasures,
            false, layout.CursorOffset, false, true, false);
        mnLayer.OnCustomBeatNodeCreateEvent = OnCustomBeatNodeCreateEvent;
        mnLayer.OnCustomBeatNodeRemoveEvent = OnCustomBeatNodeRemoveEvent;
        mnLayer.NamesThings = layout.NamesThings;
        mnPractice.initData(score);
        mnPractice.EnableAudioProcess = layout.Listens;
        mnPractice.EnableMidiPlay = false;
        mnLayer.changeTrack(0);
        mnPractice.Reset();
        if (music != null)
        {
            mnPractice.ClearAudioTracks();
            mnPractice.AddAudioTrackPath(music, true);
            mnPractice.EnableBackAudioPlay = true;
        }
        beats = mnLayer.getTrackRender(0).beatRenderArr;

        mnLayer.setEnableScroll(false);
        mnLayer.GetScrollViewNode().getChildByName("Scrollbar Horizontal").Active = false;
        mnLayer.hiddenStringNode(!layout.ShowsLines);
        mnLayer.hiddenCursorNode(true);
        mnLayer.hiddenLyricsNode(!layout.ShowsWords);
        mnLayer.setLyricsOffset(layout.WordsRise);
        mnLayer.hiddenBeatNode(!layout.ShowsNotes);
        mnLayer.hiddenMeasureNode(!layout.ShowsNotes);
    }

    protected void PauseStrip()
    {
        mnPractice.Pause();
        mnLayer.setEnableScroll(false);
    }

    /// <summary>
    /// A node from a pool, with its template's picture and size in place of its last ones.
    /// It may come from the pool of the material before.
    /// </summary>
    public static SceneObject FromPool(SceneObject taker, string pool)
    {
        SceneObject node = taker.clone<SceneObject>(true, pool), template = (SceneObject)ObjectPool.getInstance().templateOf(pool);
        node.Get<Image>().Sprite = template.Get<Image>().Sprite;
        node.Rect.SizeDelta = template.Rect.SizeDelta;
        return node;
    }

    SceneObject OnCustomBeatNodeCreateEvent(int track, int beat)
    {
        // While the score is being laid, a piano part below the tune may be shown for a moment.
        if (track != 0) return null;
        // The first ones are asked for while the score is still being laid.
        beats = mnLayer.getTrackRender(0).beatRenderArr;
        return customObjDic[beat] = Stroke.IsTied(mnLayer.getTrackRender(0), beat) ? null : MakeNode(mnLayer.GetBeatRender(track, beat));
    }

    /// <summary>A node that has left the view soon stands on another beat.</summary>
    SceneObject OnCustomBeatNodeRemoveEvent(int track, int beat)
    {
        if (beat < 0) customObjDic.Clear();
        else customObjDic.Remove(beat);
        return null;
    }

    /// <summary>No beat stays selected.</summary>
    void OnBeatSelectedEvent()
    {
        mnLayer.EnableSelectBeat = false;
        mnLayer.EnableSelectBeat = true;
    }

    /// <summary>For a back button of the game's own.</summary>
    public void OnBackClick()
    {
        if (littleGameMode == LittleGameMode.Homework) SceneObject.FindComponent<HomeWorkScene>()?.onBackClick();
        else if (littleGameMode == LittleGameMode.In_Class) CEventManager.Instance.Send("OnBackButtonClick");
    }
}
