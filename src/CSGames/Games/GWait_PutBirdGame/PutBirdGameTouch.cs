using System.Collections;
using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Two birds sing. The first sits on the staff where it belongs, the child carries the second to its place.</summary>
public sealed partial class PutBirdGameTouch : BirdTask
{
    /// <summary>Canvas units. A score with notes far out, or with signs in its key, gets a narrower staff.</summary>
    const float WideSpace = 76, WideBottom = -110, NarrowSpace = 54, NarrowBottom = -112;
    const float PoleMiddle = 62, Perch = -302, BirdSpace = 520, ShortLine = 170, SignBeside = 70, BesideKey = 60;
    /// <summary>Seconds that each bird has for its note.</summary>
    const float BirdsTurn = 3;
    const int TopStep = 8;

    [TemplateField] SceneObject bird, addStringContentNode;
    /// <summary>By the note's name.</summary>
    [TemplateField] Sprite[] silent = [], singing = [], glad = [], sad = [];
    [TemplateField] Text question, levelText, correctText;
    [TemplateField] SceneObject handsUp;
    [TemplateField] UiRect[] poles = [];
    [TemplateField] PlayBtnVoice hornBtn;
    [TemplateField] Companion companion;
    /// <summary>The celebration of the institution edition.</summary>
    [TemplateField] Image tipImg, lightImg;
    [TemplateField] Image[] fireImgArr = [];

    readonly SceneObject[] pair = new SceneObject[2];
    /// <summary>What the child has to place: the bird, and the sign of its note when it has one.</summary>
    readonly List<Transform> waiting = [];
    /// <summary>What of it stands already.</summary>
    readonly List<Transform> correctBirdList = [];
    MeasureRender shown;
    /// <summary>first: the pair's first note in the score.</summary>
    int levelNum, errorNum, pastScoreNum, first;
    /// <summary>The staff positions that have a line or a space in this question.</summary>
    int lowest, highest;
    float bottomLine;
    bool isPlayHornAudio;
    /// <summary>What a pause has put off.</summary>
    Action pending;

    /// <summary>The second bird may be moved.</summary>
    public bool IsOpen => isPlaying && !isPlayHornAudio && waiting.Count > 0;
    BirdGameLayer layer => (BirdGameLayer)game;
    float Step => staff.spaceHeight / 2;
    int PositionOf(int index) => BirdNotation.PositionOf(birds[first + index], MeasureOf(birds[first + index]), shown);
    /// <summary>The first bird makes room for a long key; the second keeps its place.</summary>
    float FirstX => MathF.Max(-BirdSpace / 2, staff.KeyEnd(shown) + BesideKey);
    float Height(int index) => bottomLine + Step * PositionOf(index);

    /// <summary>A staff has room for two birds of one name.</summary>
    string OctaveOf(in BeatRender beat) => BirdNotation.NumberOf(beat, MeasureOf(beat)) switch
    {
        < -6 => "倍低音",
        < 1 => "低音",
        < 8 => "",
        < 15 => "高音",
        _ => "倍高音",
    };

    // Questions

    protected override void Reset()
    {
        if (birds.Length < 2) throw new InvalidDataException("The score has no second note to place.");
        allBeatNum = birds.Length / 2;
        levelNum = pastScoreNum = 0;
        correctText.Value = "0";
        hornBtn.Object.Active = material.At("musicList").Items().Any();
        bool isWide = birds.All(one => one.noteRenderArr[0].positionIndex is >= -2 and <= TopStep
            && BirdNotation.Fifths(MeasureOf(one)) == 0);
        staff.spaceHeight = isWide ? WideSpace : NarrowSpace;
        bottomLine = isWide ? WideBottom : NarrowBottom;
        staff.Object.Rect.AnchoredPosition = addStringContentNode.Rect.AnchoredPosition = new(0, bottomLine);
        foreach (UiRect pole in poles)
        {
            float scale = staff.spaceHeight / WideSpace;
            pole.LocalScale = Vector3.one * scale;
            pole.AnchoredPosition = new(pole.AnchoredPosition.x, bottomLine + PoleMiddle * scale);
        }
        LayQuestion();
    }

    /// <summary>The next question is there and is asked; none after the last.</summary>
    public void CreatePutBird()
    {
        if (curTrackRender.measureRenderArr == null) return;
        StopSubject();
        LayQuestion();
        PlaySubject();
    }

    void LayQuestion()
    {
        RecoveryPutBird();
        levelText.Value = $"{levelNum}/{allBeatNum}";
        (errorNum, first, pending) = (0, 2 * levelNum, null);
        staff.Show(shown = levelNum < allBeatNum ? MeasureOf(birds[first]) : curTrackRender.measureRenderArr[0]);
        if (levelNum == allBeatNum) return;
        (lowest, highest) =
            (Math.Min(0, Math.Min(PositionOf(0), PositionOf(1))), Math.Max(TopStep, Math.Max(PositionOf(0), PositionOf(1))));
        for (int i = 0; i < 2; i++)
        {
            pair[i] = MakeBird(i);
            Show(i, silent);
            DrawLedgerLines(i);
        }
        BeatRender asked = birds[first + 1];
        string sign = BirdNotation.WordFor(asked.pitchArr[0], PositionOf(1), shown);
        question.Value = $"小鸟“{OctaveOf(asked)}{sign}{BgtExtend.pitchNameArr[NameOf(asked)]}”站在哪里？";
        PlaceLight(tipAnswer, PositionOf(1));
        tipAnswer.Transform.SiblingIndex = (PositionOf(1) % 2 == 0 ? tipString : tipStringImg).Transform.SiblingIndex;
        ShowPerchHand();
    }

    void RecoveryPutBird()
    {
        foreach (SceneObject old in pair)
            if (old != null) DestroyNow(old);
        BGSpriteSet.Clear(addStringContentNode);
        waiting.Clear();
        correctBirdList.Clear();
        (touched, isDragged, litStep) = (null, false, Nowhere);
        foreach (Image light in (Image[])[tipString, tipStringImg, tipAnswer, tipImg, lightImg, .. fireImgArr]) Hide(light);
    }

    static void Hide(Image light)
    {
        Tween.Kill(light);
        light.Color = light.Color.WithAlpha(0);
    }

    SceneObject MakeBird(int index)
    {
        BGTwoBirdBeatNode drawer = new()
        {
            spriteNode = bird,
            parent = Transform,
            posX = FirstX,
            birdSpace = BirdSpace / 2 - FirstX,
            beatRender = birds[first + index],
            measureRender = shown,
            i = index,
            positionIndex = PositionOf(index),
            noteName = NameOf(birds[first + index]),
        };
        drawer.initBeatNode();
        drawer.drawBeatNode();
        foreach (SceneObject piece in drawer.gameObject.getChildren().Where(piece => piece.Active))
        {
            float x = Beside(piece.Transform);
            piece.Transform.LocalPosition = index == 0 ? new(x, Height(0), 0) : new(2 * x, Perch, 0);
            piece.Transform.LocalScale = Vector3.one * (x == 0 && staff.spaceHeight < WideSpace ? 0.8f : 1);
            if (index == 1) waiting.Add(piece.Transform);
        }
        return drawer.gameObject;
    }

    /// <summary>Both birds get the lines that one of them needs, so that they don't give the answer away.</summary>
    void DrawLedgerLines(int index)
    {
        BGAddStringNode lines = new()
        {
            spaceHeight = staff.spaceHeight,
            posX = FirstX,
            birdSpace = BirdSpace / 2 - FirstX,
            lineWidth = ShortLine,
            i = index,
        };
        // A note below a ledger line has the next one under it too.
        (lines.minPositionIndex, lines.maxPositionIndex) = (lowest < -2 ? lowest - 1 : lowest, highest);
        lines.initBeatNode();
        addStringContentNode.addChild(lines.gameObject);
    }

    void Show(int index, Sprite[] mood) =>
        pair[index].getChildByName("imageNode").Get<Image>().Sprite = mood[NameOf(birds[first + index]) - 1];

    // Listening

    public override void Play()
    {
        base.Play();
        if (allBeatNum == 0) layer.PutBirdGameOver();
        else if (pending != null) pending();
        else PlaySubject();
    }

    public override void Pause()
    {
        base.Pause();
        StopSubject();
        if (!isDragged) return;
        GoBack();
        litStep = Nowhere;
        Hide(tipString);
        Hide(tipStringImg);
    }

    /// <summary>Also by the speaker: the question, then both birds.</summary>
    public void PlaySubject()
    {
        string melody = material.At("musicList").At(levelNum).AsText();
        if (!IsOpen || isDragged || melody == "") return;
        isPlayHornAudio = true;
        hornBtn.Play();
        StartRoutine(Ask(melody));
    }

    IEnumerator Ask(string melody)
    {
        bool isOver = false;
        PlayFile(melody, () => isOver = true);
        yield return Wait.Until(() => isOver);
        yield return PlayBeatAudioAndShake();
        EndSubject();
    }

    void StopSubject()
    {
        StopAllRoutines();
        if (isPlayHornAudio) AudioManager.Instance.StopMp3();
        EndSubject();
    }

    void EndSubject()
    {
        isPlayHornAudio = false;
        hornBtn.Stop();
    }

    IEnumerator PlayBeatAudioAndShake()
    {
        for (int i = 0; i < 2 && material.At("putBirdGameNumberAudioUrls").Items().Any(); i++)
        {
            PlayNote(i);
            Tween.Complete(pair[i].Transform);
            Tween.ShakePosition(pair[i].Transform, 1, new Vector3(20, 4, 0));
            Show(i, singing);
            yield return Wait.Seconds(1);
            Show(i, waiting.Count == 0 ? glad : silent);
            yield return Wait.Seconds(BirdsTurn - 1);
        }
    }

    void PlayNote(int index)
    {
        // The recordings sing the note's place in the scale.
        string url = GetAudioClipByNumber(birds[first + index].noteRenderArr[0].numbered);
        if (url != "") PlayFile(url);
    }

    string GetAudioClipByNumber(int number) =>
        material.At("putBirdGameNumberAudioUrls").Items().LastOrDefault(entry => entry.Int("number") == number).Text("url");

    // A question is solved

    IEnumerator Solved()
    {
        int mistakes = errorNum;
        BGSpriteSet set = BGSpriteSet.Instance;
        (Sprite praise, int points) = mistakes < 3 ? (set.perfect2, 30) : mistakes < 5 ? (set.great, 20) : (set.good, 10);
        correctNum = ++levelNum;
        score += points;
        levelText.Value = $"{levelNum}/{allBeatNum}";
        Tween.Value(() => pastScoreNum, ShowScore, score, BirdGame.IsInstitution ? 0 : 0.4f, correctText);
        pending = () =>
        {
            pending = null;
            if (levelNum == allBeatNum) layer.EndLastGroup(mistakes);
            else layer.EndGroup(mistakes, CreatePutBird);
        };
        bool isOver = false;
        AudioManager.Instance.PlayMp3(Platform.PackagedFolder + "/mp3/Right.mp3", null, () => isOver = true);
        if (BirdGame.IsInstitution) yield return Celebrate(praise);
        else
        {
            yield return Wait.Until(() => isOver);
            yield return PlayBeatAudioAndShake();
        }
        pending();
    }

    void ShowScore(float value) => correctText.Value = (pastScoreNum = (int)value).ToString(CultureInfo.InvariantCulture);

    IEnumerator Celebrate(Sprite praise)
    {
        tipImg.Sprite = praise;
        tipImg.SetNativeSize();
        Tween.Fade(tipImg, 1, 0.1f);
        Tween.Fade(lightImg, 1, 0.1f);
        Tween.Rotate(lightImg.Transform, new Vector3(0, 360, 0), 1).By();
        for (int i = 0; i < fireImgArr.Length; i++) Tween.Fade(fireImgArr[i], 1, 0.1f).SetDelay(0.1f * i);
        yield return Wait.Seconds(1);
        Tween.Fade(tipImg, 0, 0.1f);
        yield return Wait.Seconds(0.1f);
        foreach (Image light in (Image[])[lightImg, .. fireImgArr]) Hide(light);
    }
}
