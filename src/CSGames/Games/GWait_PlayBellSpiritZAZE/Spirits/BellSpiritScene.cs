namespace CSGames;

/// <summary>Loads the bell spirits' game, which no game type names, and leaves when it reports its end.</summary>
public sealed class BellSpiritScene : Component
{
    protected override void OnEnabled() => ScreenResolution.setOrientation(portrait: false);

    protected override void OnFirstFrame()
    {
        SceneObject game = Copy(LittleGameAssetsTools.Load<SceneObject>("GWait_PlayBellSpiritZAZE/Prefabs/PlayBellSpirit"), Transform);
        game.Get<PlayBellSpirit>().onResultCallback = (_, _, _, _, _, _, _, _, _, _) => CSceneManager.BackScene();
        game.Active = true;
    }
}
