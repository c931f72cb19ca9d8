using com.quorble.BGT;
using CSNotation;

namespace CSGames;

/// <summary>
/// A piece falls as blocks on the keys of a piano, between a curtain that rises and one that falls. Who hits six notes in ten, on the
/// screen or on a real piano, has passed.
/// </summary>
public sealed partial class GRhythm_PianoWaterfallPianoController : LittleGameBase, IBlockPiano
{
    const float PassMark = 0.6f, LightTurn = 8;

    [TemplateField] SceneObject CurtainRisesAndFallsPanel, CurtainRisesPanel, CurtainFallsPanel, lightObj;

    CountIn countIn;
    string startAudioUrl, endAudioUrl;
    bool isPlay, isFirst = true, isGameOver;
    /// <summary>Of the last run. The host's play brings it again.</summary>
    GameResultInfo resultInfo;
    Tween lightTweener;

    static GRhythm_PianoWaterfallPianoGameMgr Manager => GRhythm_PianoWaterfallPianoGameMgr.Instance;

    protected override void OnCreated()
    {
        countIn = new CountIn(this, Resume);
        WireControls();
    }

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = GameMaterial.EntryOf(node);
        string FileOf(string key) => material.Text(key) == "" ? "" : LessonUtil.URLtoLessonPath(material.Text(key), false);

        (isGameOver, resultInfo) = (false, null);
        countIn.Stop();
        HideCurtain();
        SelectPianoToggleChanged(material.Int("pianoOrKey") == 1);
        bothHandsToggle.IsOn = true;
        bool hasWindow = material.Text("keyboardStartIndex") != "" && material.Text("keyboardShowCount") != "";
        (startKeyIndex, currKeyNum) = hasWindow
            ? (material.Int("keyboardStartIndex"), material.Int("keyboardShowCount"))
            : (UsualStartKey, UsualKeys);
        InitKeyboard(startKeyIndex, currKeyNum);
        Manager.SwitchHand(BlockStream.BothHands);
        // The keys follow the song out of the material's window, however small that is.
        Manager.EnableMoveAnim(true);
        (startAudioUrl, endAudioUrl) = (FileOf("startmusic"), FileOf("endmusic"));
        Manager.createGame(FileOf("bgt"), FileOf("bgMusic"));
        // With a little room at the edges.
        int neededKeys = Manager.KeysOfWidestChord + 1;
        if (neededKeys > currKeyNum) InitKeyboard(startKeyIndex, neededKeys);
        Manager.SetGameOverCallback(OnGameOver);
        ShowPlaying(false, false);
    }

    // The host

    protected override void _BranchPlay()
    {
        if (isGameOver) SendResult();
        else if (isFirst) PlayBehindCurtain(startAudioUrl, rises: true, EndStartMusic);
        else if (!isPlay) countIn.Start();
    }

    void EndStartMusic()
    {
        HideCurtain();
        isFirst = false;
        countIn.Start();
    }

    protected override void _BranchPause()
    {
        if (isGameOver || isFirst) AudioManager.Instance.StopMp3();
        if (isGameOver) return;
        HideCurtain();
        countIn.Stop();
        if (isPlay) Pause();
    }

    protected override void _BranchBack()
    {
        AudioManager.Instance.StopMp3();
        countIn.Stop();
        Manager.StopGame();
    }

    // The curtain

    void PlayBehindCurtain(string music, bool rises, Action then)
    {
        if (!File.Exists(music))
        {
            then();
            return;
        }
        (CurtainRisesPanel.Active, CurtainFallsPanel.Active) = (rises, !rises);
        CurtainRisesAndFallsPanel.Active = true;
        (rises ? CurtainRisesPanel : CurtainFallsPanel).Get<ClipPlayer>().Play("move");
        if (!rises)
            lightTweener ??= Tween.Rotate(lightObj.Transform, new Vector3(0, 0, 360), LightTurn).By().SetEase(Ease.Linear).Loops(-1);
        AudioManager.Instance.PlayMp3(music, null, () => { if (this != null) then(); });
    }

    void HideCurtain() => CurtainRisesAndFallsPanel.Active = false;

    // The result

    void OnGameOver(GameScore gameScore)
    {
        isGameOver = true;
        ShowPlaying(false, false);
        // A piece in which nothing was judged is passed, but not one that could not be loaded.
        float right = gameScore.involveCount > 0 ? (float)gameScore.statusExclusiveCountArr.Sum() / gameScore.involveCount
            : Manager.GetTotalTime() > 0 ? 1 : 0;
        resultInfo = new GameResultInfo
        {
            status = right >= PassMark ? 0 : 1,
            isShowDefaultPanel = true,
            integral = integral,
            showIntegralTime = showIntegralTime,
            resultCallType = EGameResultCallType.onResultCallbackNormal,
        };
        PlayBehindCurtain(endAudioUrl, rises: false, SendResult);
    }

    protected override bool RepeatsResult => true;

    void SendResult()
    {
        HideCurtain();
        if (resultInfo != null) GameEnd(resultInfo);
    }
}
