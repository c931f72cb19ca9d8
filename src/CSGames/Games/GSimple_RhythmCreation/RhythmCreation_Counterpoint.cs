namespace CSGames;

/// <summary>The stage for a rhythm of several parts. It has no type: whoever wants it makes it with <see cref="Create"/>.</summary>
public sealed class RhythmCreation_Counterpoint : RhythmCreation
{
    public MusicalBasisGameResultCallback musicalBasisGameResultCallback;

    public static RhythmCreation_Counterpoint Create() =>
        CreateHidden<RhythmCreation_Counterpoint>("RhythmCreation/Prefabs/PanelRhythmCreation_Counterpoint");

    public void registerGameResultCallback(MusicalBasisGameResultCallback callback) => musicalBasisGameResultCallback = callback;

    protected override void _InitData(JsonNode node)
    {
        log(node?.ToJsonString() ?? "");
        BranchPause();
    }
}
