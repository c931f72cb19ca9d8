/*
 * Leads one crossing through its states: explanation, walk in, the teacher's score, laying out
 * boxes, dragging, hops and walk off. Setting o_gameState calls GamePlay, which starts that
 * state's action, and the action's callback sets the next state; from dragging, Solve does it.
 * Init copies the template, and GameReset then loads the data and clears what an earlier run left.
 * Delayed steps pass through WhileCurrent, so they lapse when run changes or hasEnded is set. The
 * boxes and places are static lists, so only one scene can be in play at a time.
 */
using static CrossTheRiver.CrossTheRiverData;

namespace CrossTheRiver;

/// <summary>
/// The scene's JSON number is cast straight to this, so the values 1 and 2 must stay as they are.
/// </summary>
public enum EGameType { e01_pitch = 1, e02_rhythm = 2 }

public enum EGameState { e01_tipsMp3, e02_roleEnterScene, e03_NpcPlayAudio, e04_BoxInit, e05_userDragBox, e06_roleJump, e07_gameEnd }

/// <summary>One crossing, from the explanation to the far bank. The pitch and the rhythm scene bring the boxes and the rule.</summary>
public abstract partial class CrossTheRiverScene(GRhythm_CrossTheRiver employer, JsonNode jsonNode, int sceneIndex)
{
    const string _tag = "CrossTheRiverScene";
    const int UsualTimeLimit = 600;

    public readonly GRhythm_CrossTheRiver employer = employer;
    public readonly EGameType gameType = (EGameType)jsonNode.Int("gameType");
    public UiRect root, m_work, m_boxCreatePos, m_roleStartPos, m_roleEndPos, m_npgPos;
    public CrossTheRiverData data;
    /// <summary>The ends of the row of places, in the world and in the scene.</summary>
    public Vector3 o_boxBgStartPos, o_boxBgEndPos, o_boxBgStartLPos, o_boxBgEndLPos;
    public string tipsMp3Path;
    public bool isShowStave;

    UiRect m_boxBgStartPos, m_boxBgEndPos;
    EGameState _gameState;
    /// <summary>The state whose action has been started; playing after a pause does not start it again.</summary>
    EGameState? begunState;
    /// <summary>
    /// Set when time runs out or the figure has left; GamePlay and waiting actions then do nothing
    /// until GameReset clears it.
    /// </summary>
    bool hasEnded;
    /// <summary>Counts how often it was begun or left.</summary>
    int run;

    public EGameState o_gameState
    {
        get => _gameState;
        set
        {
            // Setting the same state again starts nothing. In a pause the new state is stored, but
            // GamePlay returns before its action.
            if (_gameState == value) return;
            _gameState = value;
            GamePlay();
        }
    }

    /// <summary>
    /// In the scene's own units, not the world's.
    /// </summary>
    protected float RiverWidth => m_boxBgEndPos.LocalPosition.x - m_boxBgStartPos.LocalPosition.x;
    CrossTheRiverRole Role => employer.role;

    /// <summary>Null for an unknown kind.</summary>
    public static CrossTheRiverScene GetNewObj(GRhythm_CrossTheRiver employer, JsonNode jsonNode, int sceneIndex)
    {
        var type = (EGameType)jsonNode.Int("gameType");
        if (type == EGameType.e02_rhythm) return new CrossTheRiverRhythmScene(employer, jsonNode, sceneIndex);
        if (type == EGameType.e01_pitch) return new CrossTheRiverPitchScene(employer, jsonNode, sceneIndex);
        CLog.Ex(_tag, $"类型错误..........{type}");
        return null;
    }

    /// <summary>Finds the boxes in the score and gives them their size.</summary>
    public abstract int GetBoxNumber();
    /// <summary>True when every box lies right; the figure then sets off.</summary>
    public abstract bool CheckBoxIsDragEnd(bool isHasTipsEffect);
    /// <summary>Closes the gaps between the boxes that still wait.</summary>
    public abstract void RefreshAllBoxPos();
    /// <summary>Fills in the next hop; true when there is none.</summary>
    public abstract bool GetRoleJumpBoxData(ref CrossTheRiverRole.JumpBoxData jump);
    protected abstract void ResetBoxBg();
    protected abstract void ResetBoxes(Action done);

    public virtual void Init()
    {
        root = (gameType == EGameType.e02_rhythm ? employer.scene02_rhythm : employer.scene01_pitch).CopyUnder(employer.scenesRoot);
        root.Name += "_" + sceneIndex;
        // Scenes stand two screen widths apart, so index 1 lies at 2 * screenWidth and is out of
        // sight while index 0 is in view.
        root.LocalPosition = new(2 * screenWidth * sceneIndex, 0);
        m_work = root.Part("bg0/m_work");
        (m_roleStartPos, m_roleEndPos, m_npgPos) = (root.Part("m_roleStartPos"), root.Part("m_roleEndPos"), root.Part("m_npgPos"));
        m_boxCreatePos = root.Part("m_boxCreatePos");
        (m_boxBgStartPos, m_boxBgEndPos) = (root.Part("m_boxBgStartPos"), root.Part("m_boxBgEndPos"));
        CLog.i(_tag, $"{root.Name}...场景初始化.............{root.Id}.....{m_roleStartPos.Id}...{m_roleStartPos.Position}....{m_roleStartPos.LocalPosition}");
        UiRect m_bg01 = root.Part("bg0/m_bg01");
        m_bg01.SizeDelta = m_bg01.SizeDelta with { x = screenWidth };
        m_bg01.LocalPosition = new(0.5f * screenWidth, -0.5f * screenHeight);
    }

    public virtual void GameReset()
    {
        if (root == null) return;
        // The lists are shared by all scenes, so boxes and places of the last one played must go
        // before this one adds its own.
        CrossTheRiverBox.ClearBox();
        CrossTheRiverBoxBg.BoxBgClear();
        MusicPool.currGameType = CrossTheRiverAssetManage.currGameType = gameType;
        // Read before the state is set back. A scene that has left its first state is begun again
        // at the end of this method; a fresh one waits for a call to GamePlay.
        bool isRestart = _gameState != EGameState.e01_tipsMp3;
        (_gameState, begunState, hasEnded) = (EGameState.e01_tipsMp3, null, false);
        // Makes actions still waiting from the earlier run lapse. It has to come before
        // StartHints, whose check is bound to the new number.
        run++;
        employer.m_gameProgressText.Value = $"{sceneIndex + 1}/{employer.SceneCount}";
        TakeSharedParts();

        // Without a score the scene goes on with empty data.
        data = LoadBgt(jsonNode.Text("bgtUrl")) ?? new();
        isShowStave = jsonNode.Int("isShowStave") == 1;
        // A limit below 1, such as 0, gives 600 seconds.
        gameLimitMaxTime = jsonNode.Int("gameLimitMaxTime") < 1 ? UsualTimeLimit : jsonNode.Int("gameLimitMaxTime");
        tipsMp3Path = jsonNode.Text("explainMp3Url");
        CrossTheRiverAssetManage.LoadData(jsonNode, false);
        // Sets the box size that MeasureRow reads next, so the order matters.
        GetBoxNumber();
        MeasureRow();
        StartHints();
        if (isRestart) GamePlay();
    }

    /// <summary>
    /// The hand, the figure, the teacher and the tray belong to the employer and serve every scene,
    /// so each reset brings them over to this one.
    /// </summary>
    void TakeSharedParts()
    {
        employer.m_guideHand.SetParent(root, false);
        employer.m_guideHand.Object.Active = false;
        Role.Reset(this);
        Role.root.Object.Active = false;
        employer.npc.Reset(this);
        employer.npc.root.LocalPosition = m_npgPos.LocalPosition;
        employer.PutTrayAway();
        employer.m_selectBoxBg.SetParent(m_work, false);
    }

    void MeasureRow()
    {
        float height = CrossTheRiverBox.boxDefLSize.y;
        // For a box 100 high the inset is (0.1, 50) in a pitch scene and (0.05, 25) in a rhythm
        // scene. It is added at the start and taken off at the end; for world positions it is
        // scaled by rootUIScale.
        Vector3 inset = new Vector3(0.001f, 0.5f) * (gameType == EGameType.e02_rhythm ? height / 2 : height);
        (o_boxBgStartLPos, o_boxBgEndLPos) = (m_boxBgStartPos.LocalPosition + inset, m_boxBgEndPos.LocalPosition - inset);
        (o_boxBgStartPos, o_boxBgEndPos) = (m_boxBgStartPos.Position + inset * rootUIScale, m_boxBgEndPos.Position - inset * rootUIScale);
    }

    /// <summary>Forgotten when the scene is left or begun anew meanwhile.</summary>
    public void After(float seconds, Action then) => root.After(seconds, WhileCurrent(then));

    /// <summary>
    /// The run is noted when the action is wrapped, not when it is called: one wrapped in run 1
    /// does nothing once GameReset or GameBack has made it 2.
    /// </summary>
    public Action WhileCurrent(Action then)
    {
        int asked = run;
        return () =>
        {
            if (root != null && run == asked && !hasEnded) then();
        };
    }

    /// <summary>Runs the action of the present state; one that came in a pause begins after it.</summary>
    public virtual void GamePlay()
    {
        // Leaves before begunState is set, so a state reached in a pause can still begin later.
        if (root == null || data == null || hasEnded || employer.IsPaused) return;
        CLog.i(_tag, $"GamePlay........场景状态..{root.Name}........{gameType}.....{_gameState}");
        CrossTheRiverBox.SetAllBoxState(_gameState);
        // Dragging is the exception: a further call sets its start time to now and brings the
        // guide hand again.
        if (begunState == _gameState && _gameState != EGameState.e05_userDragBox) return;
        // Noted before the action, because the action may change the state at once: Open calls
        // back directly for a kind already explained, and GamePlay is then entered again from
        // within.
        begunState = _gameState;
        // The button is hidden while the explanation or the teacher's score is being played.
        employer.m_tipsAudioBtn.Object.Active = _gameState is not (EGameState.e01_tipsMp3 or EGameState.e03_NpcPlayAudio);
        switch (_gameState)
        {
            case EGameState.e01_tipsMp3:
                employer.tips.Open(this, false, GoTo(EGameState.e02_roleEnterScene));
                break;
            case EGameState.e02_roleEnterScene:
                WalkIn();
                break;
            case EGameState.e03_NpcPlayAudio:
                // A tap may have set the teacher or the prompt off while the figure walked in.
                employer.npc.Hush();
                AudioManager.Instance.StopMp3();
                employer.npc.BgtPlay(false, () => After(0.6f, GoTo(EGameState.e04_BoxInit)));
                break;
            case EGameState.e04_BoxInit:
                ResetBoxBg();
                CrossTheRiverBox.ClearBox();
                // The places stand alone for a second before the boxes come; dragging starts when
                // ResetBoxes reports that it is done.
                After(1, () => ResetBoxes(GoTo(EGameState.e05_userDragBox)));
                break;
            case EGameState.e05_userDragBox:
                userDragBoxStartTime = Time.Now;
                GuideHand(2, null);
                break;
            case EGameState.e06_roleJump:
                Cross();
                break;
            case EGameState.e07_gameEnd:
                WalkOff();
                break;
        }
    }

    Action GoTo(EGameState state) => WhileCurrent(() => o_gameState = state);

    void WalkIn()
    {
        Vector2 start = m_roleStartPos.LocalPosition;
        // On a screen 1920 wide, a figure 200 wide starts at x = -1160 and runs in from the left.
        Role.root.LocalPosition = new(-(0.5f * screenWidth + Role.root.Size.x), start.y);
        TraceRole("role开始进入游戏");
        After(0, () =>
        {
            Role.root.Object.Active = true;
            Role.Run(start, true, () => After(0.6f, GoTo(EGameState.e03_NpcPlayAudio)));
        });
    }

    void TraceRole(string step) =>
        CLog.i(_tag, $"{root.Name}..{step}.....{root.Id}.....{Role.root.Id}...{Role.root.Position}....{Role.root.LocalPosition}");

    void Cross()
    {
        // The teacher is silenced before the success sound, and hints and hand are put away; a
        // second later the figure sets off.
        employer.npc.Hush();
        SuccessOrFailTips(true, Role.root.Position, this);
        CrossTheRiverBoxBg.Tips(false);
        employer.m_guideHand.Object.Active = false;
        After(1, () => Role.JumpBox(0, true, GoTo(EGameState.e07_gameEnd), 0.6f));
    }

    void WalkOff()
    {
        Free();
        After(0.6f, () =>
        {
            TraceRole("开始跳");
            Role.Run(new Vector2(screenWidth, Role.root.LocalPosition.y), true, null);
            CrossTheRiverBox.FrozenAllBox();
            // Run gets no callback here, so these 1.6 seconds alone decide when the scene is left.
            After(1.6f, () =>
            {
                // Set before leaving, so that nothing still waiting in this scene runs afterwards.
                hasEnded = true;
                employer.SceneGoto(3);
            });
        });
    }

    public void GamePause(bool isPause)
    {
        // Playing on only makes the boxes touchable again during dragging; a state that came in
        // the pause is begun by GamePlay.
        if (!isPause && _gameState == EGameState.e05_userDragBox && !hasEnded) CrossTheRiverBox.SetAllBoxState(_gameState);
    }

    /// <summary>
    /// Leaves the scene standing but lets its waiting actions lapse.
    /// </summary>
    public void GameBack() => run++;

    public void Destroy()
    {
        GameBack();
        if (root != null) EngineObject.Destroy(root.Object);
    }

    // What the pitch and the rhythm scene share

    protected bool AreAllBoxesOut =>
        _gameState == EGameState.e05_userDragBox && root != null && !hasEnded && CrossTheRiverBox.boxList.All(box => box.isDragged);

    protected void SetBoxSize(Vector2 size)
    {
        // Half the size, in world units: 100 on the canvas at a scale of 0.01 gives 0.5.
        Vector2 radius = size * (rootUIScale / 2);
        (CrossTheRiverBox.boxDefLSize, CrossTheRiverBox.boxDefRadiusSize) = (size, radius);
        Report($"当前盒子数量==...highDeffLimit={employer.m_selectBottom.Size.x}....lHighDeff={size}......HighDeff={radius}..");
    }

    protected bool Solve()
    {
        Report($"CheckBoxIsDragEnd...拖动结束..状态.................True.........{_gameState}...... ");
        // Starts Cross through GamePlay, or, in a pause, leaves the state for a later call to
        // begin.
        o_gameState = EGameState.e06_roleJump;
        return true;
    }

    protected bool IsPastLastBox(in CrossTheRiverRole.JumpBoxData jump)
    {
        // With a boxTotal of 5 the indexes 0 to 4 pass; 5 is logged and ends the hops.
        if (jump._jumpIndex < jump.boxTotal) return false;
        CLog.Ex(GetType().Name, $"超级错误.......角色无法跳高........{jump._jumpIndex}.....{jump.boxTotal}");
        return true;
    }

    /// <summary>For developers: lays every box on its place.</summary>
    public void test_FastComplete(bool isEndUserDrag)
    {
        // Goes through a copy, since a change to boxList during the loop would make it throw.
        foreach (CrossTheRiverBox box in CrossTheRiverBox.boxList.ToArray())
        {
            CLog.i(_tag, $"快速完成..........{box.index}......{box.index2}");
            // A box belongs on the place with the same two indexes, so that place must already
            // exist.
            box.test_MoveTo(CrossTheRiverBoxBg.boxBgListDic[box.index][box.index2], isEndUserDrag);
        }
    }
}
