using CSNotation;

namespace CSGames;

/// <summary>For developers: logs a moment of a demonstration video and the time of a beat of its score, to be matched by hand.</summary>
public sealed class BITDemoEditor : Component
{
    const string tag = nameof(BITDemoEditor);

    [TemplateField] MediaPlayer _mediaPlayer;
    [TemplateField] SceneObject _staveContentNode;
    [TemplateField] Text _timeText;
    CCStaveLayer _staveLayer;
    float _videoDuration;

    protected override void OnCreated() => ScreenResolution.setOrientation(false);

    protected override void OnFirstFrame()
    {
        _mediaPlayer.Events.Add(OnVideoEvent);
        _mediaPlayer.OpenMedia(OwnOr("/mp4/class.mp4", "/lessons/1/film.mp4"), false);
        _staveLayer = CCStaveLayer.Create(false);
        _staveLayer.Transform.SetParent(_staveContentNode.Transform, false);
        _staveLayer.Object.Active = true;
        _staveLayer.initAudioWarp();
        _staveLayer.initData("demo.bgt", OwnOr("/bgt/nverqing.bgt", "/bgt/ukuleleSong.bgt"), MusicScoreUtil.DefaultRenderInfor);
        _staveLayer.setRecognizeEnable(false);
        _staveLayer.setGameMode(GameMode.GameMode_Practice);
        _staveLayer.enableSelectBeat = true;
        _staveLayer.setBackAudioEnable(false);
        _staveLayer.setStaveShowStyle(StaveShowStyle.BottomHalfScreen);
        _staveLayer.registerSetIndexCallback(onSetIndex);
    }

    /// <summary>The file that the developer has put beside the program, else a sample.</summary>
    static string OwnOr(string own, string sample) => Platform.PackagedFolder + (File.Exists(Platform.PackagedFolder + own) ? own : sample);

    void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        if (what == MediaPlayerEvent.MetaDataReady) _videoDuration = player.DurationMs;
        CLog.i(tag, "OnVideoEvent: " + what);
    }

    public void OnSliderValueChanged(float value)
    {
        CLog.i(tag, "OnSliderValueChanged = " + value);
        float videoOffsetTime = _videoDuration * value;
        _timeText.Value = TimeUtil.TimeUtil.millisSecToStr((int)videoOffsetTime, 1, false);
        _mediaPlayer.SeekMs(videoOffsetTime);
    }

    void onSetIndex(IBITResourceObject view, int index, int beatIndex)
    {
        if (beatIndex != -1) CLog.i(tag, $"onSetIndex = {beatIndex}  ,beatOffsetTime = {_staveLayer.getBeatIndexOffsetTime(beatIndex)}");
    }

    /// <summary>The tool stores nothing: what was picked stands in the log already.</summary>
    public void OnOkButtonClick() { }

    public void OnBack() => CSceneManager.BackScene();
}
