/*
 * Builds a row of scenes from the level's JSON and leads the child from one to the next. _InitData
 * clears the old row, loads the level and prepares the first scene, and _BranchPlay sets the
 * current one going. A scene ends through SceneGoto or TimeOut; both go to ShowResultView, whose
 * follow-up is SlideOn or a reset of the same scene. Figure, teacher, guide hand and tray are
 * shared by the scenes and must be taken out before a scene is destroyed. Assets and players are
 * static, so the clean-up first compares CrossTheRiverAssetManage.root with this game.
 */
using CSGames;

namespace CrossTheRiver;

/// <summary>A row of scenes in each of which the child lays boxes across a river, so that a figure can hop over.</summary>
public sealed partial class GRhythm_CrossTheRiver : LittleGameBase
{
    const string tag = "GRhythm_CrossTheRiver";

    public UiRect m_uiRoot, m_guideHand, m_selectBoxBg, m_selectBottom, scenesRoot, scene01_pitch, scene02_rhythm;
    public ScrollView m_selectBox;
    public Button m_tipsAudioBtn;
    public Text m_gameProgressText;
    [NotCopied] public Vector2 m_selectBottomDefSize;
    public readonly CrossTheRiverRole role = new();
    public readonly CrossTheRiverNpc npc = new();
    public readonly CrossTheRiverTips tips = new();

    readonly List<CrossTheRiverScene> _sceneList = [];
    Figure selectBoxAnim;
    /// <summary>
    /// repeatPlayCount counts the time-outs of the current scene; SceneGoto sets it back to 0.
    /// </summary>
    int currGameIndex, repeatPlayCount;
    bool isInitData;

    public CrossTheRiverScene currScene { get; private set; }
    public int SceneCount => _sceneList.Count;

    protected override void _InitData(JsonNode node)
    {
        CLog.i(tag, $"GRhythm_CrossTheRiver........InitData()......{node?.ToJsonString()}");
        if (CrossTheRiverAssetManage.root != Transform) CrossTheRiverAssetManage.Init(Transform);
        // Done once per game object: a second pass would add the click handlers again and make
        // another figure and teacher.
        if (!isInitData)
        {
            InitUI();
            InitRole();
        }
        (isInitData, currGameIndex, repeatPlayCount) = (true, 0, 0);
        ShowBackUI(1);
        SetIsHidePauseButton(false);
        // Must precede the loop below, which takes the length of the list as the index of the next
        // scene.
        DropScenes();

        JsonNode level = GameMaterial.EntryOf(node);
        CrossTheRiverData.InitBaseData(level);
        CrossTheRiverAssetManage.LoadData(level, true);
        foreach (JsonNode entry in level.At("games").Items())
        {
            // The index is the scene's place in the list, not in the material: if the second of
            // three entries is refused, the third gets index 1 and the row has no gap.
            CrossTheRiverScene scene = CrossTheRiverScene.GetNewObj(this, entry, _sceneList.Count);
            if (scene != null && CrossTheRiverData.HasBgt(entry.Text("bgtUrl"))) _sceneList.Add(scene);
        }
        if (_sceneList.Count == 0) throw new InvalidDataException("The crossing has no scene that can be played.");
        // Only the first scene is initialised here; SlideOn initialises a later one when its turn
        // comes.
        currScene = _sceneList[0];
        currScene.Init();
        GameReset();
    }

    void InitUI()
    {
        scene01_pitch.Object.Active = scene02_rhythm.Object.Active = m_guideHand.Object.Active = false;
        // Taken at set-up, to keep the tray bottom's size from before play.
        m_selectBottomDefSize = m_selectBottom.Size;
        selectBoxAnim = m_selectBoxBg.Object.GetInChildren<Figure>(true);
        tips.Init(m_uiRoot.Part("m_tips"));
        m_selectBox.Enabled = false;
        m_tipsAudioBtn.Clicked.Add(OnTipsButton);
    }

    void InitRole()
    {
        role.Init(CrossTheRiverAssetManage.m_rolePrefab.CopyUnder(Transform));
        npc.Init(CrossTheRiverAssetManage.m_npcPrefab.CopyUnder(Transform));
    }

    /// <summary>What all scenes share stands inside the current one, and is fetched out first.</summary>
    void DropScenes()
    {
        // A slide still under way is ended before the scenes that its end handler works on are
        // destroyed.
        Tween.Kill(scenesRoot);
        foreach (UiRect shared in (UiRect[])[role.root, npc.root, m_guideHand]) shared.SetParent(m_uiRoot, false);
        PutTrayAway();
        foreach (CrossTheRiverScene scene in _sceneList) scene.Destroy();
        _sceneList.Clear();
    }

    public void PutTrayAway()
    {
        m_selectBoxBg.SetParent(m_uiRoot, false);
        SelectBoxIsOpen(false, false, null);
    }

    void OnTipsButton()
    {
        EGameState state = currScene.o_gameState;
        // In these two states the tips stay shut, and the press is at most logged.
        if (state is not (EGameState.e01_tipsMp3 or EGameState.e03_NpcPlayAudio)) tips.Open(currScene, true, null);
        else if (CrossTheRiverData.isShowLog) CLog.i(tag, $"不能播放 tips声音..............{state}");
    }

    public void GameReset()
    {
        ShowScene(currGameIndex);
        currScene.GameReset();
    }

    /// <summary>
    /// Neighbouring scenes stand two screen widths apart, and the row moves left to show a later
    /// one: at a width of 1000, scene 2 needs an offset of -4000.
    /// </summary>
    static float OffsetOf(int sceneIndex) => -2 * CrossTheRiverData.screenWidth * sceneIndex;
    void ShowScene(int index) => scenesRoot.LocalPosition = new(OffsetOf(index), 0);

    protected override void _BranchPlay()
    {
        CLog.i(tag, "GRhythm_CrossTheRiver........BranchPlay().");
        currScene.GamePlay();
    }

    protected override void _BranchPause()
    {
        CLog.i(tag, "GRhythm_CrossTheRiver........BranchPause().");
        // currScene is null until the first level has been loaded, and a pause can come before
        // that.
        currScene?.GamePause(true);
    }

    protected override void _OnApplicationPause(bool paused) => currScene?.GamePause(paused);

    protected override void _BranchBack()
    {
        CLog.i(tag, "GRhythm_CrossTheRiver........BranchBack().");
        foreach (CrossTheRiverScene scene in _sceneList) scene.GameBack();
        // When the assets belong to another game, teacher, sound and players are left alone; only
        // this game's own scenes have been told to go back.
        if (CrossTheRiverAssetManage.root != Transform) return;
        npc.Hush();
        AudioManager.Instance.StopMp3();
        CrossTheRiverAssetManage.Clear();
        // Now rather than at its destruction, when the players may already be the next game's.
        CrossTheRiverData.Free();
        CrossTheRiverData.midiToolbox_free();
    }

    /// <summary>Slides the tray of the pitch scene in or out.</summary>
    public void SelectBoxIsOpen(bool isOpen, bool isAnimated, Action end)
    {
        // Open, the tray stands at the left screen edge; shut, it lies its own width further out.
        // A screen of 1000 and a tray of 200 give -500 and -700.
        float x = -0.5f * CrossTheRiverData.screenWidth - (isOpen ? 0 : m_selectBoxBg.Size.x);
        Vector3 place = m_selectBoxBg.LocalPosition with { x = x };
        // An older slide would keep pulling at the position, and its Arrive could switch the tray
        // to the wrong state.
        Tween.Kill(m_selectBoxBg);
        // Opening shows the tray before it moves, while closing leaves it visible until Arrive.
        if (isOpen) m_selectBoxBg.Object.Active = true;
        if (!isAnimated)
        {
            m_selectBoxBg.LocalPosition = place;
            Arrive();
            return;
        }
        selectBoxAnim.SetAnimation("idle", true);
        Tween.MoveLocal(m_selectBoxBg, place, 1).SetEase(Ease.OutBack).OnEnd(() =>
        {
            selectBoxAnim.SetAnimation("idle", false);
            m_selectBoxBg.After(0, Arrive);
        });

        void Arrive()
        {
            m_selectBoxBg.Object.Active = isOpen;
            end?.Invoke();
        }
    }

    /// <summary>The first time the scene may be tried again, the second time it is given up.</summary>
    public void TimeOut()
    {
        // The first time-out leaves the count at 1, which ShowResultView reports as isSecondTry;
        // the second goes on to the next scene with one point.
        if (++repeatPlayCount == 1) ShowResultView(0, false, currScene.GameReset);
        else SceneGoto(1);
    }

    public void SceneGoto(int points)
    {
        if (this == null) return;
        // Cleared before ShowResultView reads it, so that moving on is not reported as a second
        // try.
        repeatPlayCount = 0;
        PutTrayAway();
        bool isOver = currGameIndex == _sceneList.Count - 1;
        // The index advances now, but currScene follows only in SlideOn. After scene 0 of 3 the
        // index is 1 while currScene is still scene 0, and SlideOn relies on that difference.
        if (!isOver) currGameIndex++;
        ShowResultView(points, isOver, isOver ? null : SlideOn);
    }

    void SlideOn()
    {
        // Once currScene has caught up with the index, a repeated call ends here and cannot start
        // a second slide.
        if (this == null || currScene == _sceneList[currGameIndex]) return;
        CrossTheRiverScene last = currScene, next = currScene = _sceneList[currGameIndex];
        next.Init();
        // The last scene stays alive during the slide because it is still in view. It goes one
        // second after the arrival, and BranchPlay then acts on the new currScene.
        Tween.MoveLocal(scenesRoot, new(OffsetOf(currGameIndex), 0), 3).Snap().OnEnd(() =>
        {
            next.GameReset();
            next.After(1, () =>
            {
                last.Destroy();
                BranchPlay();
            });
        });
    }

    void ShowResultView(int points, bool isOver, Action next)
    {
        CLog.i(tag, "游戏结束...............");
        if (isTestModel)
        {
            CLog.Ex(tag, "没有结束界面");
            return;
        }
        // In a challenge no panel is shown and next is not passed on; otherwise the panel receives
        // it as nextQusetion.
        GameEnd(LoadNextGameData.isChallenge
            ? new()
            {
                isShowDefaultPanel = false,
                mode = ResultMode.ChallengeGoesOn,
                resultCallType = EGameResultCallType.onResultCallback_new,
            }
            : new()
            {
                isShowDefaultPanel = true,
                getStar = points,
                integral = points,
                showIntegralTime = 1,
                isCanNextQuestion = !isOver,
                nextQusetion = next,
                isSecondTry = repeatPlayCount == 1,
            });
    }

    /// <summary>
    /// Harmless before a level is loaded: without a running routine GoOn and Rest return before
    /// they touch the scene.
    /// </summary>
    protected override void OnEnabled() => npc.GoOn();
    protected override void OnDisabled() => npc.Rest();
    protected override void OnAppQuit() => Release();

    protected override void OnDestroyed()
    {
        Release();
        base.OnDestroyed();
    }

    void Release()
    {
        Transform playing = CrossTheRiverAssetManage.root;
        // The shared resources are kept only if another game has registered its own root. With no
        // root registered the clean-up still runs, and the two free methods do nothing where their
        // flags are already down.
        bool hasSuccessor = playing != null && !ReferenceEquals(playing, Transform);
        if (!isInitData || hasSuccessor) return;
        CrossTheRiverBox.ClearBox();
        CrossTheRiverBoxBg.BoxBgClear();
        CrossTheRiverAssetManage.Clear();
        CrossTheRiverData.Free();
        CrossTheRiverData.midiToolbox_free();
        CTransform.ClearMoveId();
    }
}
