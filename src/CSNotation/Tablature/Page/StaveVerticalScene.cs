/*
 * Runs the screen around the upright page: it loads a score, drives the page from the buttons and
 * makes a picture to share. OnCreated turns the screen before OnFirstFrame lays the score out,
 * because the layout takes its width from the screen. parseBgt hands the result to the layer, and
 * then the recordings and the two events are connected. The buttons go by _isPlaying, which must
 * match the layer's run, so a stop that begins in the layer comes back through _pause. Leaving
 * turns the screen back before the scene is closed.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>A score of the library as an upright page, to be heard at any speed and shared as a picture.</summary>
public sealed class StaveVerticalScene : Component, IInterruptible
{
    const string tag = nameof(StaveVerticalScene), SceneName = "StaveVertical";

    /// <summary>The host's codes for the buttons 1 to 5.</summary>
    static readonly int[] Platforms = [22, 23, 24, 6, 1];

    [TemplateField] StaveVerticalLayer _staveLayer;
    [TemplateField]
    SceneObject _topPanel, _verticalButtonObj, _speedPanel, _shareTempPannel,
        _sharePanel, playControls, resetButtonObj, failureNode;
    [TemplateField] Image _playButton, _shareImage, shareCodeImg;
    [TemplateField] Slider _speedSlider;
    [TemplateField] Text speedText;
    /// <summary>Play, then pause.</summary>
    [TemplateField] Sprite[] _buttonImages;

    /// <summary>
    /// Changed in ShowPlaying alone, together with the buttons that show it.
    /// </summary>
    bool _isPlaying;

    /// <summary>The scene that the page was opened from, if that has told its name.</summary>
    public string lastSceneName { get; private set; } = "";

    /// <summary>
    /// Written by OnShareButtonClick and read by OnShareClick, so the picture must have been saved
    /// before a platform is chosen.
    /// </summary>
    static string PicturePath => Platform.DataFolder + "/share.png";

    protected override void OnCreated()
    {
        Turn(isUpright: true);
        if (!PlatformUtil.isiPhoneX()) return;
        resetButtonObj.setAnchorsPoint(new Vector2(0, 0.5f));
        resetButtonObj.setPosition(120, 0);
    }

    static void Turn(bool isUpright)
    {
        ScreenResolution.setOrientation(isUpright, false);
        ScreenResolution.SetRealAppropriateResolution();
    }

    protected override void OnFirstFrame()
    {
        StavePracticeData song = StavePracticeData.Instance;
        // A song without a score address opens the packaged demo instead.
        string path = string.IsNullOrEmpty(song.bgt_url) ? Platform.PackagedFolder + "/bgt/demo.bgt" : song.bgt_url;
        if (StavePractice.IsDeveloperTest && CSceneManager.GetParams("bgtName") != null) path = CSceneManager.GetStrParams("bgtPath");
        lastSceneName = CSceneManager.GetStrParams("lastScene");
        parseBgt(path, CSceneManager.GetStrParams("playTrackType") == "1" ? 1 : 0);

        var recordings = TabAudio.Find(song.mp3_url1, song.mp3_url2);
        // The pattern fails on null, so the layer gets both recordings or neither, and the backing
        // is switched on or off to match.
        if (recordings is var (performance, accompaniment))
        {
            _staveLayer.addAudioTrackName(performance, TrackAudioType.CurrentPlay);
            _staveLayer.addAudioTrackName(accompaniment, TrackAudioType.Accompaniment);
        }
        _staveLayer.setBackAudioEnable(recordings != null);
        _staveLayer.onStavePauseEvent = OnStavePauseEvent;
        _staveLayer.onStavePlayEndEvent = OnStavePlayEndEvent;

        string code = ApplicationData.Instance.app_down_url;
        shareCodeImg.Object.Active = !string.IsNullOrEmpty(code);
        if (shareCodeImg.Object.Active) ImageLoader.Instance.LoadImage(code, shareCodeImg);
    }

    public void parseBgt(string bgtPath, int trackIndex)
    {
        // The 30 taken off for baseWidth is the detMargin of 15 on both sides: a screen of 1080
        // leaves 1050 for the lines, while viewWidth stays 1080.
        float width = ScreenResolution.width;
        var paper = new RenderInfor
        {
            baseWidth = width - 30,
            viewWidth = width,
            top = 20,
            bottom = 50,
            detMargin = 15,
            spaceHeight = 22,
            baseNoteWidth = 35,
            type = 1,
        };
        try
        {
            MusicScoreRender score = MusicScoreUtil.LayOut(bgtPath, paper, 1);
            // Asking for track 1 of a score that has one track falls back to track 0. It is
            // settled before the vertical layout, which is made for a single track.
            if (trackIndex >= score.trackNum) trackIndex = 0;
            score = BGTUtil.layoutMusicScoreRenderToVertical(score, paper, out LineRender[] lines, true, trackIndex);
            _staveLayer.initData(paper, score, lines, trackIndex);
            // Follows initData, which opens the audio and fills the beat lookup that the answers
            // need.
            _staveLayer.startAudioProcess();
        }
        catch (IOException fault)
        {
            // If the layout fails this way, the layer gets no lines and IsLoaded stays false, so
            // the play button does nothing. Other kinds of exception are not caught here.
            CLog.W(tag, $"The score {bgtPath} cannot be shown: {fault.Message}");
            failureNode.Active = true;
        }
    }

    public void OnPlayButtonClick()
    {
        if (_isPlaying) _pause();
        else if (_staveLayer.IsLoaded) _play();
    }

    public void _play()
    {
        _staveLayer.Play();
        ShowPlaying(true);
    }

    public void _pause()
    {
        // Also reached from the layer's own events, when the run has already stopped; isRun is
        // then just set to 0 once more and the sound stopped again.
        _staveLayer.Pause();
        ShowPlaying(false);
    }

    void IInterruptible.Interrupt()
    {
        if (_isPlaying) _pause();
    }

    /// <summary>A tap on the page has stopped it.</summary>
    public void OnStavePauseEvent() => _pause();
    public void OnStavePlayEndEvent() => _pause();

    void ShowPlaying(bool isPlaying)
    {
        _isPlaying = isPlaying;
        // The buttons around the page are hidden during a run and come back with a pause. The
        // speed panel is closed at the start and stays closed afterwards.
        _verticalButtonObj.Active = _topPanel.Active = !isPlaying;
        _playButton.Sprite = _buttonImages[isPlaying ? 1 : 0];
        if (isPlaying) _speedPanel.Active = false;
    }

    public void OnSpeedButtonClick() => _speedPanel.Active = !_speedPanel.Active;
    public void OnOriginalSpeedClick() => _speedSlider.Value = 1;

    public void OnSpeedValueChange(float value)
    {
        // The label and the layer both get the stepped speed and not the raw slider value, so what
        // is shown is what is played, to one decimal.
        float speed = StavePractice.SpeedStep(value);
        speedText.Value = $"{speed:0.0}×";
        _staveLayer.SetSpeed(speed);
    }

    public void OnResetButtonClick()
    {
        PanelManager.ShowToast(1, "重新开始");
        _staveLayer.Reset();
    }

    public void OnVerticalButtonClick()
    {
        // Read before Leave, which goes back a scene and may change the parameters.
        string guitar = CSceneManager.GetStrParams("isGuitar") == "1" ? "&isGuitar=1" : "";
        Leave();
        CSceneManager.Open("LoadResourceScene",
            $"redirect=StavePractice&scoreId={StavePracticeData.Instance.scoreId}&scoreLibrary=true{guitar}");
    }

    public void OnBackButtonClick()
    {
        BLEHelper.instance.TurnOffAllLight();
        Leave();
    }

    /// <summary>Turns first: the screen below may want to stand upright again.</summary>
    static void Leave()
    {
        Turn(isUpright: false);
        CSceneManager.BackScene();
    }

    public void OnShareButtonClick()
    {
        // The controls make way for the share panel just while the picture is taken, and the next
        // call brings them back before anything is saved.
        ShowForPicture(true);
        Texture picture = UtilTools.CaptureCamera(Camera.Main, new Rect(0, 0, Platform.ScreenWidth, Platform.ScreenHeight));
        ShowForPicture(false);
        CLog.i(tag, PicturePath);
        if (!UploadChain.SavePicture(picture, PicturePath))
        {
            // Nothing else holds the picture when saving has failed, so it is freed here and the
            // share panel stays shut.
            Destroy(picture);
            return;
        }

        // The last picture belongs to the old sprite; without this each share would leave a whole
        // screen's texture in memory.
        if (_shareImage.Sprite != null) Destroy(_shareImage.Sprite.Texture);
        (_shareImage.Sprite, _shareImage.PreserveAspect) = (new Sprite(picture), true);
        _sharePanel.Active = true;
    }

    void ShowForPicture(bool isTaken)
    {
        playControls.Active = _topPanel.Active = !isTaken;
        _shareTempPannel.Active = isTaken;
        _speedPanel.Active = false;
    }

    public void OnShareClick(int type)
    {
        // The buttons count from 1 and the array from 0, so button 4 sends the code 6. Numbers
        // outside 1 to 5 are ignored.
        if (type >= 1 && type <= Platforms.Length) NativeBridgeHelper.ShareImage(PicturePath, (SSDKPlatformType)Platforms[type - 1]);
    }

    public void OnCloseSharePanelClick() => _sharePanel.Active = false;
}
