using com.quorble.BGT.structs;

namespace CSGames;

public enum TiTaGameNodeCorrectStatus { None, Right, Wrong }

public enum TiTaGameNodeAnimal { None, Ani_Mouse, Ani_Horse, Ani_Cat, Ani_Sheep, Ani_Cow }

/// <summary>A piece of the path, as long as its note.</summary>
public sealed class TiTaGameNodeData
{
    const float Gap = 14;
    /// <summary>Layout units of the shortest note, on which an animal must find room.</summary>
    const float LeastWidth = 64;

    public BeatRender Beat;
    public RhythmGameNoteType nodeSpriteType;
    public float pos_x, contentSize_x;
    public SceneObject Object;
    public TiTaGameNodeCorrectStatus isCorrect;
    /// <summary>It only holds on the note before it.</summary>
    public bool IsHeldOn;

    /// <summary>Nobody stands there: a rest, or a note that is held on.</summary>
    public bool isEmpty => Beat.isEmpty == 1 || IsHeldOn;
    /// <summary>To the start of the next one.</summary>
    public float Step => contentSize_x + Gap;

    public TiTaGameNodeAnimal nodeAnimalType => isEmpty ? TiTaGameNodeAnimal.None : Beat.duration switch
    {
        1 => TiTaGameNodeAnimal.Ani_Cow,
        2 => Beat.isDotted == 1 ? TiTaGameNodeAnimal.Ani_Sheep : TiTaGameNodeAnimal.Ani_Cat,
        4 => TiTaGameNodeAnimal.Ani_Horse,
        _ => TiTaGameNodeAnimal.Ani_Mouse,
    };

    static float PartOfWhole(BeatRender beat) => (beat.isDotted == 1 ? 1.5f : 1) / beat.duration;

    /// <summary>Of a whole note.</summary>
    public static float GetBaseNodeWidth(BeatRender[] beats, float stripWidth) =>
        (stripWidth - Gap * (beats.Length - 1)) / beats.Sum(PartOfWhole);

    /// <summary>Of a path on which each animal has room.</summary>
    public static float RoomFor(BeatRender[] beats) =>
        beats.Length == 0 ? 0 : LeastWidth / beats.Min(PartOfWhole) * beats.Sum(PartOfWhole) + Gap * (beats.Length - 1);

    /// <summary>The pieces and the gaps between them fill the strip exactly.</summary>
    public static TiTaGameNodeData[] SetNodePostionData(BeatRender[] beats, float stripWidth)
    {
        float baseNodeWidth = GetBaseNodeWidth(beats, stripWidth), x = 0;
        RhythmGameNoteType[] pictures = NotePictures.SetNodeDataListSpriteType(beats);
        var nodes = new TiTaGameNodeData[beats.Length];
        for (int i = 0; i < beats.Length; i++)
        {
            nodes[i] = new()
            {
                Beat = beats[i],
                nodeSpriteType = pictures[i],
                pos_x = x,
                contentSize_x = baseNodeWidth * PartOfWhole(beats[i]),
            };
            x += nodes[i].Step;
        }
        return nodes;
    }
}
