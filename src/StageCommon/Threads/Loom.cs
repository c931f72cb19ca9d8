namespace StgComm;

/// <summary>The dispatcher of the whole run.</summary>
public sealed class Loom : MainThreadQueue<Loom>
{
    protected override bool SurvivesScenes => true;
}
