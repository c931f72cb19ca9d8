namespace DravikMusical;

/// <summary>Lists the piano's keys from the lowest to the highest.</summary>
public sealed class PianoScript : Component
{
    public static PianoScript Instance { get; private set; }
    [NotCopied] public Transform whiteKeys, blackKeys;
    [NotCopied] public readonly List<Transform> listKeys = [];

    protected override void OnCreated()
    {
        if (Instance == null) Instance = this;
        (whiteKeys, blackKeys) = (Transform.Child(0), Transform.Child(1));
        listKeys.AddRange(ChildrenOf(whiteKeys).Concat(ChildrenOf(blackKeys)).OrderBy(key => int.Parse(key.Name)));
    }

    static IEnumerable<Transform> ChildrenOf(Transform row) => Enumerable.Range(0, row.ChildCount).Select(row.Child);
}
