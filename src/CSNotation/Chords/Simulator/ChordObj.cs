using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>
/// One chord in the queue of the fingerboard simulator: its block on the strip, and its finger points while it is the current one.
/// </summary>
public sealed class ChordObj(int index, float posX, ChordNodeInfor infor)
{
    public const float sizeDeltaX = 260;
    public const int Early = 0, Perfect = 1, Late = 2, BestScore = 60;
    internal const string Pool = "CHORDOBJ";

    public readonly int index = index;
    /// <summary>The block's left edge on the strip.</summary>
    public readonly float posX = posX;
    public readonly ChordNodeInfor infor = infor;
    /// <summary>The finger points by their strings.</summary>
    public readonly Dictionary<int, SceneObject> fretObjDic = [];
    /// <summary>The strings whose points are held, and those that have sounded in this strum.</summary>
    public readonly HashSet<int> held = [], hasPizzList = [];
    public bool correct, isCheck, isMove;
    public int checkType, score;

    SceneObject obj;
    Color color;

    public Color BlockColor
    {
        set
        {
            color = value;
            if (obj != null) obj.setColor(value);
        }
    }

    public void Show(PoolMgr pools)
    {
        if (obj != null) return;
        obj = pools.GetObj(Pool);
        obj.setPositionX(posX);
        obj.GetInChildren<Text>().Value = infor.name;
        obj.setColor(color);
    }

    public void Hide(PoolMgr pools)
    {
        if (obj != null) pools.PushObj(Pool, obj);
        obj = null;
    }

    public bool CheckCorrect()
    {
        if (held.Count < fretObjDic.Count) return false;
        score = checkType switch { Perfect => BestScore, Early => 50, _ => 40 };
        return correct = true;
    }
}
