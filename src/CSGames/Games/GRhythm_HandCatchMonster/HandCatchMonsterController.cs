using System.Globalization;

namespace CSGames;

/// <summary>Monsters fall from space, some for the left hand and some for the right. A key catches its monster when it is let go.</summary>
public sealed class HandCatchMonsterController : CatchGame
{
    const int Left = 0, Right = 1, PointsOfCatch = 10;
    /// <summary>From the middle of a monster's head down to its chin.</summary>
    const float Chin = 50;

    [TemplateField] Image _lowBarImage, _bgImage;
    [TemplateField] Text _curScore, _scroreEffect;
    [TemplateField] AudioClip catchClip;
    /// <summary>For the left and for the right hand.</summary>
    [TemplateField] Sprite[] heads = [];
    [TemplateField] Color[] bodies = [];

    CountIn countIn;
    /// <summary>How the score tells the hands apart: 0 by the staff position, 1 by ghost notes, 2 by its two tracks.</summary>
    int curVersion;

    protected override string NoteName => "HandCatchMonsterBeatNote";

    protected override void OnCreated()
    {
        base.OnCreated();
        countIn = new CountIn(this, StartPlayGame);
    }

    protected override void Bind(StrokePad pad, int hand)
    {
        pad.Down = _ => Highlight(hand);
        pad.Up = _ => { if (Touching(hand) >= 0) Catch(hand); };
    }

    protected override void _InitData(JsonNode node)
    {
        JsonNode settings = SettingsOf(node);
        curVersion = settings.Int("version");
        Show(settings.Text("bgPart1"), _bgImage);
        Show(settings.Text("bgPart2"), _lowBarImage);
        base._InitData(node);
    }

    static void Show(string picture, Image on)
    {
        if (picture != "") ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(picture, false), on);
    }

    protected override void ResetRound()
    {
        base.ResetRound();
        _scroreEffect.Object.Active = false;
        _curScore.Value = "0";
    }

    protected override void Begin() => countIn.Start();

    protected override void _BranchPause()
    {
        countIn.Stop();
        base._BranchPause();
    }

    // Monsters

    protected override IEnumerable<FallingNote> ReadNotes() => curVersion switch
    {
        2 => TrackNotes(0, _ => Right).Concat(TrackNotes(1, _ => Left)),
        1 => TrackNotes(0, note => note.isGhost == 1 ? Left : Right),
        _ => TrackNotes(0, note => note.positionIndex == 4 ? Left : Right),
    };

    /// <summary>As long as the note sounds; the plain version has heads only.</summary>
    float HeightOf(FallingNote note) => curVersion == 0 ? 2 * Chin : (int)(600f / note.Note.duration * (note.Note.isDotted == 1 ? 1.5f : 1));

    protected override float LengthOf(FallingNote note) => MathF.Max(0, HeightOf(note) - 2 * Chin);

    protected override void Dress(SceneObject monster, FallingNote note)
    {
        float height = HeightOf(note);
        monster.getChildByName("Head").Get<Image>().Sprite = heads[note.Lane];
        monster.getChildByName("Head").Transform.LocalScale = Vector3.one * MathF.Min(1, height / (2 * Chin));
        Image body = monster.getChildByName("Body").Get<Image>();
        body.Color = bodies[note.Lane];
        body.Rect.SizeDelta = new Vector2(body.Rect.SizeDelta.x, MathF.Max(0, height - Chin));
    }

    protected override void ShowMissed(SceneObject monster)
    {
        monster.getChildByName("highLight").Active = false;
        monster.GetOrAdd<CanvasGroup>().Alpha = 0.4f;
    }

    void Highlight(int hand)
    {
        if (isGameing && Touching(hand) is int index and >= 0) NoteAt(index).getChildByName("highLight").Active = true;
    }

    protected override void Caught(int hand)
    {
        strokeSource.PlayOnce(catchClip);
        _curScore.Value = (_correctNote * PointsOfCatch).ToString(CultureInfo.InvariantCulture);
        Tween.Complete(_curScore.Transform);
        Tween.Scale(_curScore.Transform, 1.6f, 0.12f).Loops(2, LoopKind.ThereAndBack);

        Text points = Copy(_scroreEffect, _scroreEffect.Transform.Parent);
        points.Object.Active = true;
        points.Value = "+" + PointsOfCatch.ToString(CultureInfo.InvariantCulture);
        points.Rect.AnchoredPosition = new Vector2(pads[hand].Rect.AnchoredPosition.x, points.Rect.AnchoredPosition.y);
        Tween.MoveAnchoredY(points.Rect, points.Rect.AnchoredPosition.y + 80, 0.6f);
        Tween.Fade(points, 0, 0.6f).SetEase(Ease.InQuad).OnEnd(() => Destroy(points.Object));
    }

    protected override void Missed(int hand) { }

    protected override void ShowEndView()
    {
        music.Stop();
        int percent = NoteCount == 0 ? 0 : (int)MathF.Round((float)_correctNote / NoteCount * 100);
        EndWithStars(StarsFor(percent), new JsonObject
        {
            ["playerAmount"] = 0,
            ["total_time"] = totalTime,
            ["isFullComplete"] = NoteCount > 0,
            ["correctNoteNum"] = _correctNote,
            ["wrongNoteNum"] = _wrongNote,
            ["missNote"] = NoteCount - _correctNote,
            ["tipsAmount"] = _tipsAmount,
            ["retryAmount"] = _retryAmount,
            ["game_type"] = 81,
            ["littleGameMode"] = (int)littleGameMode,
            ["percentage"] = percent,
        }.ToJsonString(), ApplicationData.Instance.isChallenge ? 10 : 0);
    }
}
