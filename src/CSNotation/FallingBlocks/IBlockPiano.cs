using StageEngine;

namespace CSNotation;

/// <summary>The screen whose keys the blocks fall on. <see cref="BlockPiano"/> has what can be done with them.</summary>
public interface IBlockPiano
{
    /// <summary>The 88 keys from low to high.</summary>
    SceneObject[] gos { get; }
    Action<SceneObject> keyPressCallBack { get; }
    Action<SceneObject> KeyUpCallBack { get; }
}
