using System.Globalization;

namespace CSGames;

/// <summary>
/// Elves stand before their house, whose windows lie on the lines and in the spaces of a staff.
/// Each sings; the child taps his window.
/// </summary>
public sealed class NewLearnStaveGameCtrl : StaveGame
{
    const float OpenTime = 0.5f, HomeTime = 1.1f, FirstSize = 0.3f, Waiting = 0.6f;
    /// <summary>From elf to elf.</summary>
    const float Step = 134;

    [TemplateField] SceneObject windowTrans, spriteTrans, spriteImgPre;
    [TemplateField] Sprite[] spriteArr = [];

    readonly List<string> spriteAudioList = [];
    readonly List<SceneObject> gamePre = [];
    int currentIndex;
    bool isFirstPlay;
    GameMaterial given;
    int eggCoins, curIntegral, curShowIntegralTime;

    public static NewLearnStaveGameCtrl Create() => CreateHidden<NewLearnStaveGameCtrl>(29);

    protected override string ShownTime => TimeFormat((int)timer);
    protected override bool IsComplete => gamePre.Count > 0 && currentIndex == gamePre.Count;

    /// <param name="used">Seconds; the clock shows those that are left.</param>
    public override string TimeFormat(int used) => base.TimeFormat(limitTime - used);

    protected override void _InitData(JsonNode node) => Take(Material);

    public void setData(string text, int type) => Take(GameMaterial.Read(text));

    void Take(GameMaterial material)
    {
        given = material;
        Begin();
    }

    void Begin()
    {
        Reset();
        InitGame(given.Entry ?? throw new InvalidDataException("数据问题"));
        if (gamePre.Count == 0) throw new InvalidDataException("No elf waits before the house.");
        Liveliness.Breathe(gamePre[0].Transform);
    }

    /// <summary>The points of an institution's result, and how long they are shown.</summary>
    public void SetField(int points, int showTime) => (curIntegral, curShowIntegralTime) = (points, showTime);

    protected override void PutBack()
    {
        DropWaits();
        currentIndex = 0;
        (isFirstPlay, isSecond) = (true, false);
        spriteAudioList.Clear();
        gamePre.Clear();
        foreach (SceneObject elf in spriteTrans.GetChilds()) DestroyNow(elf);
        foreach (SceneObject window in windowTrans.GetChilds()) Shut(window);
    }

    static void Shut(SceneObject window)
    {
        SceneObject door = window.Transform.Child(0).Object;
        foreach (SceneObject part in new[] { door, door.getChildByName("Image"), door.getChildByName("Image (1)") }) Tween.Kill(part.Transform);
        door.Active = false;
        door.getChildByName("Image").Transform.LocalEulerAngles = Vector3.zero;
        door.getChildByName("Image (1)").Transform.LocalEulerAngles = new Vector3(0, 180, 0);
        Text label = window.Transform.Child(1).Get<Text>();
        Tween.Kill(label);
        label.Color = label.Color.WithAlpha(0);
    }

    void InitGame(JsonNode question)
    {
        foreach (int number in question.At("window").Items().Select(n => n.AsInt()))
        {
            if (number < 0 || number >= windowTrans.Transform.ChildCount) continue;
            SceneObject window = windowTrans.Transform.Child(number).Object, door = window.Transform.Child(0).Object;
            window.Active = door.Active = true;
            door.Name = number.ToString(CultureInfo.InvariantCulture);
            UIEventListener.Get(door).onClick = OnBtnClick;
        }

        JsonNode[] pictures = [.. question.At("spriteUrlArr").Items()], songs = [.. question.At("musicList").Items()];
        int[] elves = [.. question.At("sprite").Items().Take(songs.Length).Select(n => n.AsInt())];
        Layout.Shrink(spriteTrans.Transform, Step * elves.Length, Rect.Size.x);
        for (int i = 0; i < elves.Length; i++)
        {
            SceneObject elf = Copy(spriteImgPre, spriteTrans.Transform);
            elf.Name = songs[i].Text("name");
            elf.Active = true;
            elf.Rect.AnchoredPosition = new Vector2(Step * (i - (elves.Length - 1) / 2f), 0);
            Image picture = elf.Get<Image>();
            if (pictures.ElementAtOrDefault(elves[i]) is JsonNode url)
                ImageLoader.Instance.LoadImage(URLtoLessonPath(url.AsText(), false), picture);
            // The packaged ones hold up the note of their window.
            else picture.Sprite = spriteArr[Math.Clamp(songs[i].Int("name", elves[i]), 0, spriteArr.Length - 1)];
            picture.Color = Color.white.WithAlpha(i == 0 ? 1 : Waiting);
            UIEventListener.Get(elf).onClick = OnSpriteClick;
            spriteAudioList.Add(songs[i].Text("audio"));
            gamePre.Add(elf);
        }
    }

    protected override void _BranchPlay()
    {
        log("开始游戏");
        if (isFirstPlay) Sing();
        isFirstPlay = false;
    }

    /// <summary>A song that is cut off begins again.</summary>
    protected override void _BranchPause() => isFirstPlay |= AudioManager.Instance.isPlaying;

    void Sing()
    {
        if (currentIndex < gamePre.Count) AudioManager.Instance.PlayUrl(URLtoLessonPath(spriteAudioList[currentIndex], false));
    }

    void OnSpriteClick(SceneObject elf) => Sing();

    void OnBtnClick(SceneObject door)
    {
        if (IsPaused) return;
        log(door.Name);
        JudgeRightOrWrong(door);
    }

    void JudgeRightOrWrong(SceneObject door)
    {
        if (currentIndex >= gamePre.Count) return;
        SceneObject elf = gamePre[currentIndex];
        log(door.Name == elf.Name ? "right" : "wrong");
        if (door.Name == elf.Name) LetIn(elf, door);
        else if (!Tween.Running(door.Transform)) Tween.ShakePosition(door.Transform, 0.3f, new Vector3(20, 20, 0));
    }

    void LetIn(SceneObject elf, SceneObject door)
    {
        Tween.Rotate(door.getChildByName("Image").Transform, new Vector3(0, -140, 0), OpenTime);
        Tween.Rotate(door.getChildByName("Image (1)").Transform, new Vector3(0, 320, 0), OpenTime);
        Tween.Kill(elf.Transform);
        elf.Get<Image>().CatchesPointer = false;
        Tween.Scale(elf.Transform, FirstSize, OpenTime).SetDelay(OpenTime);
        Tween.Move(elf.Transform, door.Transform.Position, OpenTime).SetDelay(OpenTime);
        Tween.Fade(door.Transform.Parent.Child(1).Get<Text>(), 1, 0.1f).SetDelay(2 * OpenTime);

        if (++currentIndex == gamePre.Count)
        {
            After(HomeTime, gameOver);
            return;
        }
        Sing();
        SceneObject next = gamePre[currentIndex];
        Tween.Fade(next.Get<Image>(), 1, 0.1f)
            .SetDelay(HomeTime)
            .OnEnd(() => { if (currentIndex < gamePre.Count && gamePre[currentIndex] == next) Liveliness.Breathe(next.Transform); });
    }

    // The result

    public string ResultData() => Details(29, timer);
    public void CalEggCoins(bool isRight) => eggCoins = StarsOf(isRight);
    public void gameOver() => EndAttempt(true);

    protected override void EndAttempt(bool isDone)
    {
        Pause();
        CalEggCoins(isDone);
        if (IsInstitution) gameEnd(isDone ? 0 : 1, isDone ? ResultData() : "10*60");
        else PostGameResultToServer(isDone ? ResultData() : "");
    }

    public void gameEnd(int status, string data)
    {
        (int showTime, int points) = ApplicationData.Instance.isChallenge ? (-1, 0) : (curShowIntegralTime, curIntegral);
        _onResultCallback(status, 0, 0, status, 0, ResultMode.ChallengeGoesOn, data, "", showTime, points);
    }

    public void PostGameResultToServer(string data)
    {
        GameResultInfo result = ResultOf(0, null);
        (result.getStar, result.integral, result.jsonData) = (eggCoins, eggCoins, data);
        if (eggCoins == 0) (result.status, result.nextQusetion, result.isSecondTry) = (1, TryAgain, true);
        else if (ApplicationData.Instance.isChallenge) result.mode = ResultMode.ChallengeGoesOn;
        isSecond = false;
        GameEnd(result);
    }

    void TryAgain()
    {
        logError("重复当前这一节");
        Begin();
        BranchPlay();
        isSecond = true;
    }
}
