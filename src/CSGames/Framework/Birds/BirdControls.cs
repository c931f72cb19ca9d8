namespace CSGames;

/// <summary>A bird game's own play button, for when the host shows none, and the panel that comes up when it pauses.</summary>
public sealed class BirdControls : Component
{
    const float SlideTime = 0.3f, OutOfSight = -750;

    [TemplateField] SceneObject playBtnObj, overPanelObj;
    [TemplateField] Image PlayBtnIma;
    [TemplateField] Sprite play, pause;

    /// <summary>Set by the game. The next one loads the score and starts it, a restart only goes back to its beginning.</summary>
    [NotCopied] public Action onPlayButton, onNext, onRestart;
    bool isOver;

    public void ShowPlaying(bool isPlaying)
    {
        PlayBtnIma.Sprite = isPlaying ? pause : play;
        if (isPlaying) overPanelObj.Active = false;
    }

    /// <summary>Behind a result there is nothing to play.</summary>
    public void ShowOver(bool over) => (isOver, overPanelObj.Active) = (over, false);

    public void SlideIn()
    {
        overPanelObj.Active = true;
        overPanelObj.Rect.AnchoredPosition = new(0, OutOfSight);
        Tween.MoveAnchoredY(overPanelObj.Rect, 0, SlideTime).SetEase(Ease.OutBack);
    }

    protected override void OnFrame()
    {
        SceneObject hosts = LittleGameBase.GetBaseGameCtrlObj();
        playBtnObj.Active = !isOver && (hosts == null || !hosts.Active);
    }

    public void OnPlayButton() => onPlayButton();

    public void OnClick(string button)
    {
        overPanelObj.Active = false;
        if (button == "NextBtn") onNext();
        else if (button == "RestartBtn") onRestart();
        else Platform.Log(LogKind.Log, "离开游戏");
    }
}
