using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// A score passes on its staff, and under each beat of the measures lies something to pick up. ZAZE runs along below; the child taps when
/// one reaches him. A tap at the wrong time costs the next one.
/// </summary>
public abstract class RunnerGame : StripTapGame
{
    const float TileWidth = 1334, JumpHeight = 70, LineSpace = 30;
    /// <summary>Seconds before a beat from which on a tap loses it, and after a missed one in which a tap still belongs to that.</summary>
    const float Early = 1, Late = 0.3f;

    [TemplateField] SceneObject rhythmGameBeatObj;
    /// <summary>By the kind that the material asks for: monster, banana, diamond.</summary>
    [TemplateField] Sprite[] pictures = [];
    [TemplateField] Image tipImg, background;
    /// <summary>The ground, in tiles.</summary>
    [TemplateField] UiRect street;
    [TemplateField] UiRect runner;
    [TemplateField] SceneObject videoplay, hint;
    [TemplateField] float pictureHeight = -240;

    Sprite curSprite;
    CountIn countIn;
    float speed, runnerHeight;
    protected float passPercentage;

    protected override void OnCreated()
    {
        base.OnCreated();
        countIn = new(this, () => base._BranchPlay());
        runnerHeight = runner.AnchoredPosition.y;
    }

    protected override bool FollowsPulse => true;
    /// <summary>Beats at the start that are only counted.</summary>
    protected abstract int restNumber { get; }
    protected override bool Counts(int pulse) => pulse >= restNumber;

    protected float Rate => allBeatCount == 0 ? 0 : (float)rightCount / allBeatCount;

    /// <param name="picture">Counted from 0.</param>
    protected void LoadScore(string bgt, string music, string bg, int picture, float noteWidth, float cursorOffset)
    {
        curSprite = tipImg.Sprite = pictures[Math.Clamp(picture, 0, pictures.Length - 1)];
        if (bg != "") ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(bg, false), background);
        videoplay.Active = guide_video_url != "";
        LayStrip(LessonUtil.URLtoLessonPath(bgt, false), LessonUtil.URLtoLessonPath(music, false), noteWidth, cursorOffset, false, true, LineSpace);
        mnLayer.hiddenStringNode(false);
        BeatRender first = mnLayer.GetBeatRender(0, 0);
        speed = first.beatWidth / first.beatTime;
        hint.Active = true;
        SetIsHidePauseButton(false);
        ShowCount();
    }

    void ShowCount() => scoreText.Value = $"{rightCount}/{allBeatCount}";
    public void VideoRePlay() => PlayGuideVideo(guide_video_url);

    protected override void _BranchPlay() => countIn.Start();

    protected override void _BranchPause()
    {
        countIn.Stop();
        base._BranchPause();
    }

    // What lies on the way

    protected override SceneObject MakeNode(in BeatRender beat)
    {
        SceneObject node = rhythmGameBeatObj.Spawn(mnLayer.Transform);
        Image picture = node.Get<Image>();
        Tween.Kill(node.Transform);
        (picture.Sprite, picture.Color) = (curSprite, Color.white);
        node.Transform.LocalScale = Vector3.one;
        node.Active = beat.isEmpty != 1;
        node.Rect.AnchoredPosition = new Vector2(0, pictureHeight);
        return node;
    }

    protected override void Catch(SceneObject node)
    {
        hint.Active = false;
        ShowCount();
        Tween.Scale(node.Transform, 0, 0.15f);
        Tween.Kill(runner);
        runner.AnchoredPosition = new(runner.AnchoredPosition.x, runnerHeight);
        Tween.MoveAnchoredY(runner, runnerHeight + JumpHeight, 0.14f).SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack);
    }

    protected override void Miss(SceneObject node)
    {
        node.Get<Image>().Color = Color.Parse("#FF9C9CA0");
        Tween.Complete(node.Transform);
        Tween.MoveAnchoredY(node.Rect, pictureHeight - 30, 0.2f).Loops(2, LoopKind.ThereAndBack);
    }

    protected override void TapInVain() => LoseNext(Early, Late);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (isGaming) street.AnchoredPosition = new(-(mnLayer.CurPlayTime * speed % TileWidth), street.AnchoredPosition.y);
    }
}
