namespace StageEngine;

public readonly record struct CameraMode(int Width, int Height, int Rate);

/// <param name="Modes">May be empty: not every camera tells.</param>
public sealed record CameraFacts(string Name, bool IsFrontFacing, IReadOnlyList<CameraMode> Modes);

/// <summary>The cameras that film the child, or something that behaves like them. Handed in like the microphone.</summary>
public interface ICameraDevice
{
    IReadOnlyList<CameraFacts> Cameras { get; }

    /// <summary>Pictures of exactly this size, cut where the camera has another shape. Null when it can't be opened.</summary>
    /// <param name="name">Null for the usual camera.</param>
    ICameraStream Open(string name, CameraMode mode);
}

public interface ICameraStream : IDisposable
{
    /// <summary>Opaque pixels from the lower left, in exchange for a free array of that size; null while there is no new picture.</summary>
    Color32[] Next(Color32[] free);
}
