namespace CSGames;

/// <summary>
/// The finished work on show. A clapper board comes down and is clapped; until the end the child only looks on, so whatever can be
/// touched is hidden. It can end at any moment, and then all of it stands as before.
/// </summary>
/// <param name="panel">Its waits end with it.</param>
sealed class Showing(Component panel, Image board, Sprite[] claps, SceneObject[] controls)
{
    const float BoardBelow = -808, ClapTime = 0.08f;

    SceneObject[] hidden = [];
    Action clapped;
    int clap;

    public bool IsOn { get; private set; }

    public void Begin()
    {
        IsOn = true;
        // The host's own way out. Some controls are hidden already and stay so at the end.
        SceneObject back = SceneObject.Find("GameBackButton");
        if (back == null) back = SceneObject.Find("back2");
        hidden = [.. controls.Append(back).Where(control => control != null && control.Active)];
        foreach (SceneObject control in hidden) control.Active = false;

        clap = 0;
        board.Object.Active = true;
        Tween.MoveAnchoredY(board.Rect, 0, 0.5f)
            .OnEnd(() => Tween.ShakeRotation(board.Rect, 0.8f, new Vector3(0, 0, 30), 2, 50, false).Loops(-1, LoopKind.ThereAndBack));
    }

    public void Clap(Action then)
    {
        clapped = then;
        Settle(0);
        Tween.ShakeRotation(board.Rect, ClapTime, new Vector3(0, 0, 18), 2, 50);
        Tween.Scale(board.Rect, 1.5f, 3 * ClapTime);
        panel.DropWaits(NextClap);
        panel.Every(ClapTime, NextClap);
    }

    void NextClap()
    {
        if (clap < claps.Length)
        {
            board.Sprite = claps[clap++];
            return;
        }
        panel.DropWaits(NextClap);
        Tween.MoveAnchoredY(board.Rect, BoardBelow, 0.5f).OnEnd(() => Tween.Scale(board.Rect, 1, 0.1f));
        clapped();
    }

    public void End()
    {
        if (!IsOn) return;
        IsOn = false;
        panel.DropWaits(NextClap);
        Settle(BoardBelow);
        board.Object.Active = false;
        foreach (SceneObject control in hidden) if (control != null) control.Active = true;
    }

    void Settle(float y)
    {
        Tween.Kill(board.Rect);
        board.Object.setRotation(0);
        board.Object.setPositionY(y);
        board.Rect.LocalScale = Vector3.one;
    }
}
