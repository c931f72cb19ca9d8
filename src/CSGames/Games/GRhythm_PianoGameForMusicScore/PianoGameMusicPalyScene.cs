using System.Globalization;

namespace CSGames;

/// <summary>The screen that plays one piano score without a host, with the game's own end panel.</summary>
public sealed class PianoGameMusicPalyScene : Component, IInterruptible
{
    const string SceneName = "PianoGameForMusicScore";
    const int GameType = 88;

    public static bool isQuPuScene;

    static PianoGameMusicPalyScene() => FrameLoop.Beginning += () => isQuPuScene = false;

    [TemplateField] SceneObject failureNode;

    protected override void OnCreated() => ScreenResolution.SetAppropriateResolution();

    protected override void OnEnabled() => isQuPuScene = true;

    protected override void OnFirstFrame()
    {
        LittleGameAssetsTools.LoadAssetBundle(GameType);
        LittleGameBase.CreateGame(GameType, Object);
        var pianoGame = (PianoGameMusicPlay)LittleGameBase.GetCurrGame(GameType);
        pianoGame.mnPractice.needInitAudio = true;
        (pianoGame.Object.Name, pianoGame.Object.Active) = (SceneName, true);
        int.TryParse(CSceneManager.GetStrParams("materialType"), out int materialType);
        try { pianoGame.OpenInScene(StavePracticeData.Instance, (materialType - 1).ToString(CultureInfo.InvariantCulture)); }
        catch (IOException fault)
        {
            CLog.W(SceneName, "The score cannot be shown: " + fault.Message);
            LittleGameBase.Remove(GameType, true);
            failureNode.Active = true;
        }
    }

    public void Leave() => CSceneManager.BackScene();

    void IInterruptible.Interrupt() => Object.GetInChildren<PianoGameMusicPlay>()?.Pause();

    protected override void OnDisabled() => isQuPuScene = false;
}
