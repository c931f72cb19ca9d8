using System.Collections;

namespace CSGames;

// What a game, its template or a script can ask for beyond the run itself.
public abstract partial class ScorePlayGame
{
    const float StarSeconds = 1.6f;

    [TemplateField] protected Image starPrefab;
    [TemplateField] SceneObject starposition, starEndPoint;
    [TemplateField] Image countNum;
    [TemplateField] Sprite[] countSpriteArr;
    /// <summary>Units of the world a second.</summary>
    [TemplateField] protected float starSpeeed = 4.5f;

    float starTime;

    /// <summary>Screen and staff for a new run of the part, which does not start by itself.</summary>
    public void InitUI()
    {
        ShowPart();
        Rewind();
    }

    /// <summary>A star flies to the points while the game runs, in place of the one before.</summary>
    public void GetStar()
    {
        starPrefab.Object.Active = true;
        starPrefab.Transform.Position = starposition.Transform.Position;
        starTime = 0;
        FlyStar(0);
    }

    void FlyStar(float seconds)
    {
        starTime += seconds;
        float grown = MathF.Min(1, 1.2f * starTime);
        starPrefab.Transform.Position = Vector3.MoveTowards(starPrefab.Transform.Position,
            starEndPoint.Transform.Position, starSpeeed * seconds);
        starPrefab.Transform.LocalScale = Vector3.one * grown;
        starPrefab.Color = Color.white with { a = 0.2f + 0.8f * grown };
        if (starTime > StarSeconds) starPrefab.Object.Active = false;
    }

    /// <summary>Counts in with pictures, a second each.</summary>
    public IEnumerator PlayCountDown()
    {
        countNum.Object.Active = true;
        foreach (Sprite picture in countSpriteArr)
        {
            countNum.Sprite = picture;
            yield return Wait.Seconds(1);
        }
        countNum.Object.Active = false;
        OnPicturesCounted();
    }

    protected virtual void OnPicturesCounted() => Play();

    /// <summary>The track that goes with the part's tempo alone, whatever the score's. At another tempo the track stays.</summary>
    public void SetMusic()
    {
        mnPractice.SetRecordedSpeed(speedValue);
        mnPractice.EnableBackAudioPlay = true;
        if (Part.Tempo is 0 or 60 or 70) ChooseTrack(isSlow: Part.Tempo == 60);
    }

    /// <summary>Moves the clef and signatures of the upper and of the lower staff to the right.</summary>
    public virtual void SetNodePosition(float Node1x, float Node2x)
    {
        MoveRight(FirstMeasure(Layer.GetMeasureNode1()), Node1x);
        MoveRight(FirstMeasure(Layer.GetMeasureNode2()), Node2x);
    }

    protected static void MoveRight(SceneObject node, float units)
    {
        if (node != null) node.Transform.LocalPosition += new Vector3(units, 0);
    }

    public void HideNode()
    {
        foreach (SceneObject measures in (SceneObject[])[Layer.GetMeasureNode1(), Layer.GetMeasureNode2()])
            if (FirstMeasure(measures) is { } first) first.Active = false;
    }

    /// <summary>Null when the score has run past it.</summary>
    static SceneObject FirstMeasure(SceneObject measures) => measures?.Transform.Find("ccNode-0")?.Object;

    /// <summary>A moment later two octaves from C3 on are in view, whatever the part began with.</summary>
    public void InitkeyBorad() => After(0.4f, () => keys.Show(16, 14));

    /// <summary>Loads the laid-out score into the score player, which plays only what is switched on.</summary>
    public void initMIDIPlayer() => mnPractice.initMIDIPlayer(false, true);

    public void ChangeBeatColor() => judge.ChangeBeatColor();
    public void DelayStartTune() => judge.DelayStartTune();
    public void OnAudioChord() => judge.OnAudioChord();

    /// <summary>For a template's mode buttons, each with its panel inside.</summary>
    public void OnEnterModeButton(SceneObject go) => ShowModePanel(go, true);
    public void OnExitModeButton(SceneObject go) => ShowModePanel(go, false);

    static void ShowModePanel(SceneObject button, bool isShown)
    {
        if (button.Transform.Find("ModePanel") is { } panel) panel.Object.Active = isShown;
    }
}
