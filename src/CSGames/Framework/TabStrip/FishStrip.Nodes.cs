using com.quorble.BGT.structs;

namespace CSGames;

// Only what is in view has a node; the rest waits in the pools.
public abstract partial class FishStrip
{
    const float BeatHeight = 100, LyricsHeight = 53, BarWidth = 2;
    /// <summary>
    /// Of a chord diagram: from the last string to the first, from fret to fret,
    /// and where the first fret and the O and X marks are.
    /// </summary>
    const int DiagramWidth = 60, FretStep = 20, FirstFretY = 20, OpenMarkY = 37;
    /// <summary>On a chord's card: where its name begins, and the most room that it has.</summary>
    const float NameLeft = 100, NameWidth = 80;

    /// <summary>The grids of four and of six strings; O and X; the fingers 1 to 4 and a plain dot.</summary>
    [TemplateField] Sprite[] chorePicArr, XOSprite, fretNumSprite;

    [NotCopied] readonly FishRow beats, measures, chords, lyrics;

    /// <summary>Heights of the diagrams and the words of a track with more than four strings.</summary>
    protected abstract (float Chords, float Lyrics) GuitarHeights { get; }
    (float Chords, float Lyrics) Heights => curStringNum <= 4 ? (128, -140) : GuitarHeights;

    /// <summary>Null while the beat is out of view, and after it was hit.</summary>
    public SceneObject BeatNode(int index) => beats.Find(index);

    public void StoreAllObj()
    {
        beats.Clear();
        chords.Clear();
        lyrics.Clear();
        measures.Clear();
    }

    /// <summary>Forgets the waiting nodes without destroying them.</summary>
    public void Clear()
    {
        if (pool == null) return;
        beatPool.objPool.Clear();
        pool.Clear();
    }

    /// <summary>Brings the nodes in line with where the strip stands.</summary>
    protected void reload()
    {
        float from = displacement - cursorOffset, width = Rect.Size.x;
        measures.Show(from, width);
        beats.Show(from, width);
        chords.Show(from, width);
        lyrics.Show(from, width);
    }

    static SceneObject CreateGameObject(SceneObject template) => Copy(template);

    SceneObject Take(string kind, string name, SceneObject parent, float x, float y) =>
        Put(pool.GetGameObject(kind, CreateGameObject), name, parent, x, y);

    /// <summary>The place is counted from the parent's pivot.</summary>
    static SceneObject Put(SceneObject node, string name, SceneObject parent, float x, float y)
    {
        GameObjectPool.SetObjectParent(node, parent.Transform);
        node.Name = name;
        node.Transform.LocalPosition = new Vector3(x, y, 0);
        return node;
    }

    void StoreMarks(SceneObject node, string name, string kind)
    {
        for (int i = 0; i < node.Transform.ChildCount; i++)
        {
            SceneObject mark = node.Transform.Child(i).Object;
            if (mark.Active && mark.Name == name) pool.StoreObj(kind, mark);
        }
    }

    SceneObject CreateBeat(int index)
    {
        SceneObject node = Put(beatPool.GetObj(beatItemObj), "Beat" + index, beatParent, curTrackRender.beatWidthOffsetArr[index], 0);
        node.setContentSize(curTrackRender.beatWidthArr[index], BeatHeight);
        CreateNote(index, node);
        return node;
    }

    void RecycleBeat(int index, SceneObject node)
    {
        Tween.Kill(node.Rect);
        for (int i = 0; i < node.Transform.ChildCount; i++)
        {
            SceneObject note = node.Transform.Child(i).Object;
            StoreMarks(note, "FretOne", "fretOne");
            StoreMarks(note, "FretTwo", "fretTwo");
            note.Active = false;
        }
        beatPool.RecycleObject(node);
    }

    SceneObject CreateMeasure(int index)
    {
        SceneObject node = Take("measure", "measure" + index, measureParent, curTrackRender.measureWidthOffsetArr[index], 0);
        node.setContentSize(BarWidth, StringsHeight);
        SceneObject endBar = Part(node, "Image");
        endBar.Active = index + 1 == curTrackRender.measureRenderLength;
        endBar.setContentSizeY(StringsHeight);
        endBar.setPositionX(curTrackRender.measureWidthArr[index]);
        return node;
    }

    SceneObject CreateLyrics(int index)
    {
        SceneObject node = pool.GetLyricsObj(lyricsPrefabObj, lyricsParent.Transform);
        Put(node, "LyricsItem" + index, lyricsParent, curTrackRender.lyricsWidthOffsetArr[index], Heights.Lyrics);
        node.setContentSize(curTrackRender.lyricsWidthArr[index], LyricsHeight);
        node.Get<Text>().Value = curTrackRender.lyricsRenderArr[index].data;
        return node;
    }

    SceneObject CreateChore(int index)
    {
        ref ChordRender chord = ref curTrackRender.chordRenderArr[index];
        // A chord that has only a name comes with all strings muted.
        if (chord.fretArr == null || chord.fretArr.All(fret => fret < 0)) return null;
        SceneObject node = Take("chore", "ChorePic" + index, choreParent, chord.chordOffsetWidth, Heights.Chords);
        node.Get<Image>().Sprite = chorePicArr[curStringNum == 4 ? 0 : 1];
        SceneObject name = Part(node, "MarkName");
        name.Get<Text>().Value = chord.markName;
        // The next card lies over this one.
        float next = index + 1 < curTrackRender.chordRenderLength ? curTrackRender.chordRenderArr[index + 1].chordOffsetWidth : float.MaxValue;
        name.setContentSizeX(Math.Clamp(next - chord.chordOffsetWidth - NameLeft, 0, NameWidth));
        sbyte[] frets = [.. chord.fretArr.Take(curStringNum)];
        CreateFingerNum(frets, chord.fingerArr, node);
        CreateFretXO(frets, node);
        return node;
    }

    void RecycleChore(int index, SceneObject node)
    {
        StoreMarks(node, "FretNumber", "fingerNum");
        StoreMarks(node, "FretXO", "choreXO");
        pool.StoreObj("chore", node);
    }

    int DiagramX(int stringIndex) => DiagramWidth - DiagramWidth / (curStringNum - 1) * stringIndex;

    void CreateFingerNum(sbyte[] frets, sbyte[] fingers, SceneObject diagram)
    {
        bool isHigh = frets.Any(fret => fret > 3);
        int first = isHigh ? frets.Where(fret => fret > 0).Min() : 1;
        for (int i = 0; i < frets.Length; i++)
        {
            if (frets[i] <= 0) continue;
            int finger = fingers?.ElementAtOrDefault(i) ?? 0;
            SceneObject dot = Take("fingerNum", "FretNumber", diagram, DiagramX(i), FirstFretY - (frets[i] - first) * FretStep);
            dot.Get<Image>().Sprite = finger is >= 1 and <= 4 ? fretNumSprite[finger - 1] : fretNumSprite[^1];
        }
        SceneObject label = Part(diagram, "FretText");
        label.Active = isHigh;
        label.Get<Text>().Value = UploadChain.Text(first);
    }

    void CreateFretXO(sbyte[] frets, SceneObject diagram)
    {
        for (int i = 0; i < frets.Length; i++)
            if (frets[i] is 0 or -1) Take("choreXO", "FretXO", diagram, DiagramX(i), OpenMarkY).Get<Image>().Sprite = XOSprite[-frets[i]];
    }
}
