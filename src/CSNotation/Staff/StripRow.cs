using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>Elements of one kind along a track. Only those near the visible part exist as objects; the others come and go as it moves.</summary>
sealed class StripRow(SceneObject content, string kind, Func<int, SceneObject> make)
{
    int first, last = -1;

    /// <summary>Where each element stands; null while there are none to show.</summary>
    public float[] Offsets;
    /// <summary>One more than the eye sees, so that the next one is there in time.</summary>
    public bool HasSpare;
    /// <summary>Told of each element that leaves, or of all at once with -1.</summary>
    public Action<int> Leaving;

    public SceneObject Content => content;
    public int First => first;
    public int Last => last;

    /// <summary>Forgets its elements; the owner has emptied the content.</summary>
    public void Forget() => (first, last) = (0, -1);

    public void Show(float from, float size)
    {
        if (Offsets == null || Offsets.Length == 0) return;
        int newFirst = IndexAt(Offsets, from), newLast = IndexAt(Offsets, from + size);
        if (HasSpare && newLast + 1 < Offsets.Length) newLast++;
        if (newFirst == first && newLast == last) return;

        (int oldFirst, int oldLast) = (first, last);
        (first, last) = (newFirst, newLast);
        if (oldLast < newFirst || newLast < oldFirst)
        {
            if (oldLast >= oldFirst) Leaving?.Invoke(-1);
            for (int i = oldFirst; i <= oldLast; i++) Remove(i);
            for (int i = newFirst; i <= newLast; i++) Add(i);
            return;
        }
        for (int i = oldFirst; i <= oldLast; i++)
        {
            if (i >= newFirst && i <= newLast) continue;
            Leaving?.Invoke(i);
            Remove(i);
        }
        for (int i = oldLast + 1; i <= newLast; i++) Add(i);
        for (int i = oldFirst - 1; i >= newFirst; i--) Add(i);
    }

    void Add(int index)
    {
        SceneObject node = make(index);
        if (node != null) content.addChild(node);
    }

    void Remove(int index)
    {
        SceneObject node = Find(index);
        if (node != null) node.removeFromParent();
    }

    public SceneObject Find(int index)
    {
        string name = MNNode.NameOf(index, kind);
        Transform parent = content.Transform;
        for (int i = 0; i < parent.ChildCount; i++)
            if (parent.Child(i).Object.Name == name) return parent.Child(i).Object;
        return null;
    }

    /// <summary>The last entry that is not beyond x; 0 before the first.</summary>
    public static int IndexAt(float[] offsets, float x)
    {
        int low = 0, high = offsets.Length;
        while (high - low > 1)
        {
            int middle = (low + high) / 2;
            if (offsets[middle] <= x) low = middle;
            else high = middle;
        }
        return low;
    }
}

/// <summary>One of the two staves: its lines, the containers of its nodes, and the track that it shows.</summary>
sealed class StripStaff(SceneObject lines, SceneObject root)
{
    /// <summary>Back to front.</summary>
    public static readonly string[] Containers =
    [
        "sectionBgTipContentNode", "beatContentNode", "measureContentNode", "chordContentNode", "lyricsContentNode", "effectContentNode", "selectedContentNode",
        "customContentNode", "customTempoContentNode", "numberedScoreContentNode",
    ];

    public readonly SceneObject Lines = lines, Root = root, SectionTips = root.getChildByName(Containers[0]), Beats = root.getChildByName(Containers[1]),
        Measures = root.getChildByName(Containers[2]), Chords = root.getChildByName(Containers[3]), Lyrics = root.getChildByName(Containers[4]),
        Effects = root.getChildByName(Containers[5]), Selected = root.getChildByName(Containers[6]), Custom = root.getChildByName(Containers[7]),
        CustomTempo = root.getChildByName(Containers[8]);

    public readonly List<StripRow> Rows = [];
    public StripRow BeatRow, CustomRow, TempoRow;

    /// <summary>-1 while the staff is not shown.</summary>
    public int Track = -1;
}
