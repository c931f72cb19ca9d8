using System.Runtime.CompilerServices;

namespace Anim2D;

/// <summary>Gives every rectangle at most one tool of a kind, which goes when the rectangle does.</summary>
public abstract class CSkillTool<T> where T : CSkillTool<T>, new()
{
    static readonly ConditionalWeakTable<UiRect, T> _dic = [];

    protected UiRect root;
    protected int o_runIndex;

    public bool o_isRun { get; protected set; }

    public static T Get(UiRect root)
    {
        T tool = _dic.GetValue(root, rect => new T { root = rect });
        tool.S_Clear();
        return tool;
    }

    /// <summary>The run ends at its next step and tells nobody.</summary>
    public void S_Stop() => o_runIndex = o_runIndex >= int.MaxValue - 100 ? 0 : o_runIndex + 1;

    public abstract void S_Clear();
}
