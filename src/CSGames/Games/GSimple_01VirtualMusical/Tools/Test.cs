namespace DravikMusical;

/// <summary>Sees to it that there is one tool panel, and that it outlives the scene.</summary>
public sealed class Test : Component
{
    public CanvasUITools canvasUITools;

    protected override void OnFirstFrame()
    {
        ScreenResolution.setOrientation(false);
        CanvasUITools known = SceneObject.FindComponent<CanvasUITools>();
        if (known == null)
        {
            CSGames.LittleGameAssetsTools.LoadAssetBundle(CanvasUITools.GameType);
            if (canvasUITools == null)
                canvasUITools = CSGames.LittleGameAssetsTools.Load<SceneObject>(CanvasUITools.Template).Get<CanvasUITools>();
            known = Copy(canvasUITools.Object).Get<CanvasUITools>();
        }
        canvasUITools = known;
        KeepAcrossScenes(known.Object);
    }
}
