namespace CSGames;

/// <param name="isCorrect">It belongs on the train.</param>
public sealed record AIGameInstrumentData(string imgUrl, string audioUrl, bool isCorrect)
{
    public static AIGameInstrumentData Read(JsonNode node) => new(node.Text("img"), node.Text("audio"), node.Int("isTrue") == 1);
}

/// <summary>An instrument on its card. It plays when it is touched.</summary>
public sealed class AIGameInstrument : Component, IPointerDown, IPointerUp
{
    const float SlideTime = 1;

    InstrumentClassify game;
    string _audioUrl = "";
    Vector3 _oriPos;

    public bool isCorrect { get; private set; }

    public void SetInstrument(InstrumentClassify game, AIGameInstrumentData data)
    {
        this.game = game;
        isCorrect = data.isCorrect;
        _oriPos = Transform.LocalPosition;
        _audioUrl = data.audioUrl == "" ? "" : LessonUtil.URLtoLessonPath(data.audioUrl, false);
        if (data.imgUrl != "") ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(data.imgUrl, false), Get<Image>());
        Object.GetOrAdd<Carried>().Dropped = _ =>
        {
            if (!game.Take(this)) GoBack();
        };
    }

    public void OnPointerDown(PointerEvent e)
    {
        // Above the other cards.
        Transform.Parent.SetLast();
        game.Pressed();
        if (_audioUrl != "") AudioManager.Instance.PlayMp3(_audioUrl);
    }

    public void OnPointerUp(PointerEvent e) => game.SetTriggerStatus(false);

    void GoBack() => Tween.MoveLocal(Transform, _oriPos, SlideTime).SetEase(Ease.OutQuart);
}
