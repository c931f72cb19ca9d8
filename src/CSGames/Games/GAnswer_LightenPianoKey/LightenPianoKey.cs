namespace CSGames;

/// <summary>
/// The piano sleeps. The child wakes the groups of two black keys and then those of three, or each Do, by playing a key there.
/// When nothing happens for a while, ZAZE flies to one that still sleeps.
/// </summary>
public sealed class LightenPianoKey : KeyboardLesson
{
    /// <summary>What a material asks for.</summary>
    const int AllGroups = 0, GroupsOfTwo = 1, EachDo = 2;
    /// <summary>Regions of the keyboard, as it counts them: C to E and F to B.</summary>
    const int Two = 1, Three = 2;
    const int MiddleC = 60, FirstWhiteKey = 23;
    const float FlightTime = 0.5f, LightTime = 1.5f;
    static readonly Vector3 home = new(0, 1, 0), aboveGroup = new(0, 2.5f, 0), aboveDo = new(-0.5f, 2.5f, 0);

    public float waitTimeWarn = 5;
    public int showKeyCount = 21;
    // Each is played while its words stand on the board.
    [TemplateField] AudioClip _clipTwoKeysWarnAll, _clipTwoKeysWarn, _clipThreeKeysWarnAll;
    [TemplateField] AudioClip _clipThreeKeysWarn, _clipDoKeysWarnAll, _clipDoKeysWarn;
    [TemplateField] string twoKeysWarnAll = "", twoKeysWarn = "", threeKeysWarnAll = "";
    [TemplateField] string threeKeysWarn = "", doKeysWarnAll = "", doKeysWarn = "";
    [TemplateField] Text board;

    KeyboardManager keyboard;
    SceneObject zaze;
    UiRect light;
    /// <summary>Mark the groups from left to right: two, three, two, three ...</summary>
    RawImage[] _keysArr = [];
    /// <summary>Those that still sleep.</summary>
    readonly List<RawImage> _keys = [];
    int _curClickKeyCount, _curJudgeKey, curVersion;
    bool isWarnAll, isOver, isSpeaking;
    /// <summary>Of the groups of two. After a pause the child sees it again, but the service has it already.</summary>
    GameResultInfo half;
    Tween _keyTweener, flight;

    int Groups => showKeyCount / 7;

    protected override void OnCreated()
    {
        base.OnCreated();
        SceneObject area = background.getChildByName("GameArea");
        keyboard = area.getChildByName("Mask/Keyboard").Get<KeyboardManager>();
        zaze = area.getChildByName("Zaze");
        light = area.getChildByName("Light").Rect;
        Liveliness.Breathe(zaze.Transform);
    }

    protected override void _InitData(JsonNode node)
    {
        BeginRound(node);
        curVersion = GameMaterial.EntryOf(node).Int("version");
        _keysArr = [.. background.getChildByName("GameArea/Piano").GetAllInChildren<RawImage>()];
        _keys.Clear();
        _keys.AddRange(_keysArr);
        foreach (RawImage group in _keysArr) ShowAwake(group, false);
        _curClickKeyCount = _curJudgeKey = 0;
        (isWarnAll, isOver, half) = (false, false, null);
        _keyTweener?.Kill();
        Darken();

        keyboard.InitKeyboard(FirstWhiteKey, showKeyCount);
        for (int i = 0; i < Groups; i++) keyboard.OnClearLightKey(MiddleC + 12 * i);
        keyboard.SetKeyboardGray();
        keyboard.onKeyDownToPitch = OnKeys;
        ShowHintPose(false);
        BranchPause();
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        OpenInput(true);
        if (isOver)
        {
            if (_keyTweener.IsRunning) Lighten();
            return;
        }
        isWarnAll = false;
        CheckIn(0);
    }

    protected override void _BranchPause()
    {
        _keyTweener?.Pause();
        Quiet();
    }

    protected override void _BranchBack()
    {
        _keyTweener?.Kill();
        Darken();
        Quiet();
        log("释放完毕");
    }

    void Quiet()
    {
        OpenInput(false);
        DropWaits(ZazeWarn);
        if (isSpeaking) AudioManager.Instance.StopMp3();
    }

    // Keys

    void OnKeys(int[] pitches)
    {
        AudioManager.Instance.StopMp3();
        if (curVersion is AllGroups or GroupsOfTwo) PressGroup(pitches[0]);
        else if (curVersion == EachDo) PressDo(pitches[0]);
        if (_curClickKeyCount >= 2 * Groups) keyboard.onKeyDownToPitch = null;
    }

    void PressGroup(int pitch)
    {
        // The last group of two is found and its result on the way; a second finger on it is no mistake.
        if (_curClickKeyCount == Groups && !isWarnAll) return;
        int wanted = _curClickKeyCount < Groups ? Two : Three;
        if (keyboard.CheckClickGroup(pitch - showKeyCount) != wanted)
        {
            AnswerWrong();
            CheckIn(waitTimeWarn);
            return;
        }
        if (!Wake(pitch, wanted)) return;
        keyboard.OnLightBlackKeyGroup(pitch, 0);
        CheckIn(_curClickKeyCount == wanted * Groups ? 0 : waitTimeWarn);
    }

    void PressDo(int pitch)
    {
        if ((pitch - MiddleC) % 12 != 0 || !Wake(pitch, Two))
        {
            AnswerWrong();
            DropWaits(ZazeWarn);
            CheckIn(waitTimeWarn);
            return;
        }
        keyboard.OnLightKeyForPitch(pitch);
        CheckIn(_curClickKeyCount == Groups ? 0 : waitTimeWarn);
    }

    /// <summary>False for a group that is awake already.</summary>
    bool Wake(int pitch, int region)
    {
        RawImage group = _keysArr[region + 2 * ((pitch - 3 - showKeyCount) / 12) - 7];
        if (!_keys.Remove(group)) return false;
        ShowAwake(group, true);
        AnswerRight();
        _curClickKeyCount++;
        _curJudgeKey = region - Two;
        if (region == Two) isWarnAll = false;
        ShowHintPose(false);
        Fly(home);
        board.Value = curVersion == EachDo ? doKeysWarnAll : region == Two ? twoKeysWarnAll : threeKeysWarnAll;
        DropWaits(ZazeWarn);
        return true;
    }

    static void ShowAwake(RawImage group, bool isAwake)
    {
        SceneObject awake = group.Object.getChildByName("Awake");
        awake.Active = isAwake;
        group.Object.getChildByName("Asleep").Active = !isAwake;
        if (!isAwake) return;
        awake.Transform.LocalScale = new Vector3(0.3f, 0.3f, 1);
        Tween.Scale(awake.Transform, Vector3.one, 0.3f).SetEase(Ease.OutBack);
    }

    // ZAZE

    void CheckIn(float seconds)
    {
        if (IsInputOpen) After(seconds, ZazeWarn);
    }

    /// <summary>Looks how far the child is: asks, helps, or ends the game.</summary>
    void ZazeWarn()
    {
        int left = _keys.Count, leftAtEnd = curVersion == AllGroups ? 0 : Groups;
        if (curVersion is < AllGroups or > EachDo) ShowHintPose(true);
        else if (left >= 2 * Groups && !isWarnAll)
        {
            if (curVersion == EachDo) AskForAll(_clipDoKeysWarnAll, doKeysWarnAll, 0);
            else AskForAll(_clipTwoKeysWarnAll, twoKeysWarnAll, 0);
        }
        else if (left <= leftAtEnd) GameOver();
        else if (left == Groups && !isWarnAll) EndHalf();
        else Help();
    }

    void AskForAll(AudioClip clip, string words, int kind)
    {
        isWarnAll = true;
        Say(clip, words, () =>
        {
            _curJudgeKey = kind;
            CheckIn(waitTimeWarn);
        });
    }

    void Help()
    {
        ShowHintPose(true);
        RawImage group = _keys.Find(g => g.Name.Contains(_curJudgeKey == 0 ? "two" : "three"));
        if (group == null) return;
        if (_curJudgeKey == 0 && curVersion != EachDo) isWarnAll = false;
        (AudioClip clip, string words) =
            curVersion == EachDo ? (_clipDoKeysWarn, doKeysWarn)
                : _curJudgeKey == 0 ? (_clipTwoKeysWarn, twoKeysWarn)
                : (_clipThreeKeysWarn, threeKeysWarn);
        Fly(group.Transform.Position + (curVersion == EachDo ? aboveDo : aboveGroup), () => Say(clip, words, null));
    }

    void Fly(Vector3 to, Action then = null)
    {
        flight?.Kill();
        flight = Tween.Move(zaze.Transform, to with { z = zaze.Transform.Position.z }, FlightTime).OnEnd(then);
    }

    void Say(AudioClip clip, string words, Action then)
    {
        if (!IsInputOpen) return;
        board.Value = words;
        AudioManager.Instance.Play(clip, () =>
        {
            isSpeaking = false;
            then?.Invoke();
        });
        isSpeaking = true;
    }

    void ShowHintPose(bool isHinting)
    {
        zaze.Get<Image>().Enabled = !isHinting;
        zaze.Transform.Child(0).Object.Get<Image>().Enabled = isHinting;
    }

    // The end

    void EndHalf()
    {
        if (half != null) half.isPostToServer = false;
        half ??= ResultOf(level, () =>
        {
            AskForAll(_clipThreeKeysWarnAll, threeKeysWarnAll, 1);
            level = 0;
        });
        GameEnd(half);
    }

    void GameOver()
    {
        isOver = true;
        PostGameResultToServer(true, null);
        logError("游戏结束");
        DropWaits(ZazeWarn);
        Lighten();
    }

    /// <summary>Light spreads over the whole piano.</summary>
    void Lighten()
    {
        _keyTweener?.Kill();
        Darken();
        _keyTweener = Tween.Size(light, Vector2.zero, LightTime).SetEase(Ease.Linear).OnEnd(BranchBack);
    }

    void Darken() => light.SizeDelta = new Vector2(-((UiRect)light.Parent).Size.x, 0);
}
