using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// A note as a picture, put together from its hand, its value, its name or its black keys, its finger numbers and a mood.
/// </summary>
public sealed class PictureCard : Component
{
    public enum Mood { Waiting, Right, Wrong }

    /// <summary>
    /// Kinds of pictures: those of the material, and notes that smile from the start. With any other, black keys have a face.
    /// </summary>
    public const int ByUrl = 1, NoteValues = 2;
    const int MiddleFinger = 3;
    /// <summary>Between two black keys of their picture.</summary>
    const float KeyStep = 47.5f;
    static readonly string[] names = ["Do", "Re", "Mi", "Fa", "Sol", "La", "Si"];

    [TemplateField] Image picture, frame;
    [TemplateField] Text noteName, finger, hand;
    [TemplateField] SceneObject twoKeys, threeKeys;
    /// <summary>One for each key of a group, with its number in it.</summary>
    [TemplateField] SceneObject[] markers = [];
    /// <summary>Whole, half, quarter and shorter notes.</summary>
    [TemplateField] Sprite[] laughing = [], crying = [];
    /// <summary>By mood.</summary>
    [TemplateField] Sprite[] faces = [];
    [TemplateField] Color rightHand, leftHand, rightColor, wrongColor;

    int value, kind;
    bool isLeft, hasFace;

    /// <param name="key">Of the beat's measure.</param>
    /// <param name="showsNumber">False hides the first number.</param>
    public void Draw(in BeatRender beat, int key, int pictureType, bool showsNumber = true)
    {
        NoteRender first = beat.noteRenderLinearArr[0];
        KeyData keys = KeyData.Of(beat.pitchArr);
        bool isDrawn = pictureType != ByUrl, isGroup = isDrawn && keys.keyGroupType != KeyData.NoGroup;
        (kind, isLeft, hasFace) = (pictureType, first.isGhost == 1, isGroup && pictureType != NoteValues);
        value = beat.duration switch { 2 => 1, _ when isGroup => 2, 1 => 0, 4 => 2, _ => 3 };
        hand.Value = isLeft ? "左手" : "右手";
        picture.Object.Active = isDrawn;
        twoKeys.Active = isGroup && keys.keyGroupType == 2;
        threeKeys.Active = isGroup && keys.keyGroupType == 3;
        noteName.Value = isDrawn && !isGroup ? names[NoteName.Of(beat, first, key, NameKind.Letter) - 1] : "";

        // Fingers are stored from 0 for the thumb.
        int? given = pictureType is ByUrl or NoteValues && first.fingerArr is { Length: > 0 } fingers
            ? Math.Max(0, (int)fingers[0]) + 1
            : null;
        finger.Value = showsNumber && !isGroup ? given?.ToString(CultureInfo.InvariantCulture) ?? "" : "";
        for (int i = 0; i < markers.Length; i++)
        {
            markers[i].Active = isGroup && i < keys.keyGroupKeyPositionArr.Length;
            if (!markers[i].Active) continue;
            int place = keys.keyGroupKeyPositionArr[i], number = hasFace ? MiddleFinger : given ?? place + 1;
            bool isNumbered = i == 0 ? showsNumber : given == null;
            markers[i].setPositionX(KeyStep * (place - (keys.keyGroupType - 1) / 2f));
            markers[i].GetInChildren<Text>(true).Value = isNumbered ? number.ToString(CultureInfo.InvariantCulture) : "";
        }
        Show(Mood.Waiting);
    }

    public void Show(Mood mood)
    {
        bool laughs = mood == Mood.Right || mood == Mood.Waiting && kind == NoteValues;
        picture.Sprite = hasFace ? faces[(int)mood] : laughs ? laughing[value] : crying[value];
        frame.Color = mood == Mood.Right ? rightColor : mood == Mood.Wrong ? wrongColor : isLeft ? leftHand : rightHand;
    }

    public void Pulse(float seconds)
    {
        Settle();
        Tween.Scale(Transform, 1.1f, seconds).Loops(2, LoopKind.ThereAndBack);
    }

    public void Settle()
    {
        Tween.Kill(Transform);
        Transform.LocalScale = Vector3.one;
    }
}
