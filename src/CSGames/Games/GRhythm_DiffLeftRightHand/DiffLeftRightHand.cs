using System.Globalization;

namespace CSGames;

/// <summary>A glove swims by: is it for the left or for the right hand?</summary>
public sealed class DiffLeftRightHand : LittleGameBase
{
    const int PointsOfAnswer = 10;
    const float SwimTime = 0.5f, ReportDelay = 1;
    static string Voices => Platform.PackagedFolder + "/mp3/Game/PianoGame/";

    /// <summary>By hand, the left one first. A monster's first child marks a wrong answer.</summary>
    [TemplateField] SceneObject[] _monsters = [];
    [TemplateField] Button[] _handBtns = [];
    [TemplateField] SceneObject _transScore, _transMessage;
    [TemplateField] Image _bgImage;

    int _group_num, _curhandIndex, score, clickNum, wrongNum;
    bool isChanging;
    float _timeFlag;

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
        JsonNode data = node.At("game_data").At(0);
        _group_num = data.At("material_data").At(0).Int("group_num");
        if (data.Text("bgImg") != "") ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(data.Text("bgImg"), false), _bgImage);
        (clickNum, wrongNum, _timeFlag) = (0, 0, Time.Now);
        CancelCalls(Report);
        CurScore = 0;
        _transMessage.Active = true;
        ShowMonsterByRandom(0);
    }

    int CurScore
    {
        get => score;
        set
        {
            score = value;
            Text label = _transScore.GetInChildren<Text>();
            label.Value = value.ToString(CultureInfo.InvariantCulture);
            Tween.Complete(label.Transform);
            Tween.Scale(label.Transform, 1.4f, 0.2f).Loops(2, LoopKind.ThereAndBack);
        }
    }

    protected override void _BranchPlay() => Get<CanvasGroup>().BlocksHits = true;

    protected override void _BranchPause()
    {
        Get<CanvasGroup>().BlocksHits = false;
        AudioManager.Instance.StopMp3();
    }

    protected override void _BranchBack() => AudioManager.Instance.StopMp3();

    // Monsters

    float Away => Rect.Size.x / 2 + _monsters[0].Rect.Size.x / 2;

    /// <summary>The old one swims out to the left, a new one comes in from the right. Answers wait until it has arrived.</summary>
    void ShowMonsterByRandom(float seconds)
    {
        isChanging = true;
        SceneObject old = _monsters[_curhandIndex];
        Tween.Kill(old.Transform);
        Tween.MoveAnchoredX(old.Rect, -Away, seconds).SetEase(Ease.InQuad).OnEnd(() => Enter(seconds));
    }

    void Enter(float seconds)
    {
        _curhandIndex = RandomSource.Range(0, _monsters.Length);
        for (int hand = 0; hand < _monsters.Length; hand++)
        {
            _monsters[hand].Active = hand == _curhandIndex;
            _monsters[hand].Transform.Child(0).Object.Active = false;
            _monsters[hand].Transform.LocalScale = Vector3.one;
        }
        UiRect monster = _monsters[_curhandIndex].Rect;
        monster.AnchoredPosition = new Vector2(Away, monster.AnchoredPosition.y);
        Tween.MoveAnchoredX(monster, 0, seconds).SetEase(Ease.OutBack).OnEnd(() => isChanging = false);
    }

    // Answers

    void Answer(int hand)
    {
        if (isChanging || _group_num < 1) return;
        clickNum++;
        SceneObject monster = _monsters[_curhandIndex];
        Tween.Complete(monster.Transform);
        if (hand != _curhandIndex)
        {
            wrongNum++;
            AudioManager.Instance.PlayOneShot(Voices + "uhOh.mp3");
            SceneObject mark = monster.Transform.Child(0).Object;
            mark.Active = true;
            Tween.Scale(monster.Transform, 1.2f, 0.2f).Loops(2, LoopKind.ThereAndBack).OnEnd(() => mark.Active = false);
            return;
        }
        CurScore += PointsOfAnswer;
        AudioManager.Instance.PlayOneShot(Voices + "ohYeah.mp3");
        _transMessage.Active = false;
        if (--_group_num > 0) ShowMonsterByRandom(SwimTime);
        else
        {
            Tween.MoveAnchoredY(monster.Rect, monster.Rect.AnchoredPosition.y + 60, 0.2f).Loops(4, LoopKind.ThereAndBack);
            CallLater(Report, ReportDelay);
        }
    }

    void Report()
    {
        string result = new JsonObject
        {
            ["status"] = 0,
            ["score"] = score,
            ["total_time"] = (int)MathF.Round(Time.Now - _timeFlag),
            ["percentage"] = (int)MathF.Round((1 - (float)wrongNum / clickNum) * 100),
            ["game_type"] = 79,
            ["clickNum"] = clickNum,
            ["wrongNum"] = wrongNum,
        }.ToJsonString();
        _onResultCallback(0, score, 0, 0, 0, 0, result, result, -1, 3);
    }
}
