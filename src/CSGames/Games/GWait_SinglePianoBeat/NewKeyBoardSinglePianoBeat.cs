/*
 * Swaps the drawn notes of the piano game for pictures from the material. The base class calls
 * InitBoard once the score is drawn, which dresses the keys and fills noteImgDic; later it calls
 * MakeNote for each note and HeadOf to place and grow it. The pictures come from a shared pool
 * that OnCreated makes if it does not exist.
 */
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>Notes come without a staff, as pictures of the material, and the keys wear pictures too.</summary>
public sealed class NewKeyBoardSinglePianoBeat : SinglePianoBeat
{
    /// <summary>
    /// Names the pool and is also the child name HeadOf searches for, so the pooled object must
    /// bear it.
    /// </summary>
    const string PicturePool = "nodeImg";
    const int Pictures = 20;
    const float PictureScale = 0.3f;

    [TemplateField] PictureKeyboard keyboardObj;
    [TemplateField] SceneObject nodeObj;
    /// <summary>Stands before a picture.</summary>
    [TemplateField] Text sign;

    readonly Dictionary<int, string> noteImgDic = [];

    protected override float Height => 70;
    /// <summary>
    /// A pitch outside is shown in the octave from middle c: 79 lights 67.
    /// </summary>
    protected override (int Lowest, int Highest) ShownKeys => (55, 76);

    protected override void OnCreated()
    {
        base.OnCreated();
        ObjectPool pools = ObjectPool.getInstance();
        if (!pools.hasPool(PicturePool)) pools.createPool(PicturePool, Pictures, Copy(nodeObj));
    }

    protected override void InitBoard(JsonNode material)
    {
        keyboardObj.Dress(material, hasMasks: false);
        noteImgDic.Clear();
        // When a number occurs twice, the later picture wins.
        foreach (JsonNode image in material.At("noteImgArr").Items()) noteImgDic[image.Int("numbered")] = image.Text("note_url");
        musicDrawLine.hiddenStringNode(true);
        SetIsHidePauseButton(true);
    }

    public void ReloadKeyBoard() => keyboardObj.ReloadKeyBoard();

    /// <summary>The material's picture takes the place of the drawn note.</summary>
    protected override SceneObject MakeNote(in BeatRender beat, int index)
    {
        SceneObject note = base.MakeNote(beat, index);
        int key = musicDrawLine.GetMeasureRender(0, beat.measureRenderIndex).key;
        // The last note of a chord names the picture. Without one for that name, the drawn note
        // stays as it is.
        NoteRender named = beat.noteRenderLinearArr[^1];
        int name = NoteName.Of(beat, named, key, NameKind.Letter);
        if (!noteImgDic.TryGetValue(name, out string url)) return note;
        // Hidden before the picture is added, which would otherwise vanish with them.
        foreach (SceneObject part in note.GetChilds()) part.Active = false;
        SceneObject picture = nodeObj.clone<SceneObject>(false, PicturePool);
        picture.setParent(note);
        picture.Transform.LocalScale = Vector3.one * PictureScale;
        Image image = picture.Get<Image>();
        MaterialPicture.Show(url, image, image.SetNativeSize);
        Copy(sign, picture.Transform).Value = NoteName.SignOf(NoteName.PitchOf(beat, named), name);
        return note;
    }

    protected override Transform HeadOf(SceneObject note) =>
        note.getChildByName(PicturePool) is { } picture ? picture.Transform : base.HeadOf(note);
}
