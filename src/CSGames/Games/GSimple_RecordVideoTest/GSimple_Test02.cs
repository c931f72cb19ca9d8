/*
 * Ties a screen recording to the course of a video. Once the video has loaded, VideoCall starts
 * the recording; quitting, reaching the end or pressing stop leads to GameEnd, which stops the
 * player and then the recording.
 */
namespace CSGames;

/// <summary>Records the screen, as a game's recording part does, while the app's video player plays.</summary>
public sealed class GSimple_Test02 : Component
{
    public Button playBtn, stopBtn;
    public Transform videoRoot;
    readonly Part_VideoRecording _partVideoRecording = new();
    CSVideoPlayer _csVideoPlayer;

    protected override void OnFirstFrame()
    {
        ScreenResolution.setOrientation(false);
        _csVideoPlayer = CSVideoPlayer.GetInstance(videoRoot);
        // Set up before Load, because the load callback starts the recording.
        _partVideoRecording.Test_Init(new() { isRecordingScreen = true, isRecordingCamera = false }, videoRoot.Object);
        _csVideoPlayer.Load(Platform.PackagedFolder + "/video/test02.mp4", "牛逼测试", VideoCall, false);
        // Play acts on the video alone; the recording has already begun with loading.
        playBtn.Clicked.Add(_csVideoPlayer.Play);
        stopBtn.Clicked.Add(GameEnd);
    }

    void VideoCall(EVideoPlayerState state, string message)
    {
        if (state == EVideoPlayerState.e01_loadComplete) GameStart();
        else if (state is EVideoPlayerState.e05_quit or EVideoPlayerState.e10_playEnd) GameEnd();
    }

    public void GameStart() => _partVideoRecording.OnPlay();

    public void GameEnd()
    {
        DevLog.LogError("游戏结束.....");
        _csVideoPlayer.Stop();
        _partVideoRecording.Stop();
    }

    /// <summary>
    /// Lets the recording part clean up when the scene goes without GameEnd.
    /// </summary>
    protected override void OnDestroyed() => _partVideoRecording.OnDestroy();
}
