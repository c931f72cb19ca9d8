namespace CSGames;

/// <summary>A white key, and the holder of the monster that stands on it.</summary>
public sealed record buttonAndMelody(SceneObject keyBoradButton, SceneObject melody, int index, int pitch, Sprite Awake);

// The eight keys with their monsters, and what the child plays on them.
public sealed partial class GWait_PianoGameSnowMonster
{
    const int MostMistakes = 3;
    const float JumpHeight = 120, UpTime = 0.3f, AirTime = 0.4f, DownTime = 0.5f, HintTime = 2.5f, StarTime = 0.5f;
    /// <summary>Of the white keys, from left to right.</summary>
    public static readonly int[] pitches = [60, 62, 64, 65, 67, 69, 71, 72];

    [TemplateField] SceneObject melody;
    [TemplateField] Image star;
    /// <summary>The monsters after a wrong note, by key.</summary>
    [TemplateField] Sprite[] lockMonsterSprites = [];

    static readonly Color green = Color.Parse("#3DC98A");

    readonly List<buttonAndMelody> keyList = [];
    /// <summary>Keys that can't be pressed until a right one has been.</summary>
    readonly HashSet<int> locked = [];
    int OnClickNum;
    bool hasTappedWhiteKey;

    List<int> Wanted => _bgtPlayer.noteInfoList.Peek().noteNumbered;

    void CollectKeys()
    {
        if (keyList.Count > 0) return;
        foreach ((int index, SceneObject holder) in melody.GetChilds().Index())
            keyList.Add(new(keyboard.GetKeyForPitch(pitches[index]).Object, holder, index,
                pitches[index], holder.GetInChildren<Image>(true).Sprite));
    }

    /// <summary>The key's monster.</summary>
    public static SceneObject getIsJump(buttonAndMelody info) => info.melody.GetChilds()[0];

    Image MonsterOf(int key) => getIsJump(keyList[key]).Get<Image>();

    void Paint(int key, Color color) => keyList[key].keyBoradButton.Get<Image>().Color = color;
    void Light(int key) => Paint(key, green);

    void Sing(int key)
    {
        jumpUp(keyList[key]);
        Light(key);
    }

    void jumpUp(buttonAndMelody info)
    {
        UiRect monster = getIsJump(info).Rect;
        Tween.Kill(monster);
        Tween.MoveAnchoredY(monster, JumpHeight, UpTime);
        Tween.Delay(AirTime, () => waitJumpDown(info), monster);
    }

    void waitJumpDown(buttonAndMelody info)
    {
        Tween.MoveAnchoredY(getIsJump(info).Rect, 0, DownTime);
        Paint(info.index, Color.white);
    }

    void ShowStar(int key)
    {
        star.Transform.SetParent(getIsJump(keyList[key]).Transform, false);
        Tween.Kill(star);
        Tween.Kill(star.Transform);
        (star.Object.Active, star.Color, star.Transform.LocalScale) = (true, Color.white with { a = 0 }, Vector3.zero);
        Tween.Fade(star, 1, StarTime).SetEase(Ease.Linear);
        Tween.Scale(star.Transform, 1, StarTime).SetEase(Ease.Linear).OnEnd(() => star.Object.Active = false);
    }

    void HintLater()
    {
        DropWaits(StartHinting);
        DropWaits(KeyLightTwo);
        After(HintTime, StartHinting);
        GoOnFilming();
        After(LongestRest, _recordVideo.pauseVideoCapture);
    }

    /// <summary>Again and again, since a monster that lands puts its key out.</summary>
    void StartHinting()
    {
        KeyLightTwo();
        Every(0.1f, KeyLightTwo);
    }

    void KeyLightTwo()
    {
        if (IsWaiting) Wanted.ForEach(Light);
    }

    // The keys of the screen

    protected override void PressKeys(int[] pressed)
    {
        int key = Array.IndexOf(pitches, pressed[0]);
        if (timeScale == 0 || locked.Contains(key)) return;
        if (key >= 0) jumpUp(keyList[key]);
        hasTappedWhiteKey |= key >= 0;
        base.PressKeys(pressed);
    }

    protected override void KeyDownCallBack(int[] pressed)
    {
        int key = Array.IndexOf(pitches, pressed[0]);
        if (key < 0 && !hasTappedWhiteKey) LockButtonTwo();
        else PlayGameTwo(key);
    }

    /// <summary>A chord may be played in any order. A key outside it is wrong for each of the notes that are still missing.</summary>
    /// <param name="key">-1 for a black one.</param>
    void PlayGameTwo(int key)
    {
        List<int> wanted = Wanted;
        if (wanted.Remove(key)) AnswerRight(key);
        else wanted.ForEach(expected => AnswerWrong(key, expected));
        if (wanted.Count == 0) GameOverTwo();
    }

    void AnswerRight(int key)
    {
        Light(key);
        ShowStar(key);
        AddScore();
        Unlock();
        HintLater();
    }

    void AnswerWrong(int key, int expected)
    {
        LockButtonTwo();
        level++;
        companion.Wonder();
        if (key < 0) return;
        locked.Add(key);
        MonsterOf(key).Sprite = lockMonsterSprites[key];
        Light(expected);
    }

    /// <summary>After three mistakes in a row only the right keys are left.</summary>
    void LockButtonTwo()
    {
        if (++OnClickNum < MostMistakes) return;
        locked.UnionWith(Enumerable.Range(0, pitches.Length));
        locked.ExceptWith(Wanted);
        Wanted.ForEach(Light);
    }

    void Unlock()
    {
        OnClickNum = 0;
        locked.Clear();
        foreach (buttonAndMelody info in keyList) MonsterOf(info.index).Sprite = info.Awake;
    }

    // A real piano is only heard when it is right.

    void startTune()
    {
        log("startTune----- 打开调音");
        Pipeline.startTune();
    }

    void stopTune()
    {
        log("关闭调音");
        Pipeline.stopTune();
    }

    protected override bool IsRightTone(float fre) => _pianoModel.delayTimeListenerTwo(fre, _bgtPlayer.noteInfoList.Peek());

    protected override void JudgeCurFre(float fre)
    {
        if (!IsRightTone(fre)) return;
        _pianoModel.Rest();
        foreach (int key in Wanted)
        {
            jumpUp(keyList[key]);
            AnswerRight(key);
        }
        GameOverTwo();
    }
}
