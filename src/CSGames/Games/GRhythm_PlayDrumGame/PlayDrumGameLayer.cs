using System.Globalization;

namespace CSGames;

/// <summary>
/// Drumming at the camp fire: a written rhythm passes a line, and the child strikes the drum for every note. A material may have several
/// rhythms, each of them a round.
/// </summary>
public sealed partial class PlayDrumGameLayer : StripGame
{
    const int GameType = 15, PointsForHit = 10;
    const string TaskText = "音符到橙色的线，就敲一下鼓！";
    const float baseNoteWidth = 58, spaceHeight = 30;
    /// <summary>
    /// Layout units between a note and the line: a stroke hits up to the first, is too late up to twice that, and too early from the second on.
    /// </summary>
    const float HitWay = 30, EarlyWay = 100;
    /// <summary>Above the line's middle: where points and star appear, and how far the points rise.</summary>
    const float EffectHeight = 75, PointsHeight = 160;
    /// <summary>The points rise beside the line, which has their colour.</summary>
    const float PointsAside = 64;

    [TemplateField] PlayDrumTouch rhythmTouch;
    [TemplateField] BirdControls controls;
    [TemplateField] Companion dancer;
    [TemplateField] ClipPlayer dancerAnim;
    [TemplateField] SceneObject checkContentNode, friends, tipImg, videoplay;
    [TemplateField] Text allNum, tipText;
    [TemplateField] Color rightColor, wrongColor;

    CountIn countDownPanel;
    string bgtPath = "", backAudioPath = "";
    bool isRun;
    Stroke[] strokes = [];
    StrokeJudge judge;
    int attackNum, beatCount, scores, correctNum;

    /// <summary>The live game; null when there is none.</summary>
    public static PlayDrumGameLayer instance => SceneObject.FindComponent<PlayDrumGameLayer>();

    public static PlayDrumGameLayer Create(int game_type) => CreateHidden<PlayDrumGameLayer>(GameType);

    protected override void OnCreated()
    {
        base.OnCreated();
        NeedBacking();
        countDownPanel = new CountIn(this, Play);
        (mnLayer.RightBeatColor, mnLayer.WrongBeatColor) = (rightColor, wrongColor);
        rhythmTouch.Struck = Strike;
        rhythmTouch.Enabled = false;
        controls.onPlayButton = OnPlayBtnClick;
        (controls.onNext, controls.onRestart) = (() => OnClick("NextBtn"), () => OnClick("RestartBtn"));
    }

    // The score

    public void initData(string bgtPath, string backAudioPath)
    {
        this.bgtPath = File.Exists(bgtPath) ? bgtPath : Platform.PackagedFolder + "/bgt/demo.bgt";
        this.backAudioPath = backAudioPath;
        Reset();
    }

    /// <summary>The round goes back to its start and waits there.</summary>
    public void Reset()
    {
        Pause();
        ResetContentPosition();
        (attackNum, scores, correctNum, beatCount, heard) = (0, 0, 0, 0, -1);
        strokes = Stroke.Of(mnLayer.getTrackRender(0));
        judge = new StrokeJudge([.. strokes.Select(stroke => stroke.Time)],
            [.. strokes.Select(stroke => StrokeWindow.Around(SecondsFor(HitWay, stroke.Time)))]);
        Tween.Kill(scoreText);
        scoreText.Value = "0";
        ShowCount();
        Say(TaskText);
    }

    public void ResetContentPosition()
    {
        StripLayout layout = new(baseNoteWidth, Rect.Size.x / 2) { LineSpace = spaceHeight, ShowsNotes = true, ShowsLines = true };
        OnDrawStaveUI(bgtPath, backAudioPath, layout);
    }

    /// <summary>The score alone, for whoever places the game as a view.</summary>
    public void Show(SceneObject parent)
    {
        parent.addChild(Object);
        Object.Active = true;
        initData(bgtPath, "");
    }

    public void Hidden() => Object.Active = false;

    void ShowCount() => allNum.Value = string.Create(CultureInfo.InvariantCulture, $"{correctNum}/{NoteCount}");

    void Say(string text)
    {
        tipImg.Active = text != "";
        tipText.Value = text;
    }

    public void VideoRePlay() => PlayGuideVideo(guide_video_url);

    // Playing

    protected override void _BranchPlay()
    {
        if (isRun || isOver || overGamePanel.Active) return;
        DropWaits();
        countDownPanel.Start();
    }

    protected override void _BranchPause() => Pause();

    public void Play()
    {
        DropWaits();
        countDownPanel.Stop();
        controls.ShowPlaying(true);
        // In place of what was said in the rest.
        if (tipImg.Active) Say(TaskText);
        isRun = rhythmTouch.Enabled = true;
        mnPractice.Play();
    }

    public void Pause()
    {
        DropWaits();
        countDownPanel.Stop();
        controls.ShowPlaying(false);
        if (isRun) PauseStrip();
        isRun = rhythmTouch.Enabled = false;
    }

    public void OnPlayBtnClick()
    {
        if (!isRun)
        {
            Play();
            return;
        }
        ChangeAnima("isbreath");
        Pause();
    }

    /// <summary>"isbreath", "isrun", "ispunch1" or "ispunch2".</summary>
    public void ChangeAnima(string flag) => dancerAnim.Play(flag);

    protected override void OnFrame()
    {
        if (!isRun) return;
        PassMissed(mnLayer.CurPlayTime - SecondsFor(HitWay, mnLayer.CurPlayTime));
        if (!AppConfig.isDebug) return;
        if (Keys.WentDown("W")) ChangeAnima("isrun");
        if (Keys.WentDown("A")) ChangeAnima("ispunch1");
        if (Keys.WentDown("D")) ChangeAnima("ispunch2");
    }

    // Judging

    void Strike()
    {
        float now = mnLayer.CurPlayTime;
        if (judge.TryStrike(now, out int struck, out _, stroke => stroke != heard)) Hit(strokes[struck]);
        else if (judge.Meant(now) < 0 && judge.TrySpoil(now, SecondsFor(EarlyWay, now), out int spoilt)) Lose(spoilt);
    }

    void PassMissed(float time)
    {
        while (judge.TryMiss(time, out int missed)) Lose(missed);
    }

    void Lose(int stroke)
    {
        beatCount += strokes[stroke].Beats.Length;
        if (stroke == heard) return;
        Colour(strokes[stroke], isRight: false);
        dancer.Wonder();
    }

    /// <summary>A tied note shares the fate of the one before.</summary>
    void Colour(Stroke stroke, bool isRight)
    {
        foreach ((_, int beat) in stroke.Beats) mnLayer.changeBeatNodeColor(isRight ? 1 : 0, beat, 0, isRight);
    }

    void Hit(Stroke stroke)
    {
        Colour(stroke, isRight: true);
        attackNum += stroke.Beats.Length;
        correctNum += stroke.Beats.Length;
        beatCount += stroke.Beats.Length;
        ShowCount();
        scoreText.CountUp(scores, scores += PointsForHit);
        Say("");
        RaisePoints();
        SendStar();
        dancer.Cheer();
        Transform friend = friends.Transform.Child(correctNum % friends.Transform.ChildCount);
        Tween.Complete(friend);
        Tween.MoveLocal(friend, new Vector3(0, 30), 0.12f).By().SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack);
    }

    SceneObject TakeEffect(string kind)
    {
        SceneObject effect = Get<GameObjectPool>().GetGameObject(kind, GameObjectPool.CreateGameObject);
        effect.Name = kind;
        GameObjectPool.SetObjectParent(effect, checkContentNode.Transform);
        effect.Transform.LocalPosition = new Vector3(0, EffectHeight);
        return effect;
    }

    void RaisePoints()
    {
        SceneObject points = TakeEffect("score");
        points.setPositionX(PointsAside);
        Text text = points.Get<Text>();
        Tween.Kill(text);
        text.Color = text.Color.WithAlpha(0);
        Tween.Fade(text, 1, 0.1f).OnEnd(() => Tween.Fade(text, 0, 1));
        Tween.MoveLocal(points.Transform, new Vector3(PointsAside, PointsHeight), 1)
            .OnEnd(() => Get<GameObjectPool>().StoreObj("score", points));
    }

    void SendStar()
    {
        SceneObject star = TakeEffect("star");
        Image picture = star.Get<Image>();
        Tween.Kill(picture);
        picture.Color = Color.white;
        Tween.Fade(picture, 0, 2).SetDelay(0.1f).SetEase(Ease.OutQuint);
        Tween.Move(star.Transform, scoreText.Transform.Position, 2).SetEase(Ease.OutQuint)
            .OnEnd(() => Get<GameObjectPool>().StoreObj("star", star));
    }
}
