using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Biscuits come along a belt, each with a note on it. The child plays the note, and the biscuit smiles.</summary>
public sealed class SinglePicturePlayGameLayer : NoteCardGame
{
    const int FirstWhiteKey = 16, WhiteKeys = 15, LowestKey = 48, HighestKey = 72;
    const float errorRange = 14, UsualWait = 10;

    [TemplateField] SceneObject card;
    [TemplateField] PictureCard pictureCard;
    [TemplateField] Image ownPicture, bgImg, clef;
    /// <summary>Treble, bass, and the one that alto and tenor share.</summary>
    [TemplateField] Sprite[] clefs = [];
    [TemplateField] Text selectPianoText;

    /// <summary>Frequencies of <see cref="testChange"/> pass the filter as those of the microphone do.</summary>
    public bool bTestFilter;

    readonly SinglePictureNode _ddSinglePictureNode = new();
    JsonNode beatImageArr;
    int pictureType;
    bool isShowBeatNumber;

    bool IsByUrl => pictureType == PictureCard.ByUrl;

    protected override void _InitData(JsonNode node)
    {
        JsonNode game = node.At("game_data").At(0), material = game.At("material_data").At(0);
        (pictureType, waitTime, isShowBeatNumber) =
            (material.Int("picture_type"), (float)material.Number("wait_time", UsualWait), material.Int("isShowNumber") == 0);
        beatImageArr = material.At("beatImageArr");
        MaterialPicture.ShowBackdrop(game.Text("bgImg"), bgImg);
        keyboard.InitKeyboard(FirstWhiteKey, WhiteKeys);
        clef.Sprite = clefs[Math.Clamp(ReadScore(material.Text("bgt"), IsByUrl).measureRenderArr[0].clef - 1, 0, clefs.Length - 1)];
        ownPicture.Object.Active = IsByUrl;
        ResetData();
        if (!card.Active) throw new InvalidDataException("No note of the score has a picture.");
    }

    /// <summary>Back to the first card, at the real piano and without points.</summary>
    public void ResetData()
    {
        StopCards();
        BeginRound(PianoIfHeard);
        reloadSinglePicture();
    }

    protected override int KeyOf(int pitch) => KeyTouches.Shown(pitch, LowestKey, HighestKey);

    JsonNode OwnPictures(int pitch) => beatImageArr.Items().FirstOrDefault(image => image.Int("pitch") == pitch);

    protected override bool HasPicture(BeatRender beat)
    {
        if (!IsByUrl || OwnPictures(beat.pitchArr[0]) != null) return true;
        log("没有找到匹配的pitch");
        return false;
    }

    // The card

    protected override void BringCard(Action arrived)
    {
        _ddSinglePictureNode.gameObject = card;
        card.Active = true;
        _ddSinglePictureNode.drawBeatNode(curBeatRender, Signature, pictureType, isShowBeatNumber);
        Show(null);
        _ddSinglePictureNode.initBeatNode(arrived);
    }

    protected override void SendCardAway(Action gone) => _ddSinglePictureNode.Leave(gone);

    protected override void RemoveCard()
    {
        Tween.Kill(card.Transform);
        card.Active = false;
    }

    protected override void OnLastCardGone() => log("游戏结束 弹出结果页");

    /// <summary>How the picture looks after an answer, or null while it waits for one.</summary>
    void Show(bool? isRight)
    {
        pictureCard.Show(isRight switch
        {
            null => PictureCard.Mood.Waiting,
            true => PictureCard.Mood.Right,
            false => PictureCard.Mood.Wrong,
        });
        if (IsByUrl) MaterialPicture.Show(OwnPictures(curPitchArr[0]).Text(isRight == false ? "wrongImg" : "imgUrl"), ownPicture, FitOwnPicture);
    }

    /// <summary>A measure may be wider than other pictures, below the finger's number.</summary>
    void FitOwnPicture()
    {
        Vector2 picture = ownPicture.Sprite.Pixels.Size;
        ownPicture.Rect.SizeDelta = picture.x > 2 * picture.y ? new(380, 110) : new(220, 220);
    }

    Tween Pulse()
    {
        Tween.Kill(card.Transform);
        card.Transform.LocalScale = Vector3.one;
        return Tween.Scale(card.Transform, 1.1f, GrowTime).Loops(2, LoopKind.ThereAndBack);
    }

    // The piano

    protected override void ChangeMode()
    {
        base.ChangeMode();
        if (IsPiano) Pipeline.startTune();
        else Pipeline.stopTune();
        selectTime = 0;
        selectPianoText.Value = IsPiano ? "有钢琴" : "无钢琴";
    }

    protected override void _BranchPlay()
    {
        log("播放");
        if (IsPiano) Pipeline.startTune();
        base._BranchPlay();
        pianoToggle.Get<Toggle>().Interactable = true;
    }

    protected override void _BranchPause()
    {
        log("暂停");
        base._BranchPause();
        Pipeline.stopTune();
        pianoToggle.Get<Toggle>().Interactable = false;
    }

    // Answers

    /// <summary>Answers as if the piano had been heard.</summary>
    public void testChange(float fre)
    {
        if (!IsPiano) log("testChange_________________NotTunering!");
        else if (bTestFilter) Pipeline.dealWithFre(fre, 0);
        else if (IsWaiting && fre >= 0) JudgeCurFre(MathF.Truncate(fre));
    }

    protected override void KeyDownCallBack(int[] pitches)
    {
        log("按下键盘");
        WaitTimeModeNote();
        if (KeyTouches.Of(pitches, Asked, curPitchArr) == KeyTouch.Right) AnswerRight();
        else if (IsMistake(pitches)) AnswerWrong();
    }

    /// <summary>Before as many keys are down as a chord has, only a key of another kind is wrong.</summary>
    bool IsMistake(int[] pitches)
    {
        bool isWrongKey = IsWrong(pitches[0]);
        if (curPitchArr.Length == 1 || GetKeyType(pitches[..1]) != GetKeyType(curPitchArr)) return isWrongKey;
        return pitches.Length == Asked.Length && pitches.Any(IsWrong);

        bool IsWrong(int pitch) => !curPitchArr.Any(written => KeyTouches.IsSameKey(written, pitch));
    }

    protected override bool IsRightTone(float fre) => KeyData.IsAnyHeard(Asked, fre, errorRange, KeyOf, curPitchArr);

    protected override void JudgeCurFre(float fre)
    {
        log("effectiveFre======" + fre);
        if (!IsRightTone(fre))
        {
            // What is heard of a chord need not be one of its notes.
            if (curPitchArr.Length == 1) AnswerWrong(counts: false);
            return;
        }
        AddScore();
        AnswerRight();
    }

    void AnswerRight()
    {
        companion.Cheer();
        Show(true);
        Pulse();
        EndCard();
    }

    protected override void ShowMistake()
    {
        Play("PianoGame/uhOh");
        Show(false);
        Pulse().OnEnd(() => Show(null));
    }
}
