/*
 * Joins the operate bar's play button, the lesson's play and pause callbacks and the actual
 * player, which subclasses supply through Play, Pause, IsFilePlaying and PartPlayed. A click runs
 * onPlayClick, which inverts the playing state and passes it to onPlay; that moves the player and
 * reports the position.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>A view that plays a file in step with the lesson's clock: a sound, or a film beside the lesson's own.</summary>
public abstract class MediaView : ResourceView, IBITResourcePlayObject
{
    /// <summary>
    /// Below 1 the players add the time passed since a Play event to its position; from 1 on they
    /// take the event's position as it is.
    /// </summary>
    [NotCopied] public int inLiveMode;

    onPlayCallBack playCallback;
    onPauseCallBack pauseCallback;

    protected override ResourceType BarKind => ResourceType.ResourceType_Video;
    protected abstract bool IsFilePlaying { get; }
    /// <summary>Where in the file it stands, from 0 to 1.</summary>
    protected abstract float PartPlayed { get; }

    public abstract void Play();
    public abstract void Pause();

    public void setInLiveMode(int mode) => inLiveMode = mode;
    public void registerPlayCallback(onPlayCallBack callback) => playCallback = callback;
    public void registerPauseCallback(onPauseCallBack callback) => pauseCallback = callback;
    // A file neither scrolls nor reports its end.
    public void registerScrollCallback(onScrollCallBack callback) { }
    public void registerEndCallback(onEndCallBack callback) { }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        base.Show(parent, bitResource, mode);
        // Modes other than these three keep the place and size the view already has.
        if (mode is BITShowMode.BITShowMode_Record or BITShowMode.BITShowMode_Master) Place(new(-20, -100), new(500, 400));
        else if (mode == BITShowMode.BITShowMode_Branch) Place(Vector2.zero, parent.getContentRectSize());
    }

    void Place(Vector2 position, Vector2 size)
    {
        Object.setPosition(position);
        Object.setContentSize(size);
    }

    public override void Hidden()
    {
        // Must come before the view is switched off, because the players ignore Pause when they
        // are not running.
        Pause();
        base.Hidden();
    }

    public override void BITPause(BITEvent? bitEvent, bool userPaused) => Pause();

    protected override void onPlayClick()
    {
        bool plays = !IsFilePlaying;
        // The bar exists here, since the click handler is attached only together with one.
        curItemOperate.setPlayStatus(plays ? 1 : 0);
        onPlay(plays);
    }

    public void onPlay(bool isPlay)
    {
        // Read before the player is touched, so that the callback gets the position at the moment
        // of the request.
        float part = PartPlayed;
        if (isPlay)
        {
            playCallback?.Invoke(this, 1, -1, part, 0);
            Play();
            return;
        }
        // Here the player stops before the callback is told; on play the callback comes first.
        Pause();
        pauseCallback?.Invoke(this, part);
    }
}
