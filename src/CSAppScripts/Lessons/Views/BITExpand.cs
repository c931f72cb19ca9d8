/*
 * Builds one card for each entry of the resource's extendInfoArr and opens what a tapped card
 * holds. Show rebuilds the row and closes whatever was open; a tap goes to onItemClick, which runs
 * the registered pause action first and then branches on infoType. Pictures and films share one
 * overlay that ShowDisplay switches, sounds go through AudioManager, and scores and lessons leave
 * for another scene. Addresses of pictures, sounds and films pass through SourceOf before they are
 * loaded. Hidden and OnDestroyed end a sound that a card has started.
 */
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>A row of cards with further material: a picture, a sound, a video, a score to practise, another lesson.</summary>
public sealed class BITExpand : ResourceView
{
    /// <summary>
    /// The values of infoType in the lesson data. Image to Url must stay consecutive and in step
    /// with the icons array in Fill, which is indexed by infoType - Image.
    /// </summary>
    public const int Default = 0, Image = 1, Audio = 2, Video = 3, Stave = 4, Lesson = 5, Url = 6;
    const float CardWidth = 200;

    [TemplateField] SceneObject scrollObj, contentObj, closeObj, expandItemObj, shadeObj;
    [TemplateField] MediaPlayer mediaPlayer;
    [TemplateField] VideoDisplay displayUI;
    [TemplateField] StageEngine.Image displayImg;
    [TemplateField] Sprite spImg, spAudio, spWeb, spVideo, spStave, spLesson;
    Action onPausePlayer;
    /// <summary>
    /// True from the tap that starts a sound card until the sound's end callback or StopAudio. It
    /// decides whether the next tap on a sound card starts or stops.
    /// </summary>
    bool isAudioPlaying;

    protected override ResourceType BarKind => ResourceType.ResourceType_Image;

    public static BITExpand Create() => Make<BITExpand>("Prefabs/Event/BITExpand");

    protected override void OnCreated()
    {
        ClickListener.Get(closeObj).onClick = _ => onDisplayClose();
        ClickListener.Get(displayImg).onClick = _ => ShowDisplay(null);
        ClickListener.Get(displayUI).onClick = _ => ShowDisplay(null);
        mediaPlayer.Events.Add(OnVideoEvent);
    }

    protected override void OnDestroyed() => StopAudio();

    /// <summary>It runs before a card opens.</summary>
    public void registerPausePlayer(Action action) => onPausePlayer = action;
    /// <summary>
    /// Left empty, so neither a close button nor a remove callback is attached to this view;
    /// closeObj closes the overlay alone.
    /// </summary>
    public override void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback) { }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        // A resource that is null or holds other data gives an empty row instead of an error.
        setUI((bitResource?.data as ExpandData?)?.extendInfoArr ?? []);
        base.Show(parent, bitResource, mode);
        ShowDisplay(null);
    }

    public override void Hidden()
    {
        StopAudio();
        ShowDisplay(null);
        base.Hidden();
    }

    void setUI(ExpandInfo[] cards)
    {
        // The view is reused for other resources, so the cards of the one before have to go first.
        contentObj.removeAllChildren();
        float width = CardWidth * cards.Length;
        contentObj.setContentSize(width, contentObj.Rect.Size.y);
        // What does not fit on the screen is reached by scrolling.
        scrollObj.setContentSize(MathF.Min(width, ScreenResolution.width), scrollObj.Rect.Size.y);
        // With three cards the content is 600 wide and the cards stand at x = 0, 200 and 400. Each
        // click handler captures the info of its own card.
        foreach ((int index, ExpandInfo info) in cards.Index())
        {
            SceneObject card = Copy(expandItemObj, contentObj.Transform);
            (card.Name, card.Active) = ("ExpandItem" + index, true);
            card.setPositionX(CardWidth * index);
            Fill(card, info);
            ClickListener.Get(card).onClick = _ => onItemClick(info);
        }
    }

    void Fill(SceneObject card, ExpandInfo info)
    {
        card.getChildByName("NameText").setText(info.title ?? "");
        Load(info.coverUrl, card.getChildByName("ThumbImage").Get<StageEngine.Image>(), null);
        SceneObject duration = card.getChildByName("DurText");
        // A duration below one second counts as none, and its label is hidden.
        duration.Active = info.duration >= 1;
        duration.setText(TimeUtil.TimeUtil.secToMmSs(info.duration));
        Sprite[] icons = [spImg, spAudio, spVideo, spStave, spLesson, spWeb];
        // The range check keeps the index inside the array: Lesson is 5 and takes icons[4],
        // spLesson, while Default or an unknown number leaves the template's icon as it is.
        if (info.infoType is >= Image and <= Url)
            card.getChildByName("IconImage").Get<StageEngine.Image>().Sprite = icons[info.infoType - Image];
    }

    /// <summary>The lesson's own copy, or a web address. A card cannot name any other file of this device.</summary>
    static string SourceOf(string address)
    {
        if (string.IsNullOrEmpty(address)) return null;
        string file = FileOf(address);
        // Existing is not enough: the file must also lie below the lessons folder, because the
        // address comes from lesson data and could lead elsewhere on the device.
        if (File.Exists(file) && SafePath.IsInside(Platform.DataFolder + "/lessons", file)) return file;
        // What is not an absolute http or https address gives null, which the callers treat as
        // nothing to load.
        return Uri.TryCreate(address, UriKind.Absolute, out Uri uri) && uri.Scheme is "http" or "https" ? address : null;
    }

    static void Load(string address, StageEngine.Image image, Action then)
    {
        // Without a usable source the callback still runs at once, so the caller's next step does
        // not wait for a load that never starts.
        if (SourceOf(address) is { } source) ImageLoader.Instance.LoadImage(source, image, false, then, true);
        else then?.Invoke();
    }

    void onItemClick(ExpandInfo info)
    {
        // Runs for every kind of card, before the branch, so that whatever registered it is paused
        // before new material starts.
        onPausePlayer?.Invoke();
        switch (info.infoType)
        {
            case Image:
                ShowDisplay(displayImg);
                // Unseen until it is there: the card before must not stand in for a picture that fails.
                Tween.Kill(displayImg);
                // ShowPicture tests this sprite: while it is null the picture stays transparent,
                // also when the address was refused and the callback came at once.
                displayImg.Sprite = null;
                displayImg.Color = Color.white.WithAlpha(0);
                Load(info.content, displayImg, ShowPicture);
                break;
            // Must stand before the case that starts a sound. While one runs, a tap on any sound
            // card only stops it, and the next tap starts a sound.
            case Audio when isAudioPlaying:
                StopAudio();
                break;
            case Audio when SourceOf(info.content) is { } sound:
                // Set before the player is called, so that an end callback arriving early is not
                // overwritten by it.
                isAudioPlaying = true;
                if (File.Exists(sound)) AudioManager.Instance.PlayMp3(sound, null, () => isAudioPlaying = false);
                else AudioManager.Instance.PlayUrl(sound, null, () => isAudioPlaying = false);
                break;
            case Video:
                // Otherwise the sound of a card would run on under the film.
                StopAudio();
                PlayVideo(SourceOf(info.content));
                break;
            case Stave:
                LeaveFor(new() { ["redirect"] = "StavePractice", ["scoreId"] = info.content });
                break;
            case Lesson:
                LeaveFor(new() { ["redirect"] = "BITPlayer", ["mode"] = "play", ["lessonId"] = info.content });
                break;
        }
    }

    static void LeaveFor(Dictionary<string, object> parameters)
    {
        CSceneManager.BackScene();
        CSceneManager.Open("LoadResourceScene", parameters);
    }

    void StopAudio()
    {
        // AudioManager is shared, so it is told to stop only when a card of this view started the
        // sound; a sound begun elsewhere is left alone.
        if (isAudioPlaying) AudioManager.Instance.StopMp3();
        isAudioPlaying = false;
    }

    void PlayVideo(string source)
    {
        if (source == null) return;
        // Has to come before Play or OpenMedia, because ShowDisplay pauses the player each time.
        ShowDisplay(displayUI);
        // The film that is already open goes on from where it was paused and is not loaded again.
        if (source == mediaPlayer.Path)
        {
            mediaPlayer.Play();
            return;
        }
        mediaPlayer.Stop();
        mediaPlayer.OpenMedia(source, true);
    }

    void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        CLog.i(nameof(BITExpand), "OnVideoEvent: " + what);
        // Ready, started and failed all end the wait, so each takes the loading tip away; other
        // events leave it.
        if (what is not (MediaPlayerEvent.ReadyToPlay or MediaPlayerEvent.Started or MediaPlayerEvent.Error)) return;
        Tipsmanager.HideTips();
        // It was closed while it loaded.
        if (!displayUI.Object.Active) mediaPlayer.Pause();
    }

    /// <summary>The picture, the video or, with null, neither.</summary>
    void ShowDisplay(Graphic display)
    {
        // Pausing first covers every change: a film does not run on behind a picture or after the
        // overlay is closed.
        mediaPlayer.Pause();
        displayImg.Object.Active = display == displayImg;
        displayUI.Object.Active = display == displayUI;
        // The close button and the shade belong to the overlay and are there exactly when a
        // picture or film is.
        closeObj.Active = shadeObj.Active = display != null;
        if (display != null) Tipsmanager.ShowTips(TipType.TipType_none, Object, "正在加载...");
    }

    void ShowPicture()
    {
        // The load may finish after the view was destroyed, or without a picture; in both cases
        // nothing is made visible.
        if (this != null && displayImg.Sprite != null) displayImg.Color = Color.white;
    }

    /// <summary>
    /// The close button also stops the film, whereas a tap on the picture or the film goes through
    /// ShowDisplay alone and merely pauses it.
    /// </summary>
    void onDisplayClose()
    {
        ShowDisplay(null);
        mediaPlayer.Stop();
    }
}
