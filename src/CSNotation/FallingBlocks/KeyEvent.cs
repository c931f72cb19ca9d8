using StageEngine;

namespace CSNotation;

/// <summary>A note that waits for its key, or whose key is held.</summary>
public struct KeyEvent
{
    public int pitch;
    public SceneObject blockObj;
    /// <summary>Milliseconds of the stream's clock: when the block reaches the line, and later when the key was pressed.</summary>
    public long startTime;
    /// <summary>Seconds from the start time until the block has passed.</summary>
    public float duration;
    /// <summary>0 missed or not pressed yet, 1 early, 4 late, 5 on time.</summary>
    public int stutus;
    /// <summary>Fills the block while the key is held.</summary>
    public Tween tweener;
    public bool isPressed;
}
