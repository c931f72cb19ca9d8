namespace CSGames;

/// <param name="isCorrect">It belongs on the train.</param>
public sealed record AIGameInstrumentData(string imgUrl, string audioUrl, bool isCorrect)
{
    public static AIGameInstrumentData Read(JsonNode node) => new(node.Text("img"), node.Text("audio"), node.Int("isTrue") == 1);
}

/// <summary>An instrument on its card. It plays when it is touched.</summary>
public sealed class AIGameInstrument : Component, IPointerDown, IPointerUp, IBeginDrag, IDrag
{
    const float SlideTime = 1, GrowTime = 0.5f;
    const string _rightAudioPath = "/mp3/Game/Classify/Right.mp3", _wrongAudioPath = "/mp3/Game/Classify/Wrong.mp3";

    /// <summary>Over the seats a piece shows by a green or red edge whether it belongs there.</summary>
    public static bool isShowOutLine;
    static AIGameInstrument() => FrameLoop.Beginning += () => isShowOutLine = false;

    public delegate void gameErrorCall(SceneObject item);

    /// <summary>Told when the child touches it, and when it does not belong on the train that it was put on.</summary>
    [NotCopied] public gameErrorCall gameDown, gamePassData;

    InstrumentClassify game;
    AIGameCompartment train;
    Outline _outLine;
    string _audioUrl = "";
    Vector3 _oriPos;

    public bool isCorrect { get; private set; }
    static ClassifyGameManager Shared => ClassifyGameManager.Instance;
    static bool IsChallenge => ApplicationData.Instance.isChallenge;

    public void SetInstrument(AIGameInstrumentData data)
    {
        game = Object.GetInParents<InstrumentClassify>();
        train = game._trainCompartment;
        isCorrect = data.isCorrect;
        _oriPos = Transform.LocalPosition;
        _outLine = Get<Outline>();
        _outLine.Enabled = false;
        _audioUrl = data.audioUrl == "" ? "" : LessonUtil.URLtoLessonPath(data.audioUrl, false);
        if (data.imgUrl != "") ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(data.imgUrl, false), Get<Image>());
    }

    protected override void OnFrame()
    {
        if (_outLine == null || !_outLine.Enabled) return;
        float pulse = MathF.Abs((float)(Time.Now % 2) - 1);
        _outLine.Color = new Color(isCorrect ? 0 : 1, isCorrect ? 1 : 0, 0, 0.5f + pulse / 2);
    }

    public void OnPointerDown(PointerEvent e)
    {
        gameDown(Object);
        if (!Shared.isGaming) return;
        // Above the other cards.
        Transform.Parent.SetLast();
        Tween.Kill(Transform);
        Shared.clickNum++;
        game.SetTriggerStatus(true);
        if (_audioUrl != "") AudioManager.Instance.PlayMp3(_audioUrl);
        if (_audioUrl == "" || !Shared.isChangeGameMode) Grow(1.1f);
    }

    public void OnBeginDrag(PointerEvent e)
    {
        if (Shared.isGaming) Shared.dragNum++;
    }

    public void OnDrag(PointerEvent e)
    {
        if (!Shared.isGaming) return;
        Carried.Follow(Rect, e);
        _outLine.Enabled = isShowOutLine && !IsChallenge && train.IsReachedBy(Rect);
    }

    public void OnPointerUp(PointerEvent e)
    {
        game.SetTriggerStatus(false);
        _outLine.Enabled = false;
        Grow(1);
        if (!Shared.isGaming || !train.IsReachedBy(Rect))
        {
            SlideBack();
            return;
        }
        if (!IsChallenge) AudioManager.Instance.PlayOneShot(Platform.PackagedFolder + (isCorrect ? _rightAudioPath : _wrongAudioPath));
        if (isCorrect)
        {
            game.Board(Object);
            return;
        }
        Shared.wrongNum++;
        Shared.choiceQusetionCount++;
        if (IsChallenge) gamePassData(Object);
        else SlideBack();
    }

    void Grow(float size) => Tween.Scale(Transform, size, GrowTime).SetEase(Ease.OutQuart);
    void SlideBack() => Tween.MoveLocal(Transform, _oriPos, SlideTime).SetEase(Ease.OutQuart);
}
