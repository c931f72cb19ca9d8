using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>A djembe practice that a teacher has set, which may be recorded.</summary>
public sealed class DrumStaveScene : DjembeScreen
{
    /// <summary>Opened without a practice, it plays a packaged song.</summary>
    public bool test;

    [TemplateField] SceneObject topBarObj;

    bool advanceMode;

    protected override void OnCreated()
    {
        base.OnCreated();
        if (CSceneManager.currentParamsDict.ContainsKey("practiceId"))
        {
            PlayData.Instance.id = CSceneManager.GetStrParams("practiceId");
            ReadScore();
            advanceMode = showType == DrumDjembePractice.AdvancedShowType;
            // A library's sounds lie outside the lessons' folders, and stay where they are.
            bgMusicUrl = LessonUtil.SourceOf(bgMusicUrl, CSceneManager.GetStrParams("lessonId"), false);
        }
        else if (test)
        {
            string folder = Platform.PackagedFolder;
            (bgtUrl, bgMusicUrl, videoUrl) =
                (folder + "/bgt/xiaoxingxing1.bgt", folder + "/BGAudioRes/test.mp3", folder + "/video/xiaoxingxing.mp4");
            (titleText.Value, advanceMode) = ("小星星", true);
        }
    }

    protected override void OnFirstFrame()
    {
        drumStavePractice.initAudioWarp();
        drumStavePractice.initData(bgtUrl, bgMusicUrl, videoUrl, advanceMode, ModeType.None);
    }

    protected override void ShowPlaying(bool isPlaying)
    {
        base.ShowPlaying(isPlaying);
        topBarObj.Active = !isPlaying;
    }

    public override void onGameOver()
    {
        base.onGameOver();
        topBarObj.Active = false;
    }
}
