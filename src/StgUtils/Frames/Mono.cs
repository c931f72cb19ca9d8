using StageEngine;

namespace StgUtils;

/// <summary>Runs the routines of code that is no component.</summary>
public sealed class Mono : Component
{
    static Mono _mono;

    public static Mono mono
    {
        get
        {
            if (_mono != null) return _mono;
            _mono = new SceneObject("AssetsCore.Mono").Add<Mono>();
            KeepAcrossScenes(_mono.Object);
            return _mono;
        }
    }

    public static void Clear() { }
}
