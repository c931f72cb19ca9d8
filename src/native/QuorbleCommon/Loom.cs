namespace com.quorble.common;

/// <summary>The dispatcher of the sound facades; what still waits in it goes with its scene.</summary>
public sealed class Loom : StgComm.MainThreadQueue<Loom>
{
    protected override bool SurvivesScenes => false;
    public static void Initialize() => Init();
}
