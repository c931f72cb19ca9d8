using com.quorble.BGT.structs;

namespace CSGames;

public enum TiTaGameNodeCorrectStatus { None, Right, Wrong }

/// <summary>Where the ball is: not there yet, near enough for a tap, or gone by.</summary>
public enum TiTaGameNodeCollision { None, InArea, Passed }

public enum TiTaGameNodeAnimal { None, Ani_Mouse, Ani_Horse, Ani_Cat, Ani_Sheep, Ani_Cow }

/// <summary>A piece of the path, as long as its note.</summary>
public sealed class TiTaGameNodeData
{
    const float Gap = 14;

    public BeatRender Beat;
    public RhythmGameNoteType nodeSpriteType;
    public float pos_x, contentSize_x;
    public SceneObject Object;
    public TiTaGameNodeCorrectStatus isCorrect;
    public TiTaGameNodeCollision nodeCollision;

    public bool isEmpty => Beat.isEmpty == 1;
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
    public static float GetBaseNodeWidth(BeatRender[] beats, float stripWidth) => (stripWidth - Gap * (beats.Length - 1)) / beats.Sum(PartOfWhole);

    /// <summary>The pieces and the gaps between them fill the strip exactly.</summary>
    public static TiTaGameNodeData[] SetNodePostionData(BeatRender[] beats, float stripWidth)
    {
        float baseNodeWidth = GetBaseNodeWidth(beats, stripWidth), x = 0;
        RhythmGameNoteType[] pictures = NotePictures.SetNodeDataListSpriteType(beats);
        var nodes = new TiTaGameNodeData[beats.Length];
        for (int i = 0; i < beats.Length; i++)
        {
            nodes[i] = new() { Beat = beats[i], nodeSpriteType = pictures[i], pos_x = x, contentSize_x = baseNodeWidth * PartOfWhole(beats[i]) };
            x += nodes[i].Step;
        }
        return nodes;
    }
}
