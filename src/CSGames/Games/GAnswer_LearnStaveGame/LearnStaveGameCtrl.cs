using System.Globalization;

namespace CSGames;

/// <summary>Each lamp belongs to one line or one space of the staff. The child hangs them up before the time is over.</summary>
public sealed class LearnStaveGameCtrl : StaveGame
{
    static readonly Color ink = Color.Parse("#33415C"), green = new(0.22f, 0.78f, 0.31f), orange = new(1, 0.56f, 0.33f);
    /// <summary>From a slot's origin to where its lamp hangs, and half way from a line to the next space.</summary>
    const float RestOffset = 14, HalfStep = 20;

    [TemplateField] Text scoreText;
    [TemplateField] Sprite litRoom, emptyRoom, litLine, emptyLine;
    public Sprite litLamp, unlitLamp;

    SceneObject bgImg, arrangement;
    LearnStaveGameDragLamp[] lamps = [];
    int score;

    public static LearnStaveGameCtrl instance { get; private set; }

    public static LearnStaveGameCtrl Create() => CreateHidden<LearnStaveGameCtrl>(12);

    protected override string ShownTime => TimeFormat((int)(limitTime - timer));

    protected override void OnCreated()
    {
        base.OnCreated();
        instance = this;
        bgImg = Object.getChildByName("BGImg");
    }

    protected override void _InitData(JsonNode node) => setData(node, 1);

    /// <param name="type">The arrangement when there is no material.</param>
    public void setData(JsonNode node, int type)
    {
        JsonNode game = node.At("game_data").At(0);
        string picture = game.Text("bgImg");
        bool hasPicture = File.Exists(URLtoLessonPath(picture, false));
        MaterialPicture.ShowBackdrop(hasPicture ? picture : "", bgImg.Get<Image>());
        bgImg.Get<Image>().Color = Color.white.WithAlpha(hasPicture ? 1 : 0);

        int mode = Math.Clamp(node == null ? type : game.At("material_data").At(0).Int("dpType"), 1, 4);
        for (int i = 1; i <= 4; i++)
        {
            SceneObject one = bgImg.getChildByName("game" + i);
            one.Active = i == mode;
            if (i == mode) arrangement = one;
        }
        lamps = [.. arrangement.GetAllInChildren<LearnStaveGameDragLamp>()];
        Reset();
    }

    protected override void PutBack()
    {
        score = 0;
        ShowScore();
        foreach (LearnStaveGameDragLamp lamp in lamps) lamp.GoHome(0);
        foreach (SceneObject slot in arrangement.GetChilds().Where(IsSlot)) slot.Get<Image>().Sprite = IsLine(slot) ? emptyLine : emptyRoom;
        ClearMarks();
    }

    void ShowScore() => scoreText.Value = "X" + score.ToString(CultureInfo.InvariantCulture);

    // A slot is named after the lamp's own place and a "_": "line2_", "room3_".
    static bool IsSlot(SceneObject thing) => thing.Name.EndsWith('_');
    static bool IsLine(SceneObject slot) => slot.Name.Contains("line");

    /// <summary>A lamp is at home in its ring and beside it, all along its line or space. Elsewhere counts what the finger is on.</summary>
    SceneObject SlotUnder(LearnStaveGameDragLamp lamp, PointerEvent pointer)
    {
        SceneObject own = arrangement.getChildByName(lamp.SlotName);
        return IsOn(own, true) ? own : arrangement.GetChilds().Find(slot => IsSlot(slot) && IsOn(slot, false));

        bool IsOn(SceneObject slot, bool countsRing) =>
            UiSpace.ScreenToLocal(slot.Rect, pointer.Position, pointer.PressCamera, out Vector2 finger)
            && (MathF.Abs(finger.y) < HalfStep || countsRing && slot.Rect.LocalRect.Contains(finger));
    }

    // The whole line or space takes the colour, so that the child sees what it is.

    Image MarkOf(SceneObject slot) =>
        IsLine(slot) ? arrangement.getChildByName("Lines/" + slot.Name[..^1]).Get<Image>() : slot.Transform.Child(0).Get<Image>();

    void ClearMarks()
    {
        foreach (SceneObject slot in arrangement.GetChilds().Where(IsSlot)) MarkOf(slot).Color = IsLine(slot) ? ink : Color.clear;
    }

    public void Hover(LearnStaveGameDragLamp lamp, PointerEvent pointer)
    {
        ClearMarks();
        SceneObject slot = SlotUnder(lamp, pointer);
        if (slot == null || slot.GetInChildren<LearnStaveGameDragLamp>() != null) return;
        MarkOf(slot).Color = slot.Name == lamp.SlotName ? green : orange;
    }

    public void Drop(LearnStaveGameDragLamp lamp, PointerEvent pointer)
    {
        ClearMarks();
        SceneObject slot = SlotUnder(lamp, pointer);
        if (IsPaused || slot == null || slot.Name != lamp.SlotName)
        {
            lamp.GoHome(0.2f);
            return;
        }
        lamp.HangIn(slot, IsLine(slot) ? -RestOffset : RestOffset);
        slot.Get<Image>().Sprite = IsLine(slot) ? litLine : litRoom;
        score++;
        ShowScore();
        if (score == lamps.Length) EndAttempt(true);
    }

    // The result

    public string ResultData() => Details(12, limitTime - timer);

    protected override void EndAttempt(bool isDone)
    {
        Pause();
        gameEnd(isDone ? 0 : 1, ResultData());
    }

    /// <param name="status">0 when all lamps hang, 1 when the time is over.</param>
    public static void gameEnd(int status, string data)
    {
        LearnStaveGameCtrl game = instance;
        game.log("GameSuccess________________________________");
        int stars = game.StarsOf(status == 0);
        game.isSecond |= stars == 0;
        game.GameEnd(new GameResultInfo
        {
            status = stars == 0 ? 1 : 0,
            getStar = stars,
            integral = stars,
            nextQusetion = stars == 0 ? game.TryAgain : null,
            isSecondTry = stars == 0,
            isShowDefaultPanel = false,
            isCanNext = false,
            jsonData = data,
            resultCallType = IsInstitution ? EGameResultCallType.onResultCallback : EGameResultCallType.onResultCallback_2021,
        });
    }

    void TryAgain()
    {
        Reset();
        RePlay();
    }
}
