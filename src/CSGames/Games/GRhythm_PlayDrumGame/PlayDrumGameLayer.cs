using System.Globalization;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// Drumming at the camp fire: a written rhythm passes a line, and the child strikes the drum for every note. A material may have several
/// rhythms, each of them a round.
/// </summary>
public sealed class PlayDrumGameLayer : StripTapGame
{
    // In layout units, as far as a note may be from the line.
    const float HitWidth = 30, EarlyWidth = 100, LateWidth = 60;
    const float BreakTime = 7;
    const int MostReplays = 2;

    [TemplateField] PlayDrumTouch rhythmTouch;
    [TemplateField] Companion dancer;
    [TemplateField] SceneObject friends, tipImg, flyStar, goal, videoplay;
    [TemplateField] Text allNum, tipText;
    [TemplateField] Color rightColor, wrongColor;

    (string Score, string Music)[] rounds = [];
    /// <summary>Rounds still to come in this pass, and those that were not passed in it.</summary>
    readonly Queue<int> coming = [], notPassed = [];
    int round, repeatNum, passCut;
    float passPercentage, percentage;
    readonly List<float> rates = [];
    string game_Id = "";
    CountIn countIn;

    protected override bool JoinsTies => true;

    protected override void OnCreated()
    {
        base.OnCreated();
        countIn = new CountIn(this, Begin);
        (mnLayer.RightBeatColor, mnLayer.WrongBeatColor) = (rightColor, wrongColor);
        rhythmTouch.Struck = () => { if (isGaming) Tap(); };
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        // Some hosts hand over the list itself; then every round passes.
        JsonNode entries = node.At("game_data") ?? node;
        passPercentage = node.Int("passRate") / 100f;
        rounds =
        [
            .. entries.Items()
                .SelectMany(entry => entry.At("material_data").Items())
                .Select(item => (
                    LessonUtil.URLtoLessonPath(item.Text("bgt"), false),
                    LessonUtil.URLtoLessonPath(item.Text("voice"), false)))
        ];
        game_Id = entries.Items().LastOrDefault().Text("game_id");
        coming.Clear();
        notPassed.Clear();
        rates.Clear();
        for (int i = 1; i < rounds.Length; i++) coming.Enqueue(i);
        passCut = 0;
        videoplay.Active = guide_video_url != "";
        LayRound(0);
    }

    void LayRound(int index)
    {
        (round, repeatNum) = (index, 0);
        LayAgain();
    }

    void LayAgain()
    {
        (string score, string music) = round < rounds.Length ? rounds[round] : ("", "");
        LayStrip(score, music, 58, Rect.Size.x / 2, false, true, 30);
        mnLayer.hiddenStringNode(false);
        ShowCount();
        Say("音符到橙色的线，就敲一下鼓！");
    }

    void ShowCount() => allNum.Value = string.Create(CultureInfo.InvariantCulture, $"{rightCount}/{allBeatCount}");

    void Say(string text)
    {
        tipImg.Active = text != "";
        tipText.Value = text;
    }

    public void VideoRePlay() => PlayGuideVideo(guide_video_url);

    // Playing

    protected override void StartSoon() => countIn.Start();

    protected override void CancelStart()
    {
        CancelCalls(StartSoon);
        countIn.Stop();
    }

    static float TimeFor(float width, in BeatRender beat) => width * beat.beatTime / beat.beatWidth;
    protected override float WindowOf(in BeatRender beat) => TimeFor(2 * HitWidth, beat);

    /// <summary>Only the drum counts.</summary>
    public override void OnPointerDown(PointerEvent e) { }

    protected override void TapInVain()
    {
        BeatRender now = mnLayer.GetBeatRender(0, mnLayer.GetCurBeatIndex(0));
        LoseNext(TimeFor(EarlyWidth, now), TimeFor(LateWidth, now));
    }

    protected override void Caught(int beat)
    {
        mnLayer.changeBeatNodeColor(1, beat, 0, true);
        ShowCount();
        Say("");
        dancer.Cheer();
        SceneObject star = flyStar.Spawn(flyStar.Transform.Parent);
        star.Transform.Position = flyStar.Transform.Position;
        Tween.Move(star.Transform, goal.Transform.Position, 0.6f).SetEase(Ease.OutQuart).OnEnd(star.Recycle);
        Transform friend = friends.Transform.Child(beat % friends.Transform.ChildCount);
        Tween.Complete(friend);
        Tween.MoveLocal(friend, new Vector3(0, 30), 0.12f).By().SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack);
    }

    protected override void Missed(int beat)
    {
        mnLayer.changeBeatNodeColor(0, beat, 0, true);
        dancer.Wonder();
    }

    // Rounds

    protected override void EndRound()
    {
        percentage = allBeatCount == 0 ? 0 : (float)rightCount / allBeatCount;
        rates.Add(percentage);
        bool isPassed = percentage >= passPercentage;
        if (rounds.Length <= 1) PostToServer(isPassed);
        else if (!isPassed && rounds.Length == 2 && repeatNum < MostReplays) PlayRoundAgain();
        else GoOn(isPassed);
    }

    void PlayRoundAgain()
    {
        repeatNum++;
        AudioManager.Instance.PlayMp3(Platform.PackagedFolder + (repeatNum == 1 ? "/mp3/gameNum2.mp3" : "/mp3/gameNum1.mp3"));
        LayAgain();
        Rest("再来一次，你一定行！");
    }

    void GoOn(bool isPassed)
    {
        if (isPassed) passCut++;
        else notPassed.Enqueue(round);
        // Of two rounds one is enough. Of more, those that went wrong come again until enough have been passed.
        if (coming.Count == 0 && rounds.Length > 2 && (float)passCut / rounds.Length < passPercentage)
            while (notPassed.TryDequeue(out int again)) coming.Enqueue(again);
        if (!coming.TryDequeue(out int next))
        {
            _onResultCallback(
                passCut > 0 ? 0 : 2, rightCount, 0, passCut, rounds.Length, 0, Record(),
                percentage.ToString(CultureInfo.InvariantCulture), -1, 0);
            return;
        }
        LayRound(next);
        Rest("真棒！休息一下，下一段马上开始。");
    }

    void Rest(string text)
    {
        Say(text);
        CallLater(StartSoon, BreakTime);
    }

    // The end

    void PostToServer(bool isPassed)
    {
        int stars = percentage > 0.6f ? 3 : percentage > 0.1f ? 2 : 1;
        GameEnd(new GameResultInfo
        {
            status = isPassed ? 0 : 2,
            score = rightCount,
            level = 0,
            mode = 0,
            integral = stars,
            getStar = stars,
            allCut = rounds.Length,
            jsonData = Record(),
            resultCallType = ApplicationData.Instance.appType == Appersion.InstitutionEdition
                ? EGameResultCallType.onResultCallback
                : EGameResultCallType.onResultCallback_2021,
        });
    }

    /// <summary>The hit rates of the rounds as they were played.</summary>
    string Record() => new JsonObject
    {
        ["total_time"] = 0,
        ["game_type"] = baseData.game_Type,
        ["game_id"] = game_Id,
        ["material_datasArr"] = new JsonArray([.. rates.Select(rate => new JsonObject { ["use_time"] = 0, ["correct_rate"] = rate })]),
        ["resultArr"] = new JsonArray([.. rates.Select(rate => JsonValue.Create(rate >= passPercentage ? 1 : 0))]),
        ["end_time"] = 0,
        ["max_rate"] = percentage,
        ["percentage"] = percentage,
        ["time_consumed"] = 0,
    }.ToJsonString();
}
