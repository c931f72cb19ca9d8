using System.Globalization;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// Takes the place of a screen's media player. It remembers where the video is to go on, answers one time within one frame
/// and notes files that can't be played.
/// </summary>
public sealed class MVideoPlayer : MediaPlayer
{
    const string tag = "MVideoPlayer";
    const int LargestWidth = 1920, LargestHeight = 1080, TooManyPictures = 31;
    /// <summary>Seconds that a video may be away from where it is to play before it is moved there.</summary>
    const double MostApart = 1;

    /// <summary>Both are set at the start, by the service's answer or the configuration.</summary>
    public static bool isUse = true, isAllCheckFrameRate = true;

    public sealed class _FrameCountData
    {
        public int frameCount = -1;
        public double value, log_value;
        public string log;

        public void SetValue(double newValue, string text)
        {
            (value, frameCount) = (newValue, StageEngine.Time.Frame);
            if (Math.Abs(log_value - newValue) <= 0.5) return;
            log_value = newValue;
            CLog.i(tag, $"{log}.........{Short(newValue)}...{text}", false);
        }
    }

    readonly Dictionary<string, _FrameCountData> key_frameCountDataDic = [];
    VideoDisplay _displayUGUI;
    bool _isCheckFrameRate;
    double _playStartTime, videoLength;
    int setSeekFrameCount = -1;
    string lastPlayErrorFilePath;

    public MControl Control { get; private set; }
    public MMediaInfo Info { get; private set; }
    public MTextureProducer TextureProducer { get; private set; }
    /// <summary>False from opening a video until a place in it was found.</summary>
    public bool isSeekCompleted { get; set; }
    /// <summary>The last lesson video that failed.</summary>
    public string vadeoMd5 { get; private set; } = "";
    public string vadeoPath => Path;
    public bool isCheckFrameRate { get => _isCheckFrameRate && isAllCheckFrameRate; set => _isCheckFrameRate = value; }

    /// <summary>Puts this player in the place of the given one, with its listeners.</summary>
    public static MediaPlayer GetObj(ref MediaPlayer player, ref VideoDisplay display, bool isCheckFrameRate)
    {
        if (!isUse)
        {
            CLog.E(tag, "MVideoPlayer...播放器不使用.......");
            if (player != null && display != null) display.Player = player;
            return player;
        }
        if (player == null || display == null)
        {
            CLog.Ex(tag, "_mediaPlayer==null...替换失败");
            return player;
        }
        if (player is MVideoPlayer own) return own;
        CLog.E(tag, "...Init...");
        var adapter = player.Object.Add<MVideoPlayer>();
        adapter._isCheckFrameRate = isCheckFrameRate;
        adapter.Init(ref player, display);
        return adapter;
    }

    public static MediaPlayer LuaGetObj(MediaPlayer player, VideoDisplay display, bool isCheckFrameRate) =>
        GetObj(ref player, ref display, isCheckFrameRate);

    /// <summary>Switches the picture off and on again after another screen covered it. Video and place stay.</summary>
    public static void Refresh(ref MediaPlayer player, ref VideoDisplay display)
    {
        if (player is not MVideoPlayer adapter || adapter == null || !PlatformUtil.isAndroid()) return;
        adapter.Video.Object.Active = false;
        adapter.Video.Object.Active = true;
    }

    void Init(ref MediaPlayer player, VideoDisplay display)
    {
        _displayUGUI = display;
        (Events, Loop) = (player.Events, player.Loop);
        DestroyNow(player);
        player = this;
        display.Player = this;
        (Control, Info, TextureProducer) = (new MControl(this), new MMediaInfo(this), new MTextureProducer(this));
        setSpeed(1);
        setMuteAudio(false);
    }

    protected override VideoPlayer MakeVideo()
    {
        Transform child = Transform.Find("__MVideoPlayer");
        if (child == null)
        {
            child = new SceneObject("__MVideoPlayer").Transform;
            child.SetParent(Transform, false);
        }
        VideoPlayer known = child.Get<VideoPlayer>();
        return known != null ? known : child.Object.Add<VideoPlayer>();
    }

    static string Short(double number) => number.ToString("0.00", CultureInfo.InvariantCulture);

    public override bool OpenMedia(string path, bool autoPlay)
    {
        Load(path, autoPlay, -1);
        return true;
    }

    /// <param name="pathKind">Of no importance: a path tells it by itself.</param>
    public bool OpenMedia(int pathKind, string path, bool autoPlay) => OpenMedia(path, autoPlay);

    /// <param name="playStartTime">Seconds; below 0 for the start.</param>
    public void Load(string url, bool autoPlay, double playStartTime)
    {
        string text = $"{url}......autoPlay={autoPlay}....playStartTime={playStartTime}....";
        if (!WebCall.IsWebAddress(url ?? "") && !File.Exists(CString.SetWWWPath(url))) CLog.Ee(tag, "Load...超级错误.文件不存在.无法播放...." + text);
        CLog.E(tag, "Load..." + text, false);
        isSeekCompleted = false;
        // Length and place of the video before say nothing about this one.
        (videoLength, _playStartTime) = (0, 0);
        key_frameCountDataDic.Clear();
        Video.PlayOnEnable = autoPlay;
        Video.Url = url;
        Video.Play();
        Seek(playStartTime);
        if (!autoPlay) Video.Pause();
    }

    public override void Play() => Play(-1);

    /// <param name="playStartTime">Seconds; below 0 to go on.</param>
    public void Play(double playStartTime)
    {
        string place = CTransform.GetToParentPath(_displayUGUI.Transform, null);
        CLog.E(tag, $"Play......playStartTime={playStartTime}/{_playStartTime}......{place}......{Path}", false);
        Video.Object.Active = true;
        Video.Enabled = true;
        if (playStartTime >= 0) Seek(playStartTime);
        // One that runs has left the place from which it was started.
        else if (!Video.IsPlaying && Math.Abs(_playStartTime - Video.Time) > MostApart) Seek(_playStartTime);
        Video.Play();
    }

    public override void Pause()
    {
        string times = $"{_playStartTime}....time={Video.Time}";
        if (!Video.IsPlaying)
        {
            CLog.i(tag, "Pause...不需要重复暂停...._playStartTime=" + times, false);
            return;
        }
        if (setSeekFrameCount == StageEngine.Time.Frame) CLog.i(tag, $"Pause.2..不保存进度={times}.....{Short(Video.Length)}", false);
        else
        {
            (_playStartTime, setSeekFrameCount) = (Video.Time, StageEngine.Time.Frame);
            CLog.i(tag, $"Pause.1..保存进度={_playStartTime}....time={Video.Time}....{Short(Video.Length)}", false);
        }
        Video.Pause();
    }

    /// <summary>Seconds.</summary>
    public void Seek(double time)
    {
        if (!(time >= 0)) return;
        _playStartTime = time;
        CLog.E(tag, $"Seek.....设置进度......Seek...{time}/{Short(Video.Length)}", false);
        Video.Time = time;
        setSeekFrameCount = StageEngine.Time.Frame;
        // Who asked before in this frame heard the place that was left.
        key_frameCountDataDic.Remove("GetCurrentTime.获取进度");
    }

    public void SeekMS(float timeMs) => Seek(timeMs * 0.001);
    public override void SeekMs(float time) => SeekMS(time);

    /// <summary>Seconds; the same for everybody who asks within a frame.</summary>
    public double GetCurrentTime()
    {
        if (_GetFrameCountData("GetCurrentTime.获取进度", out _FrameCountData data)) return data.value;
        double time = setSeekFrameCount == StageEngine.Time.Frame ? (float)_playStartTime : Video.Time;
        if (_playStartTime > 0.001 && time < 0.001) time = _playStartTime;
        data.SetValue(time, Short(Video.Length));
        return time;
    }

    public float GetCurrentTimeMs() => (float)(GetCurrentTime() * 1000);

    /// <summary>Seconds; 20 as long as nobody knows.</summary>
    public double GetDuration()
    {
        if (!_GetFrameCountData("GetDuration.获取视频总长度", out _FrameCountData data)) data.SetValue(videoLength > 0 ? videoLength : 20, "");
        return data.value;
    }

    /// <summary>Whether the answer was found in this frame already.</summary>
    public bool _GetFrameCountData(string key, out _FrameCountData data)
    {
        if (!key_frameCountDataDic.TryGetValue(key, out data)) key_frameCountDataDic[key] = data = new _FrameCountData();
        data.log = key;
        return data.frameCount == StageEngine.Time.Frame;
    }

    public override float CurrentTimeMs => GetCurrentTimeMs();
    public override float DurationMs => (float)(GetDuration() * 1000);
    public override bool IsSeeking => !isSeekCompleted;
    /// <summary>Only noted: the speed is set with <see cref="setSpeed"/>.</summary>
    public override float PlaybackRate { get => 0; set => CLog.i(MControl.tag, "视频播放设置.......SetPlaybackRate", false); }

    public void setSpeed(float value)
    {
        CLog.i(tag, $"setSpeed...value={value}", false);
        Video.Speed = value;
    }

    public void setMuteAudio(bool isMute)
    {
        CLog.E(tag, $"setMuteAudio...是否静音={isMute}", false);
        Video.Mute = isMute;
    }

    public override void MuteAudio(bool mute) => setMuteAudio(mute);
    public void SetVolume(float volume) => Video.Volume = volume;
    public float GetVolume() => AudioVolume;

    /// <summary>Ends the video for good and frees what it holds.</summary>
    public void RemovePlayer()
    {
        if (this == null || !HasVideo) return;
        Video.Url = "";
        CObject.SetDestroy(Video);
    }

    protected override void OnFrame()
    {
        if (HasVideo && Video.Length > 0) videoLength = Video.Length;
    }

    protected override void OnPrepared()
    {
        CLog.i(tag, "视频加载回调.prepareCompleted......" + Path, false);
        // Listeners lay out the whole lesson by the length, in this very frame.
        videoLength = Video.Length;
        key_frameCountDataDic.Remove("GetDuration.获取视频总长度");
        base.OnPrepared();
        if (HasVideo) WarnOfSize();
    }

    void WarnOfSize()
    {
        bool isTooFast = isCheckFrameRate && (int)Video.FrameRate >= TooManyPictures;
        if (Video.Width <= LargestWidth && Video.Height <= LargestHeight && !isTooFast) return;
        string path = Platform.DataFolder != null && Path.Contains(Platform.DataFolder, StringComparison.Ordinal)
            ? Path[Platform.DataFolder.Length..]
            : Path;
        string text = string.Create(CultureInfo.InvariantCulture,
            $"视频过大..需要压缩...({Video.Width}X{Video.Height})..帧率={Video.FrameRate}...{path}\n");
        CLog.LogUpload(CLogType.Error, text);
        CLog.Ex(tag, text);
    }

    protected override void OnStarted()
    {
        CLog.i(tag, "视频加载回调.started......" + Path, false);
        Raise(MediaPlayerEvent.Started);
        if (HasVideo && Math.Abs(_playStartTime - Video.Time) > MostApart) Seek(_playStartTime);
    }

    protected override void OnSeekCompleted()
    {
        CLog.i(tag, "视频加载回调.seekCompleted......" + Path, false);
        isSeekCompleted = true;
    }

    protected override void OnEndReached()
    {
        CLog.i(tag, "视频加载回调.loopPointReached......" + Path, false);
        Raise(MediaPlayerEvent.FinishedPlaying);
        _playStartTime = 0;
        if (Loop) Play(0);
    }

    protected override void OnFailed(string message)
    {
        _PalyError(message);
        Raise(MediaPlayerEvent.Error);
    }

    void _PalyError(string message)
    {
        string url = Path, file = CString.SetWWWPath(url);
        bool isHere = File.Exists(file);
        string place = isHere ? "...文件在本地" : "....文件不存在本地", length = isHere ? $"{new FileInfo(file).Length}" : "0";
        CLog.Ee(tag, $"视频加载回调.errorReceived.........{Video}{place}....{message}....len={length}...vadeoMd5={vadeoMd5}");
        if (!isHere || url == lastPlayErrorFilePath) return;
        lastPlayErrorFilePath = url;
        file = file.Replace('\\', '/');
        if (file.Contains("/lessons/")) vadeoMd5 = file;
        else
        {
            string copy = CLogTxtSave.GetCurrNewFilePath(System.IO.Path.GetFileName(file));
            if (!File.Exists(copy)) CFile.CopyFile(file, copy, tag);
        }
    }
}
