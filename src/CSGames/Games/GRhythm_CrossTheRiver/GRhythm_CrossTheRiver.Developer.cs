/*
 * Starts the game by itself in a debug run when no data has arrived by the first frame.
 * OnFirstFrame loads the test material, wires the test buttons and begins play half a second
 * later; the buttons then drive the same Branch methods. OnFrame passes an object chosen in
 * testCurrBoxGo on to the boxes' static field.
 */
using CSGames;

namespace CrossTheRiver;

// Put on a canvas without a host, the game plays the developers' material and shows buttons of its own.
public sealed partial class GRhythm_CrossTheRiver
{
    public SceneObject testCurrBoxGo;
    bool isTestModel;

    protected override void OnFirstFrame()
    {
        // isInitData is already true when InitData ran earlier; loading again here would replace
        // that level with the test material.
        if (isInitData || !AppConfig.isDebug) return;
        // ShowResultView looks at this flag and then only logs, so no result panel opens in a test
        // run.
        isTestModel = true;
        Time.TargetFrameRate = 60;
        CLog.i(tag, "GRhythm_CrossTheRiver........Start().");
        InitData(CrossTheRiverData.test_GetData());
        InitUI_test();
        // InitData has to come first, because _BranchPlay uses currScene without a null test.
        After(0.5f, BranchPlay);
    }

    protected override void OnFrame()
    {
        if (testCurrBoxGo == null || CrossTheRiverBox.testCurrBoxGo == testCurrBoxGo) return;
        CrossTheRiverBox.testCurrBoxGo = testCurrBoxGo;
        CLog.i(tag, "设置测试物体........." + testCurrBoxGo.Name);
    }

    void InitUI_test()
    {
        UiRect buttons = m_uiRoot.Part("test");
        buttons.Object.Active = true;
        On("initButton", StartAfresh);
        On("playButton", BranchPlay, shown: "pauseButton", "playButton");
        On("pauseButton", BranchPause, shown: "playButton", "pauseButton");
        On("backButton", BranchBack, shown: "initButton", "playButton", "backButton", "pauseButton");
        On("_fastButton", () => currScene.test_FastComplete(false));

        // The buttons change before the action runs: a click on playButton shows pauseButton,
        // hides playButton and then starts play.
        void On(string button, Action action, string shown = null, params string[] hidden) => buttons.Find(button).Get<Button>().Clicked.Add(() =>
        {
            if (shown != null) buttons.Find(shown).Object.Active = true;
            foreach (string name in hidden) buttons.Find(name).Object.Active = false;
            action();
        });
    }

    void StartAfresh()
    {
        Destroy(Object);
        Copy(LittleGameAssetsTools.Load<SceneObject>("GRhythm_CrossTheRiver/Prefabs/GRhythm_CrossTheRiver"), Transform.Parent)
            .Active = true;
    }
}
