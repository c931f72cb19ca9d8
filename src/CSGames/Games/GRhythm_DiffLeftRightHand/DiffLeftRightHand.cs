using System.Globalization;

namespace CSGames;

/// <summary>A glove swims by: is it for the left or for the right hand?</summary>
public sealed class DiffLeftRightHand : LittleGameBase
{
    const int PointsOfAnswer = 10;
    const float SwimTime = 0.5f, ReportDelay = 1;
    public sealed class ResultCall
    {
        public int status, score, total_time, percentage, game_type = 79, clickNum, wrongNum;
    }

    static string Voices => Platform.PackagedFolder + "/mp3/Game/PianoGame/";

    /// <summary>By hand, the left one first. A monster's first child marks a wrong answer.</summary>
    [TemplateField] SceneObject[] _monsters = [];
    [TemplateField] Button[] _handBtns = [];
    [TemplateField] SceneObject _transMessage;
    [TemplateField] Image _bgImage;
    [TemplateField] Text _scoreText, _textCountDown;

    readonly List<Transform> _listBuffer = [];
    int _group_num, _curhandIndex, _curCountDown;
    ResultCall resultCall = new();
    bool isOver;
    double _timeFlag;

    protected override void OnCreated()
    {
        for (int hand = 0; hand < _handBtns.Length; hand++)
        {
            int answer = hand;
            _handBtns[hand].Clicked.Add(() => Answer(answer));
        }
    }

    protected override void _InitData(JsonNode node)
    {
        log(node.AsText());
        JsonNode data = node.At("game_data").At(0);
        _group_num = data.At("material_data").At(0).Int("group_num");
        MaterialPicture.ShowBackdrop(data.Text("bgImg"), _bgImage);
        (resultCall, _timeFlag, isOver) = (new(), Time.Now, false);
        DropWaits(Report);
        CurScore = 0;
        ClearBuffer();
        _transMessage.Active = true;
        ShowMonsterByRandom(0);
        // Nobody swims out before the first one.
        _monsters[_curhandIndex].Active = false;
        BranchPause();
    }

    [NotCopied]
    public int CurScore
    {
        get => resultCall.score;
        set
        {
            resultCall.score = value;
            _scoreText.Value = value.ToString(CultureInfo.InvariantCulture);
            Tween.Complete(_scoreText.Transform);
            Tween.Scale(_scoreText.Transform, 1.4f, 0.2f).Loops(2, LoopKind.ThereAndBack);
        }
    }

    /// <summary>Seconds. The label appears with the first value.</summary>
    [NotCopied]
    public int CurCountDown
    {
        get => _curCountDown;
        set
        {
            _curCountDown = value;
            _textCountDown.Transform.Parent.Object.Active = true;
            _textCountDown.Value = ClockText.Of(value);
        }
    }

    public void Reset()
    {
        CurScore = 0;
        Tween.Complete(_scoreText.Transform);
    }

    public void ShowMessage(string text, float seconds) => FadingMessage.Show(_transMessage, text, seconds);

    // Objects that go when the game is left

    public void PushBuffer(Transform node)
    {
        if (!_listBuffer.Contains(node)) _listBuffer.Add(node);
    }

    public Transform GetInBufferByName(string name) => _listBuffer.Find(node => node.Name == name);

    public void ClearBuffer(string filter = "")
    {
        foreach (Transform node in _listBuffer.FindAll(node => node.Name.Contains(filter ?? "", StringComparison.Ordinal)))
        {
            _listBuffer.Remove(node);
            Destroy(node.Object);
        }
    }

    // The host

    protected override void _BranchPlay() => Get<CanvasGroup>().BlocksHits = true;

    protected override void _BranchPause()
    {
        Get<CanvasGroup>().BlocksHits = false;
        AudioManager.Instance.StopMp3();
    }

    protected override void _BranchBack()
    {
        Reset();
        ClearBuffer();
        _BranchPause();
        log("释放完毕");
    }

    // Monsters

    float Away => Rect.Size.x / 2 + _monsters[0].Rect.Size.x / 2;

    /// <summary>The old one swims out to the left, a new one comes in from the right.</summary>
    public void ShowMonsterByRandom(float seconds)
    {
        SceneObject old = _monsters[_curhandIndex];
        Tween.Kill(old.Transform);
        old.Transform.Child(0).Object.Active = false;
        old.Transform.LocalScale = Vector3.one;
        Tween.MoveAnchoredX(old.Rect, -Away, seconds).OnEnd(() => Enter(seconds));
    }

    void Enter(float seconds)
    {
        _curhandIndex = RandomSource.Range(0, _monsters.Length);
        for (int hand = 0; hand < _monsters.Length; hand++)
        {
            _monsters[hand].Active = hand == _curhandIndex;
            Tween.Complete(_monsters[hand].Transform.Child(0).Object);
        }
        UiRect monster = _monsters[_curhandIndex].Rect;
        monster.AnchoredPosition = new Vector2(Away, monster.AnchoredPosition.y);
        Tween.MoveAnchoredX(monster, 0, seconds);
    }

    // Answers

    void Answer(int hand)
    {
        if (isOver) return;
        resultCall.clickNum++;
        SceneObject monster = _monsters[_curhandIndex], mark = monster.Transform.Child(0).Object;
        // Only the pulse of a mistake: a monster that swims is still the one that is asked for.
        Tween.Complete(mark);
        if (hand != _curhandIndex)
        {
            resultCall.wrongNum++;
            AudioManager.Instance.PlayOneShot(Voices + "uhOh.mp3");
            mark.Active = true;
            Tween.Scale(monster.Transform, 1.2f, 0.2f).Loops(2, LoopKind.ThereAndBack).SetId(mark).OnEnd(() => mark.Active = false);
            return;
        }
        CurScore += PointsOfAnswer;
        AudioManager.Instance.PlayOneShot(Voices + "ohYeah.mp3");
        _transMessage.Active = false;
        ShowMonsterByRandom(SwimTime);
        if (--_group_num > 0) return;
        (isOver, resultCall.total_time) = (true, (int)Math.Round(Time.Now - _timeFlag));
        After(ReportDelay, Report);
    }

    void Report()
    {
        resultCall.percentage = (int)MathF.Round((1 - (float)resultCall.wrongNum / resultCall.clickNum) * 100);
        string result = BirdRecords.ToJson(resultCall);
        _onResultCallback(0, resultCall.score, 0, 0, 0, 0, result, result, -1, 3);
    }
}
