using System.Globalization;
using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Biscuits come along a belt, each with a note on it. The child plays the note, and the biscuit smiles.</summary>
public sealed class SinglePicturePlayGameLayer : NoteCardGame
{
    /// <summary>Kinds of pictures: those of the material, and notes that smile from the start.</summary>
    const int PicturesByUrl = 1, SmilingNotes = 2;
    const int FirstWhiteKey = 16, WhiteKeys = 15, LeftHandClef = 2, TwoKeys = 2, ThreeKeys = 3;
    const float errorRange = 14, UsualWait = 10;
    /// <summary>Between two black keys of a picture.</summary>
    const float KeyStep = 38;

    [TemplateField]
    sealed class NotePicture
    {
        public int duration;
        public Sprite laugh, cry;
    }

    [TemplateField] List<NotePicture> notes = [];
    [TemplateField] string[] names = [];
    [TemplateField] SceneObject twoKeys, threeKeys, marker;
    [TemplateField] Image picture, ownPicture, bgImg, clef;
    [TemplateField] Sprite treble, bass;
    [TemplateField] Text noteName, number, hand;

    JsonNode beatImageArr;
    NotePicture note;
    int pictureType;
    bool isShowBeatNumber;

    protected override bool SkipsRests => false;
    bool IsByUrl => pictureType == PicturesByUrl;

    protected override void _InitData(JsonNode node)
    {
        JsonNode game = node.At("game_data").At(0), material = game.At("material_data").At(0);
        StopCards();
        (pictureType, waitTime, isShowBeatNumber) =
            (material.Int("picture_type"), (float)material.Number("wait_time", UsualWait), material.Int("isShowNumber") == 0);
        beatImageArr = material.At("beatImageArr");
        if (game.Text("bgImg") != "") ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(game.Text("bgImg"), false), bgImg);
        BeginRound(FirstWhiteKey, WhiteKeys, PianoOrKey.isPiano);
        clef.Sprite = ReadScore(material.Text("bgt")).measureRenderArr[0].clef == LeftHandClef ? bass : treble;
        NextCard();
    }

    protected override void Draw(in BeatRender beat)
    {
        int duration = beat.duration, group = ExperienceRhythmGameLayer.GetKeyType(curPitchArr);
        NoteRender first = beat.noteRenderLinearArr[0];
        hand.Value = first.isGhost == 1 ? "左手" : "右手";
        note = notes.Find(n => n.duration == duration) ?? notes[0];
        picture.Object.Active = !IsByUrl;
        ownPicture.Object.Active = IsByUrl;
        twoKeys.Active = !IsByUrl && group == TwoKeys;
        threeKeys.Active = !IsByUrl && group == ThreeKeys;
        noteName.Object.Active = !IsByUrl && group < 0;
        noteName.Value = first.numbered1 >= 1 && first.numbered1 <= names.Length ? names[first.numbered1 - 1] : "";
        marker.Active = !IsByUrl && group > 0;
        int place = (curPitchArr[0] % Octave - (group == TwoKeys ? 1 : 6)) / 2;
        marker.Rect.AnchoredPosition = marker.Rect.AnchoredPosition with { x = KeyStep * (place - (group - 1) / 2f) };
        int finger = first.fingerArr is { Length: > 0 } fingers && fingers[0] > 0 ? fingers[0] : 0;
        number.Value = isShowBeatNumber && finger > 0 ? finger.ToString(CultureInfo.InvariantCulture) : "";
    }

    protected override void Show(bool? isRight)
    {
        bool isLaughing = isRight ?? (IsByUrl || pictureType == SmilingNotes);
        picture.Sprite = isLaughing ? note.laugh : note.cry;
        if (!IsByUrl) return;
        JsonNode own = beatImageArr.Items().FirstOrDefault(image => image.Int("pitch") == curPitchArr[0]);
        if (own == null) log("没有找到匹配的pitch");
        else MaterialPicture.Show(own.Text(isLaughing ? "imgUrl" : "wrongImg"), ownPicture);
    }

    static bool IsSameKey(int a, int b) => (a - b) % Octave == 0;

    protected override void KeyDownCallBack(int[] pitches)
    {
        // Chords are judged when all their keys are down.
        if (curPitchArr.Length > 1 && pitches.Length != curPitchArr.Length) return;
        Await();
        if (curPitchArr.Length == 1
            ? IsSameKey(curPitchArr[0], pitches[0])
            : curPitchArr.All(wanted => pitches.Any(pitch => IsSameKey(wanted, pitch))))
            AnswerRight();
        else AnswerWrong();
    }

    protected override void JudgeCurFre(float fre)
    {
        if (curPitchArr.Length > 1 || IsHeard(curPitchArr[0], AudioProcess.getFreNew(curPitchArr[0]), fre, errorRange)) AnswerRight();
        else AnswerWrong(counts: false);
    }
}
