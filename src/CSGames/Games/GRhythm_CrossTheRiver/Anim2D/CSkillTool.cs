using System.Runtime.CompilerServices;

namespace Anim2D;

/// <summary>Gives every rectangle at most one tool of a kind, which goes when the rectangle does.</summary>
public abstract class CSkillTool<T> where T : CSkillTool<T>, new()
{
    static readonly ConditionalWeakTable<UiRect, T> _dic = [];

    protected UiRect root;
    protected Routine run;

    public bool o_isRun { get; protected set; }

    public static T Get(UiRect root)
    {
        T tool = _dic.GetValue(root, rect => new T { root = rect });
        tool.S_Clear();
        return tool;
    }

    /// <summary>The run ends and tells nobody.</summary>
    public void S_Stop()
    {
        if (root != null) root.StopRoutine(run);
        o_isRun = false;
    }

    public abstract void S_Clear();
}
