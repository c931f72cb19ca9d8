namespace StageEngine;

/// <summary>Where templates find pictures, sounds and other templates.</summary>
public interface IAssetSource
{
    /// <summary>By load path or short name; null when there is none.</summary>
    EngineObject Get(string path, Type type);
}
