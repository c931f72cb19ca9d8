using System.Globalization;

namespace CSGames;

/// <summary>
/// Monsters fall from space, some for the left hand and some for the right. A key catches its monster when it is let go while they touch.
/// It is the press that must be in time: the monster that it meets can be caught for as long as it lies on the key.
/// </summary>
public sealed class HandCatchMonsterController : CatchGame
{
    const int Left = 0, Right = 1, PointsOfCatch = 10;
    /// <summary>The monsters are drawn so many seconds ahead of the clock, and so many layout units above their place.</summary>
    const float Lead = 0.4f, endOffSetValue = 50;
    /// <summary>At least and at most so many layout units ahead, or slow ones would come too late, and quick ones be gone on the beat.</summary>
    const float LeastLead = 80, MostLead = 130;

    /// <summary>By note value: the picture's name and height, and what a dot adds. The quickest notes look like eighths.</summary>
    static (string Name, float Height, float DotHeight) ShapeOf(int duration) => duration switch
    {
        1 => ("a", 600, 300),
        2 => ("2", 300, 150),
        4 => ("4", 150, 75),
        _ => ("8", 75, 37),
    };
    static float HeightOf(VandrelNoteData note) =>
        ShapeOf(note.duration).Height + (note.isDotted == 1 ? ShapeOf(note.duration).DotHeight : 0);

    [TemplateField] Image _lowBarImage, _bgImage;
    [TemplateField] Text _curScore, _scroreEffect;
    [TemplateField] AudioClip catchClip;

    /// <summary>How the score tells the hands apart: 0 by the staff position, 1 by ghost notes, 2 by its two tracks.</summary>
    int curVersion;

    /// <summary>By hand: the monster that its key was pressed for; -1 when there was none.</summary>
    readonly int[] gripped = [-1, -1];

    protected override string NoteName => "HandCatchMonsterBeatNote";
    protected override bool CountsIn => true;
    protected override float EndDelay => 1;
    protected override float DrawnTime => timer + SecondsFor(Math.Clamp(Lead * moveSpeed - endOffSetValue, LeastLead, MostLead));
    bool ShowsValues => curVersion is 1 or 2;

    protected override void OnCreated()
    {
        base.OnCreated();
        FitTouchAreas();
    }

    /// <summary>The keys' touch areas meet in the middle; on a narrow screen they draw back.</summary>
    void FitTouchAreas()
    {
        int missingWidth = Math.Max(0, 1334 - (int)Platform.ScreenWidth);
        float inwards = (float)(missingWidth * -0.46 + 193);
        pads[Left].Transform.Child(0).Object.Rect.OffsetMax = new Vector2(inwards, 0);
        pads[Right].Transform.Child(0).Object.Rect.OffsetMin = new Vector2(-inwards, 0);
    }

    protected override void Bind(StrokePad pad, int hand)
    {
        pad.Down = _ => Grip(hand);
        pad.Up = hand == Left ? _ => BeatClick_0() : _ => BeatClick_1();
    }

    public void BeatClick_0() => LetGo(Left);
    public void BeatClick_1() => LetGo(Right);

    /// <summary>Pressing a key when nobody is there is no mistake.</summary>
    void Grip(int hand)
    {
        if (!isGameing) return;
        // One that was let go in a pause is still there.
        if (gripped[hand] < 0) gripped[hand] = Strike(hand);
        if (ShowsValues && gripped[hand] >= 0 && PictureOf(gripped[hand]) is SceneObject monster)
            HandCatchMonsterButtonOnTrigger.Highlight(monster);
    }

    void LetGo(int hand)
    {
        if (!isGameing) return;
        int caught = gripped[hand] >= 0 ? gripped[hand] : Strike(hand);
        gripped[hand] = -1;
        if (caught >= 0) TakeAway(caught);
    }

    protected override void PlayFrame()
    {
        base.PlayFrame();
        for (int hand = Left; hand <= Right; hand++)
        {
            if (gripped[hand] < 0) continue;
            SceneObject monster = PictureOf(gripped[hand]);
            if (monster != null && HandCatchMonsterButtonOnTrigger.LiesOn(pads[hand], monster)) continue;
            if (monster != null) zones[hand].Leave(monster);
            gripped[hand] = -1;
        }
    }

    /// <summary>The longer its monster, the longer it touches the key.</summary>
    protected override float LeavingTime(FallingNote note) =>
        TouchTime + (ShowsValues ? SecondsFor(MathF.Max(0, HeightOf(note.Note) - ShapeOf(4).Height)) : 0);

    public override void SetData(JsonNode node)
    {
        JsonNode settings = new GameMaterial(node).Entry;
        if (settings == null) throw new InvalidDataException("数据问题");
        curVersion = settings.Int("version");
        MaterialPicture.ShowBackdrop(settings.Text("bgPart1"), _bgImage);
        MaterialPicture.ShowBackdrop(settings.Text("bgPart2"), _lowBarImage);
        base.SetData(node);
        for (int track = scoreData.trackRenderArr.Length; track <= Right; track++) logError("不存在目标音轨0");
    }

    protected override void ResetRound()
    {
        base.ResetRound();
        Array.Fill(gripped, -1);
        _scroreEffect.Object.Active = false;
        _curScore.Value = "0";
    }

    // Monsters

    protected override IEnumerable<FallingNote> ReadNotes() => curVersion switch
    {
        2 => TrackNotes(0, _ => Right).Concat(TrackNotes(1, _ => Left)),
        1 => BothTracks(note => note.isGhost == 1 ? Left : Right),
        0 => BothTracks(note => note.positionIndex == 4 ? Left : Right),
        _ => BothTracks(_ => Left),
    };

    IEnumerable<FallingNote> BothTracks(Func<VandrelNoteData, int> handOf) => TrackNotes(0, handOf).Concat(TrackNotes(1, handOf));

    /// <summary>Monsters of an unknown version have no picture.</summary>
    protected override bool CanCatch(FallingNote note) => curVersion == 0 || ShowsValues;

    protected override void Dress(SceneObject monster, FallingNote note)
    {
        if (curVersion == 0) monster.getChildByName(note.Lane == Left ? "left" : "right").Active = true;
        if (!ShowsValues) return;
        SceneObject picture = monster.getChildByName(ShapeOf(note.Note.duration).Name + (note.Lane == Left ? "l" : "r"));
        picture.Active = true;
        picture.Rect.SizeDelta = new Vector2(picture.Rect.SizeDelta.x, HeightOf(note.Note));
        picture.getChildByName("Dotted").Active = note.Note.isDotted == 1;
    }

    protected override void ClickRight(int hand)
    {
        strokeSource.PlayOnce(catchClip);
        _curScore.Value = (_correctNote * PointsOfCatch).ToString(CultureInfo.InvariantCulture);
        Tween.Complete(_curScore.Transform);
        Tween.Scale(_curScore.Transform, 2, 0.2f).Loops(2, LoopKind.ThereAndBack);

        Text points = Copy(_scroreEffect, _scroreEffect.Transform.Parent);
        points.Object.Active = true;
        points.Value = "+" + PointsOfCatch.ToString(CultureInfo.InvariantCulture);
        points.Rect.AnchoredPosition = new Vector2(hand == Left ? -170 : 185, points.Rect.AnchoredPosition.y);
        Tween.MoveAnchoredY(points.Rect, points.Rect.AnchoredPosition.y + 50, 0.5f);
        Tween.Fade(points, 0, 0.5f).SetEase(Ease.InQuad).OnEnd(() => Destroy(points.Object));
    }

    protected override void Missed(int hand) { }

    protected override void ShowEndView()
    {
        music.Stop();
        int percent = NoteCount == 0 ? 0 : (int)MathF.Round((float)_correctNote / NoteCount * 100);
        JsonObject result = GameOverData<HandCatchMonsterGameOverData>();
        result["game_type"] = 81;
        result["littleGameMode"] = (int)littleGameMode;
        result["percentage"] = percent;
        int mode = ApplicationData.Instance.isChallenge ? ResultMode.ChallengeGoesOn : ResultMode.Usual;
        EndWithStars(StarsFor(percent), result.ToJsonString(), mode);
    }
}

public sealed class HandCatchMonsterGameOverData : CatchGameOverData;
