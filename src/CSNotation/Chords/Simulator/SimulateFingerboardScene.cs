/*
 * Runs the practice of the chosen chords, with a strip of blocks for their order and a neck for
 * the current one. OnFirstFrame builds pools, neck, clock and queue before StartInit, which relies
 * on them. In free play a made chord calls MoveNextChord, whose tween slides the strip and swaps
 * the chords at its end; in timed mode OnFrame moves the strip by the clock. The frame loop also
 * shows the blocks in view and hides the rest.
 */
using CSAppScripts;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>A neck on the screen, on which the chosen chords are pressed and strummed: one after another, or in time.</summary>
public sealed partial class SimulateFingerboardScene : Component, IInterruptible
{
    /// <summary>
    /// Places in blockColors; the first three are used for checkLightColors as well.
    /// </summary>
    const int Normal = 0, Made = 1, Missed = 2, Current = 4;
    const int FewChords = 5;
    /// <summary>Units a second at which the strip goes on after a made chord, by a key, and back to its start.</summary>
    const float NextSpeed = 200, KeySpeed = 2000, RewindSpeed = 5000;
    const float SlideTime = 0.5f;
    const string rootPath = "UI/SimulateFB/";

    [TemplateField] UiRect strip, shield, setPanel;
    [TemplateField] Image stripBackground;
    /// <summary>The strip comes out from behind it, so that no chord lies under the buttons.</summary>
    [TemplateField] Image buttonShield;
    [TemplateField] SceneObject blockTemplate, pointTemplate, circleTemplate;
    [TemplateField] Color[] blockColors;

    readonly PoolMgr pools = new();
    readonly List<ChordObj> chordObjList = [];
    ChordObj currentChordObj;
    /// <summary>
    /// Reaches the number of chords, one past the last index, when a timed run has passed its last
    /// block.
    /// </summary>
    int currentCheckIndex;
    float spacing;
    bool isShowSet, wasRotating;

    static SimulateFingerboardData Data => SimulateFingerboardData.Instance;
    static Sprite Picture(string guitar, string ukulele) =>
        ResourceManager.getSprite(rootPath + (ApplicationData.isGuitar ? guitar : ukulele));
    static bool IsTimed => Data.currentType == SimulateFingerboardType.FIXATION;

    /// <summary>How far the strip has moved to the left.</summary>
    public float Scrolled
    {
        get => -strip.AnchoredPosition.x;
        private set => strip.Object.setPositionX(-value);
    }

    /// <summary>
    /// The right side is read before anything is assigned, so wasRotating gets the old setting,
    /// which OnDestroyed puts back.
    /// </summary>
    protected override void OnCreated() => (wasRotating, Platform.AutoRotatesToLandscape) = (Platform.AutoRotatesToLandscape, false);
    protected override void OnDestroyed() => Platform.AutoRotatesToLandscape = wasRotating;

    protected override void OnFirstFrame()
    {
        // The rest needs at least one chord: InitChordQueue divides by their number and StartInit
        // takes the first.
        if (Data.selectChordNodeList.Count == 0)
        {
            CSceneManager.BackScene();
            return;
        }
        pools.CreatePool(ChordObj.Pool, blockTemplate);
        pools.CreatePool(Points, pointTemplate);
        pools.CreatePool(Ripples, circleTemplate);
        stripBackground.Color = Color.Parse(ApplicationData.isGuitar ? "#28242E" : "#F3F7FF");
        shield.Object.setColor(stripBackground.Color);
        buttonShield.Color = stripBackground.Color;
        buttonShield.Object.setContentSizeX(IsTimed ? 240 : 134);
        shield.Object.setContentSizeX(IsTimed ? 200 : 80);
        strip.Parent.Object.setPositionX(shield.Size.x);
        InitNeck();
        InitClock();
        InitChordQueue();
        StartInit();
    }

    protected override void OnFrame()
    {
        if (currentChordObj == null) return;
        if (AppConfig.isDebug && Keys.WentDown("A")) MoveNextChord(KeySpeed);
        if (isPlaying) AutoMove();
        // Asked again because AutoMove may just have ended the run, and no click should follow.
        if (isPlaying) PlayMetronome();
        // The strip's parent begins a shield's width from the left, so a block counts as in view
        // until its right edge has gone that much further.
        foreach (ChordObj chord in chordObjList)
            if (chord.posX + ChordObj.sizeDeltaX + shield.Size.x >= Scrolled && chord.posX <= Scrolled + ScreenResolution.width)
                chord.Show(pools);
            else chord.Hide(pools);
    }

    void InitChordQueue()
    {
        List<ChordNodeInfor> chosen = Data.selectChordNodeList;
        // Up to five chords are repeated in timed mode: two give 5 / 2 + 1 = 3 rounds, five give
        // 2, and six are played once.
        int rounds = IsTimed && chosen.Count <= FewChords ? FewChords / chosen.Count + 1 : 1;
        spacing = IsTimed ? 100 : 20;
        float x = IsTimed ? 360 : 10;
        for (int i = 0; i < rounds * chosen.Count; i++, x += ChordObj.sizeDeltaX + spacing)
            chordObjList.Add(new ChordObj(i, x, chosen[i % chosen.Count]));
        strip.Object.setContentSizeX(x);
    }

    public void StartInit()
    {
        StopGame();
        // Drops a pending move, which could otherwise put its own chord on the neck after the
        // restart. Its end no longer runs, so isMove is reset below.
        Tween.Kill(strip);
        HideFingerBoard(currentChordObj ??= chordObjList[0]);
        foreach (ChordObj chord in chordObjList)
            (chord.score, chord.correct, chord.isMove, chord.BlockColor) = (0, false, false, blockColors[Normal]);
        (curTime, lastClick) = (1, -1);
        if (!IsTimed)
        {
            MoveTo(chordObjList[0], KeySpeed);
            return;
        }
        Scrolled = 0;
        SetCurrentChordObj(chordObjList[0]);
    }

    /// <summary>After the last chord comes the first again.</summary>
    void MoveNextChord(float moveSpeed)
    {
        // Brings a move under way to its end first, so that currentCheckIndex is up to date when
        // the next chord is chosen.
        Tween.Complete(strip);
        ChordObj next = chordObjList[(currentCheckIndex + 1) % chordObjList.Count];
        MoveTo(next, next.index == 0 ? RewindSpeed : moveSpeed);
    }

    void MoveTo(ChordObj next, float moveSpeed)
    {
        ChordObj from = currentChordObj;
        from.isMove = true;
        // After a second's wait, 300 units at a speed of 200 take 1.5 seconds. At the end the old
        // chord is hidden before the new one is shown, because with a single chord both are the
        // same and hiding clears its points.
        Tween.MoveAnchoredX(strip, -next.posX, MathF.Abs(next.posX - Scrolled) / moveSpeed).SetDelay(1).OnEnd(() =>
        {
            from.isMove = false;
            HideFingerBoard(from);
            SetCurrentChordObj(next);
        });
    }

    void SetCurrentChordObj(ChordObj chord)
    {
        (currentChordObj, currentCheckIndex, chord.BlockColor) = (chord, chord.index, blockColors[Current]);
        ShowFingerBoard(chord);
    }

    // The settings

    public void OnSettingsClick()
    {
        AudioManager.Instance.PlayOpenSound();
        SetBtnClick();
    }

    void SetBtnClick()
    {
        isShowSet = !isShowSet;
        // Opening the settings halts the clock; closing them does not start it again.
        if (isShowSet) StopGame();
        Tween.Complete(setPanel);
        Tween.MoveAnchoredY(setPanel, isShowSet ? -35 : -320, SlideTime);
        if (IsTimed) SlideSpeedPanel(isShowSet);
    }

    public void OnAgainClick()
    {
        AudioManager.Instance.PlayOpenSound();
        StartInit();
    }

    public void OnQuitClick() => CSceneManager.BackScene();
}
