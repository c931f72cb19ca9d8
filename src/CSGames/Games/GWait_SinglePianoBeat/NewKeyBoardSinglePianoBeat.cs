using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Notes come without a staff, as pictures of the material, and the keys wear pictures too.</summary>
public sealed class NewKeyBoardSinglePianoBeat : SinglePianoBeat
{
    const float PictureScale = 0.3f;

    [TemplateField] PictureKeyboard keyboardObj;
    [TemplateField] SceneObject nodeObj;
    [TemplateField] Image notePicture;

    readonly Dictionary<int, string> noteImgDic = [];

    protected override (int Lowest, int Highest) ShownKeys => (55, 76);

    protected override void InitBoard(JsonNode material)
    {
        keyboardObj.Dress(material, hasMasks: false);
        noteImgDic.Clear();
        foreach (JsonNode image in material.At("noteImgArr").Items()) noteImgDic[image.Int("numbered")] = image.Text("note_url");
        musicDrawLine.hiddenStringNode(true);
        SetIsHidePauseButton(true);
    }

    protected override SceneObject MakeNote(in BeatRender beat, int index)
    {
        if (!noteImgDic.TryGetValue(beat.numbered, out string url)) return base.MakeNote(beat, index);
        notePicture.Transform.LocalScale = Vector3.one * PictureScale;
        MaterialPicture.Show(url, notePicture, notePicture.SetNativeSize);
        nodeObj.Active = true;
        return nodeObj;
    }

    protected override Transform HeadOf(SceneObject note) => note == nodeObj ? notePicture.Transform : base.HeadOf(note);

    protected override void DropNote(SceneObject note)
    {
        if (note == nodeObj) note.Active = false;
        else base.DropNote(note);
    }
}
