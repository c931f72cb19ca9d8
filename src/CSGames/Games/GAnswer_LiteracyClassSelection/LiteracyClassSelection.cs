/*
 * Asks questions with two options each and repeats the missed ones in further rounds until none is
 * left. SetData reads the material and jumpToIndex puts a question on the stage; a tap then runs
 * Choose, and the button to confirm runs OnOk and ShowRightAnswer. A right answer goes to
 * EndQuestion after its sound, while a wrong one is noted in errorIndexList and HandleNext follows
 * by itself. HandleNext alone decides between the next question, a new round of errors and
 * standing still. The scene objects of the options are shared by all questions, so each question
 * has to set them up again.
 */
using System.Globalization;

namespace CSGames;

/// <summary>Something is heard, the child picks one of two pictures and confirms. What was wrong comes again until all is right.</summary>
public sealed class LiteracyClassSelection : LittleGameBase
{
    /// <summary>
    /// A question whose answer is AnyOption counts as right whatever is chosen.
    /// </summary>
    const int GameType = 25, AnyOption = -1;
    const float WrongTime = 1;
    const string Folder = "GAnswer_LiteracyClassSelection/Prefabs/Prefabs/";
    static readonly Color rightColor = UtilTools.hexToColor("98FF8BFF"), wrongColor = UtilTools.hexToColor("FF8787FF");

    public sealed class ChoiceItem(int index, JsonNode option)
    {
        public readonly string id = index.ToString(CultureInfo.InvariantCulture);
        public readonly string imgUrl = LiteracyMaterial.ConvertLessionUrl(option.Text("img"));
        public readonly string audio_url = LiteracyMaterial.ConvertLessionUrl(option.Text("audio"));
        public SceneObject itemObj;
        /// <summary>Behind the picture while it is not chosen, and while it is.</summary>
        public Image imgBg, imgBg1;
    }

    public sealed class ChoiceData(JsonNode group)
    {
        public readonly string id = group.Text("id"), title = group.Text("title");
        public readonly string audio_url = LiteracyMaterial.ConvertLessionUrl(group.Text("contentAudio"));
        public readonly string img_url = LiteracyMaterial.ConvertLessionUrl(group.Text("bg"));
        public readonly int rightAnswerIndex = group.Int("answer");
        public readonly ChoiceItem[] choiceItemArr = [new(0, group.At("option1")), new(1, group.At("option2"))];
        /// <summary>
        /// currentSelect is 0 or 1 once chosen and falls back to -1 whenever the question is asked.
        /// clickTimes is kept over the rounds: missed once and then solved gives 2.
        /// </summary>
        public int currentSelect = -1, clickTimes;
        public bool right;
    }

    [TemplateField] SceneObject audioBtn, choiceParent;
    [TemplateField] Button okBtn;
    [TemplateField] Image bgImage, bg2Image;
    [TemplateField] AudioClip rightClip, wrongClip;
    [TemplateField] Companion companion;

    ChoiceData[] choiceDatas = [];
    ChoiceData currChoiceData;
    /// <summary>
    /// currentIndex points into choiceDatas, checkErrorIndex into currErrorIndexList: with the
    /// errors [0, 2], a checkErrorIndex of 1 means question 2.
    /// </summary>
    int currentIndex, checkErrorIndex;
    /// <summary>Answered wrong and not yet asked again; and those that are asked again now.</summary>
    List<int> errorIndexList = [], currErrorIndexList = [];
    /// <summary>
    /// Errors by question index, summed over all rounds and cleared only by new material;
    /// EndQuestion gets the sum.
    /// </summary>
    readonly Dictionary<int, int> indexErrorDic = [];
    /// <summary>
    /// titleAudioIsPlay becomes true only when the title has ended outside a pause; until then
    /// _BranchPlay starts it again.
    /// </summary>
    bool isCheckError, titleAudioIsPlay, isLiteracyClass;
    float totalTime;
    string gameId = "";

    public static LiteracyClassSelection Create() => CreateHidden<LiteracyClassSelection>(Folder + "GAnswer_LiteracyClassSelection");

    /// <summary>The button to confirm with swells and shrinks as long as the game lives.</summary>
    public void OnCreate()
    {
        // Ending the old tween and resetting the scale first keeps a second call from running two
        // loops on one button or starting from a swollen size.
        Tween.Kill(okBtn.Transform);
        okBtn.Transform.LocalScale = Vector3.one;
        Tween.Scale(okBtn.Transform, 1.3f, 1).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack);
    }

    protected override void OnCreated()
    {
        OnCreate();
        okBtn.Clicked.Add(OnOk);
        ClickListener.Get(audioBtn).onClick = _ =>
        {
            if (IsPaused) return;
            audioBtn.getChildByName("tip").setVisible(false);
            // Without an end callback, a replay by hand leaves titleAudioIsPlay as it is.
            PlayTitleAudio(null);
        };
    }

    // The material

    protected override void _InitData(JsonNode node) => SetData(node);

    public void SetData(JsonNode node)
    {
        if (node == null) throw new BadMaterialException("数据为空。。");
        // A HandleNext may still be waiting after a wrong answer, and it would skip ahead in the
        // new questions.
        DropWaits();
        indexErrorDic.Clear();
        parseData(node);
        if (choiceDatas.Length > 0) jumpToIndex(0);
        else ShowNothing();
    }

    void ShowNothing()
    {
        // PlayTitleAudio returns at once on null. Choose and OnOk do not check for it, so the
        // options and the button that lead to them are hidden.
        currChoiceData = null;
        okBtn.Object.setVisible(false);
        foreach (SceneObject option in choiceParent.getChildren()) option.setVisible(false);
        PanelManager.ShowToast(1, "还没有题目哦");
    }

    void parseData(JsonNode node)
    {
        (errorIndexList, currErrorIndexList, isCheckError) = ([], [], false);
        JsonNode material = GameMaterial.EntryOf(node);
        gameId = baseData.inMiniGame ? "" : baseData.game_id;
        isLiteracyClass = material.Flag("isZudiduLesson");
        // With two options, any other answer could never be given.
        choiceDatas = [.. material.At("groupArr").Items().Where(group => group.Int("answer") is >= -1 and <= 1)
            .Select(group => new ChoiceData(group))];
        totalTime = 0;
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        if (!titleAudioIsPlay) PlayTitleAudio(() => titleAudioIsPlay = true);
    }

    protected override void _BranchPause() => AudioManager.Instance.StopMp3();

    protected override void OnFrame()
    {
        if (!IsPaused) totalTime += Time.Delta;
    }

    // Asking

    void jumpToIndex(int index)
    {
        (currentIndex, currChoiceData, titleAudioIsPlay) = (index, choiceDatas[index], false);
        SetBgImage();
        SetTitleAudio();
        SetChoiceItem();
        // During a pause nothing is played here; as the flag has just been reset, _BranchPlay
        // makes up for it.
        if (!IsPaused) PlayTitleAudio(() => titleAudioIsPlay = true);
        // Choose shows the button again, so nothing can be confirmed before a choice. OnOk has
        // switched it off, hence the next line.
        okBtn.Object.setVisible(false);
        okBtn.Interactable = true;
    }

    void SetBgImage()
    {
        bool isOwn = currChoiceData.img_url != "";
        bgImage.Object.setVisible(isOwn);
        bg2Image.Object.setVisible(!isOwn);
        if (isOwn) LiteracyMaterial.LoadFitted(currChoiceData.img_url, bgImage);
    }

    /// <summary>
    /// This governs only the button for hearing the title again; the title itself is played outside
    /// such lessons too.
    /// </summary>
    void SetTitleAudio() => audioBtn.setVisible(isLiteracyClass && currChoiceData.audio_url != "");

    void SetChoiceItem()
    {
        List<SceneObject> objects = choiceParent.getChildren();
        for (int i = 0; i < objects.Count; i++)
        {
            // A question has exactly two options, so children from the third on stay hidden and
            // are never used as an index.
            objects[i].setVisible(i < 2);
            if (i < 2) Show(currChoiceData.choiceItemArr[i], objects[i], i);
        }
        currChoiceData.currentSelect = -1;
    }

    void Show(ChoiceItem option, SceneObject item, int index)
    {
        (option.itemObj, option.imgBg, option.imgBg1) = (item, item.Get<Image>(), item.getChildByName("Image").Get<Image>());
        // The colours of the last result are still on these shared images and would give away or
        // confuse the new question.
        option.imgBg.Color = option.imgBg1.Color = Color.white;
        ShowChosen(option, false);
        LiteracyMaterial.LoadFitted(option.imgUrl, item.getChildByName("mask/Image").Get<Image>());
        ClickListener.Get(item).onClick = _ => Choose(index);
        item.Transform.LocalScale = Vector3.zero;
        // The second option starts 0.1 s after the first, and both have full size after 0.4 s at
        // the latest.
        Tween.Scale(item.Transform, 1, 0.3f).SetDelay(0.1f * index).SetEase(Ease.OutBack);
    }

    static void ShowChosen(ChoiceItem option, bool isChosen)
    {
        // The two backgrounds take turns: the one of the item turns transparent, the inner one is
        // switched off.
        option.imgBg.Color = isChosen ? Color.clear : Color.white;
        option.imgBg1.Enabled = isChosen;
    }

    void PlayTitleAudio(Action end)
    {
        if (currChoiceData == null || currChoiceData.audio_url == "") return;
        PlayBtnVoice waves = audioBtn.Get<PlayBtnVoice>();
        AudioManager.Instance.PlayMp3(currChoiceData.audio_url, null, () =>
        {
            if (waves != null) waves.Stop();
            // A pause cuts it short; then it is heard again.
            if (!IsPaused) end?.Invoke();
        });
        waves.Play();
    }

    // Answering

    void Choose(int index)
    {
        if (IsPaused) return;
        ChoiceItem option = currChoiceData.choiceItemArr[index];
        // Both options are redrawn, so the child can change its mind until it confirms.
        foreach (ChoiceItem other in currChoiceData.choiceItemArr) ShowChosen(other, other == option);
        currChoiceData.currentSelect = index;
        okBtn.Object.setVisible(true);
        if (option.audio_url == "") return;
        // The title is cut off only when the option has a sound of its own; otherwise it plays on.
        AudioManager.Instance.StopMp3();
        AudioManager.Instance.PlayAnswerMdMp3(option.audio_url, true);
    }

    void OnOk()
    {
        if (IsPaused || currChoiceData.currentSelect < 0) return;
        AudioManager.Instance.StopMp3();
        // One confirmation counts once: the options lose their listeners and the button is
        // switched off until jumpToIndex sets up a question again.
        foreach (ChoiceItem option in currChoiceData.choiceItemArr) ClickListener.Get(option.itemObj).onClick = null;
        okBtn.Interactable = false;
        ShowRightAnswer();
    }

    void ShowRightAnswer()
    {
        ChoiceItem chosen = currChoiceData.choiceItemArr[currChoiceData.currentSelect];
        currChoiceData.clickTimes++;
        // With rightAnswerIndex 1, a currentSelect of 0 is wrong and 1 is right; with -1 both are
        // right.
        currChoiceData.right = currChoiceData.rightAnswerIndex == AnyOption
            || currChoiceData.rightAnswerIndex == currChoiceData.currentSelect;
        if (currChoiceData.right)
        {
            chosen.imgBg1.Color = rightColor;
            companion.Cheer();
            Liveliness.Hop(chosen.itemObj.Transform);
            // The result is handed over only when the sound has ended, so the praise is heard
            // first.
            AudioManager.Instance.Play(rightClip, PostGameResultToServer);
            return;
        }
        chosen.imgBg1.Color = wrongColor;
        // The index is 0 or 1 here, since AnyOption has returned above and parseData drops other
        // values. This option was not chosen, so its outer background is the visible one.
        currChoiceData.choiceItemArr[currChoiceData.rightAnswerIndex].imgBg.Color = rightColor;
        companion.Wonder();
        Liveliness.Shake(chosen.itemObj.Transform);
        errorIndexList.Add(currentIndex);
        indexErrorDic[currentIndex] = indexErrorDic.GetValueOrDefault(currentIndex) + 1;
        AudioManager.Instance.Play(wrongClip);
        After(WrongTime, HandleNext);
    }

    /// <summary>
    /// True on the last question of the current round: index 3 of four questions, or
    /// checkErrorIndex 1 when the errors are [0, 2].
    /// </summary>
    bool IsPassOver => isCheckError ? checkErrorIndex >= currErrorIndexList.Count - 1 : currentIndex >= choiceDatas.Length - 1;

    void PostGameResultToServer()
    {
        // Null tells that nothing follows, which holds only at the end of a round without open
        // errors.
        if (this != null)
            EndQuestion(indexErrorDic.GetValueOrDefault(currentIndex), IsPassOver && errorIndexList.Count == 0 ? null : HandleNext);
    }

    /// <summary>Also called by the host when the child goes on.</summary>
    public void HandleNext()
    {
        if (!IsPassOver)
        {
            jumpToIndex(isCheckError ? currErrorIndexList[++checkErrorIndex] : currentIndex + 1);
            return;
        }
        // The errors of the finished round become the next round, and a fresh list collects what
        // is missed there. After errors at 0 and 2 the game asks 0, then 2; without errors the
        // last question stays.
        isCheckError = errorIndexList.Count > 0;
        (currErrorIndexList, errorIndexList, checkErrorIndex) = (errorIndexList, [], 0);
        if (isCheckError) jumpToIndex(currErrorIndexList[0]);
    }

    /// <summary>For a host that asks.</summary>
    public string getResultData()
    {
        // Both rows follow the order of choiceDatas. A question that has no choice since it was
        // last asked is reported as -1.
        JsonObject result = LiteracyMaterial.Result(
            totalTime, GameType, gameId, baseData.inMiniGame ? 1 : 0,
            choiceDatas.Select(question => question.currentSelect));
        result["accuracyArr"] = LiteracyMaterial.ToArray(choiceDatas.Select(question => question.clickTimes));
        return result.ToJsonString();
    }
}
