using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>One step on the way through a song: its marker, and the piece of the bar that leads to it.</summary>
public sealed class ScoreProgressPoint(SceneObject marker, SceneObject cell)
{
    public const int Passed = 1, Selected = 2, Idle = 3;

    static readonly Color[] pbPointColors = [Color.Parse("#5BE65D"), Color.Parse("#848EF6"), Color.Parse("#999999")];
    static readonly Color[] pbLineColors = [Color.Parse("#5BE65D"), Color.white, Color.Parse("#CCCCCC")];

    public Text pointDesc { get; } = marker.GetInChildren<Text>();
    public int state { get; private set; }

    /// <param name="isCurrent">Its marker looks selected even when it is passed.</param>
    public void SetPointState(int value, bool isCurrent = false)
    {
        state = value;
        marker.getChildByName("dot").setColor(pbPointColors[(isCurrent ? Selected : state) - 1]);
        cell.getChildByName("img").setColor(pbLineColors[state - 1]);
        cell.getChildByName("sd").Active = state == Selected;
    }
}
