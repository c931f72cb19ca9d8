/*
 * Takes one question at a time from loading to moving on. SetData loads it, Show lays out the
 * page, and the tip and then the title are spoken. A tap turns on the Toggle of an option, whose
 * handler sets currentSelect and calls OnSelect; this judges, reports through onSelect and leads
 * by timer or button to OnNext, which reports through onOver. Options are pooled by kind and
 * reused, so their looks and handlers are set anew for each question.
 */
using System.Collections;

namespace CSGames;

/// <summary>The screen of the quiz: shows one question, takes one answer, and says when the child moves on.</summary>
public sealed partial class ChoiceGameLayer : Component
{
    /// <summary>
    /// The kinds of option, held in itemType and used as keys of itemPool; 0 means that none is
    /// chosen yet.
    /// </summary>
    const int Words = 1, SmallPicture = 2, SquarePicture = 3, Sound = 4;
    const int CountDown = 3;
    const float FeedbackTime = 1, GapAfterTip = 0.5f;
    const string HeadphoneMark = "耳机图标";

    [TemplateField] SceneObject textItemPrefab, imgItem1Prefab, imgItem2Prefab, audioItemPrefab, nextBtnObj;
    [TemplateField] Text nextBtnText;
    /// <summary>Right, wrong.</summary>
    [TemplateField] AudioClip[] answerAudios = [];
    [TemplateField] Companion companion;

    Text titleText, tagText;
    Image titleImg;
    AspectFitter titleimgPratentAsp;
    UiRect parentRectTrans, titleimgPratentTrans, optionsParent;
    GridLayout grid;
    /// <summary>The big speaker stands for a title that is only heard, the small one beside a title with a picture.</summary>
    SceneObject audioImgObj, audioImgObj2, titleErjiObj;
    readonly Color whiteColor = Color.white;
    readonly Color orangeColor = UtilTools.hexToColor("FFCB69");
    readonly Color rightColor = Color.Parse("#3DC98A");
    readonly Color wrongColor = Color.Parse("#FF6B6B");

    ChoiceGameMain.ChoiceQuestion choiceQuestion;
    public Action<int> onSelect, onOver;
    /// <summary>
    /// False during a pause, and also without a ChoiceGameMain above. Taps on options and speakers
    /// ask it, so a paused page takes no answer.
    /// </summary>
    public bool isPlaying => Object.GetInParents<ChoiceGameMain>() is { IsPaused: false };
    int itemType, currentSelect = -1;
    float maxItemW;
    bool hasPlayTip, stopNextTimer, isClickNextBtn;
    Routine nextTimer;
    /// <summary>
    /// Items stay here by kind from question to question; the inactive ones are free.
    /// </summary>
    readonly Dictionary<int, List<SceneObject>> itemPool = [];
    readonly List<SceneObject> currentObjList = [];
    /// <summary>
    /// By option.index, and only for Words and SmallPicture, the kinds that have marks for right
    /// and wrong.
    /// </summary>
    readonly Dictionary<int, SceneObject> answerObjDict = [];

    protected override void OnCreated() => Init();

    void Init()
    {
        // The names must match the children in the scene, and Init must run before SetData, as
        // Show uses what is found here.
        SceneObject book = Object.getChildByName("bookbg");
        parentRectTrans = book.Rect;
        titleText = book.getChildByName("titleText").Get<Text>();
        tagText = book.getChildByName("tag/Text").Get<Text>();
        titleimgPratentTrans = book.getChildByName("titleimgPratent").Rect;
        titleImg = book.getChildByName("titleimgPratent/Image").Get<Image>();
        titleimgPratentAsp = titleImg.Get<AspectFitter>();
        optionsParent = book.getChildByName("options").Rect;
        grid = optionsParent.Get<GridLayout>();
        audioImgObj = book.getChildByName("audio");
        audioImgObj2 = book.getChildByName("titleText/audio");
        titleErjiObj = book.getChildByName("titleText/erji");
        ClickListener.Get(audioImgObj).onClick = _ => PlayAudio();
        ClickListener.Get(audioImgObj2).onClick = _ => PlayAudio();
        ClickListener.Get(nextBtnObj).onClick = _ => OnNextButton();
    }

    public void AddGameEvent(Action<int> onSelect, Action<int> onOver) => (this.onSelect, this.onOver) = (onSelect, onOver);

    public void SetData(ChoiceGameMain.ChoiceQuestion question)
    {
        choiceQuestion = question;
        hasPlayTip = false;
        question.LoadResource(() =>
        {
            // Loading may end when the layer is gone or another question was set, and then its
            // result must not be shown. During a pause the page is built without a voice, and Play
            // can start it later.
            if (this == null || choiceQuestion != question) return;
            Show();
            if (isPlaying) PlayTipAudio();
        });
    }

    public void Play()
    {
        // Does nothing while the question still loads, since the callback in SetData starts the
        // voice then.
        if (choiceQuestion is { isLoadLittleGameAssetsTools: true }) PlayTipAudio();
    }

    // Voices

    void PlayTipAudio()
    {
        if (hasPlayTip) return;
        // Set before the sound starts, so that another call of Play does not begin it again. It
        // stays false for a question without tip and title sound.
        hasPlayTip = choiceQuestion.hasTipAudio || choiceQuestion.hasTitleAudio;
        ChoiceGameMain.ChoiceQuestion asked = choiceQuestion;
        // Without a tip, or when it could not be loaded.
        if (asked.Sound(asked.tipAudioUrl) is not AudioClip tip) PlayAudio();
        else
        {
            // Also when an answer cuts the tip short, but not over the next question.
            AudioManager.Instance.Play(tip, () => After(GapAfterTip, () =>
            {
                if (choiceQuestion != asked) return;
                // After a pause hasPlayTip returns to false, so the next Play speaks the tip
                // again, unless an answer was already given.
                if (isPlaying) PlayAudio();
                // A pause has cut the tip short.
                else hasPlayTip = currentSelect >= 0;
            }));
        }
    }

    void PlayAudio()
    {
        if (!isPlaying || !choiceQuestion.hasTitleAudio || choiceQuestion.Sound(choiceQuestion.titleAudioUrl) is not AudioClip title)
            return;
        CLog.i("ChoiceGameLayer", "--------PlayAudio");
        Speak(title, audioImgObj.Active ? audioImgObj : audioImgObj2);
    }

    /// <summary>The waves of the speaker move as long as it speaks.</summary>
    static void Speak(AudioClip clip, SceneObject speaker)
    {
        if (clip == null) return;
        PlayBtnVoice waves = speaker.Get<PlayBtnVoice>();
        AudioManager.Instance.Play(clip, () => { if (waves != null) waves.Stop(); });
        // Comes after Play, since cutting off the former clip can run its callback, which would
        // stop the waves of this same speaker.
        waves.Play();
    }

    // Options

    SceneObject CreateItem(int kind)
    {
        if (!itemPool.TryGetValue(kind, out List<SceneObject> pool)) itemPool[kind] = pool = [];
        // An item counts as free while it is inactive, so it is made visible below before the next
        // call searches.
        SceneObject item = pool.Find(free => !free.Active);
        if (item == null)
        {
            item = EngineObject.Copy(
                kind switch
                {
                    Words => textItemPrefab,
                    SmallPicture => imgItem1Prefab,
                    SquarePicture => imgItem2Prefab,
                    _ => audioItemPrefab
                },
                optionsParent);
            pool.Add(item);
        }
        item.Transform.LocalPosition = Vector3.zero;
        item.Transform.LocalEulerAngles = Vector3.zero;
        // The grid follows the order of its children, so a reused item has to go to the end like a
        // new copy.
        item.Transform.SetLast();
        item.setVisible(true);
        currentObjList.Add(item);
        return item;
    }

    /// <summary>In any order, but the last one stays last.</summary>
    static List<int> GetRecursiveRandomNum(int count)
    {
        List<int> left = [.. Enumerable.Range(0, count)], drawn = [];
        while (left.Count > 0)
        {
            // The upper bound is not drawn, which keeps the last entry until it is alone: of 4
            // options, 0, 1 and 2 come in any order, then 3. With one entry left the range would
            // be empty, so that case takes 0 directly.
            int next = left.Count == 1 ? 0 : RandomSource.Range(0, left.Count - 1);
            drawn.Add(left[next]);
            left.RemoveAt(next);
        }
        return drawn;
    }

    void LayOptions()
    {
        List<int> order = GetRecursiveRandomNum(choiceQuestion.choiceItems.Length);
        for (int place = 0; place < order.Count; place++)
        {
            ChoiceGameMain.ChoiceItem option = choiceQuestion.choiceItems[order[place]];
            SceneObject item = CreateItem(itemType);
            item.Name = "Option" + option.index;
            // The letter follows the place on the page, while name and judging follow
            // option.index. With the order 2, 0, 1, 3 the first card shows A but belongs to
            // choiceItems[2].
            string letter = ((char)('A' + place)).ToString();
            if (itemType is Words or SmallPicture) answerObjDict[option.index] = item;
            switch (itemType)
            {
                case Words: OnInitType1Item(item, option, letter); break;
                case SmallPicture: OnInitType2Item(item, option, letter); break;
                case SquarePicture: OnInitType3Item(item, option, letter); break;
                default: OnInitType4Item(item, option, letter); break;
            }
            item.Transform.LocalScale = Vector3.zero;
            Tween.Scale(item.Transform, 1, 0.3f).SetDelay(0.06f * place).SetEase(Ease.OutBack);
        }
    }

    void OnInitType1Item(SceneObject item, ChoiceGameMain.ChoiceItem option, string letter)
    {
        Image card = item.getChildByName("bg").Get<Image>(), disc = item.getChildByName("indexbg").Get<Image>();
        Text label = item.getChildByName("indexbg/Text").Get<Text>();
        Text words = item.getChildByName("Text").Get<Text>();
        (words.Value, words.Wrap) = (option.innderText, wrapsOptions);
        // A reused item may still show the marks of an earlier question.
        item.getChildByName("right").setVisible(false);
        item.getChildByName("error").setVisible(false);
        void Colour(bool isOn)
        {
            card.Color = label.Color = isOn ? orangeColor : whiteColor;
            disc.Color = isOn ? whiteColor : orangeColor;
        }
        Colour(false);
        Prepare(item, option, label, letter, Colour);
    }

    void OnInitType2Item(SceneObject item, ChoiceGameMain.ChoiceItem option, string letter)
    {
        ShowContent(item.getChildByName("Image"), "Image", option);
        item.getChildByName("Image/right").setVisible(false);
        item.getChildByName("Image/error").setVisible(false);
        Prepare(item, option, item.getChildByName("Text").Get<Text>(), letter, null);
    }

    void OnInitType3Item(SceneObject item, ChoiceGameMain.ChoiceItem option, string letter)
    {
        ShowContent(item.getChildByName("mask"), "image", option);
        Prepare(item, option, item.getChildByName("Text").Get<Text>(), letter, isOn =>
        {
            // Runs after OnSelect, so this sound is started after the one for right or wrong.
            if (isOn && choiceQuestion.Sound(option.audioUrl) is AudioClip sound) AudioManager.Instance.Play(sound);
        });
    }

    void OnInitType4Item(SceneObject item, ChoiceGameMain.ChoiceItem option, string letter)
    {
        SceneObject speaker = item.getChildByName("bg/audio");
        speaker.setVisible(option.audioUrl != "");
        ShowContent(item.getChildByName("bg"), "Picture", option);
        ClickListener.Get(speaker).onClick = _ => { if (isPlaying) Speak(choiceQuestion.Sound(option.audioUrl), speaker); };
        Prepare(item, option, item.getChildByName("bg/index").Get<Text>(), letter, null);
    }

    /// <summary>A picture or words, also among options of another kind.</summary>
    void ShowContent(SceneObject card, string place, ChoiceGameMain.ChoiceItem option)
    {
        Image image = card.getChildByName(place).Get<Image>();
        Sprite picture = image.Sprite = choiceQuestion.Picture(option.url);
        // Without a picture the image is switched off and only the words remain. A reused item
        // also needs the ratio of its new picture.
        image.Enabled = picture != null;
        if (picture != null && image.Get<AspectFitter>() is { } fitter) fitter.Ratio = (float)picture.Texture.Width / picture.Texture.Height;
        card.getChildByName("Words").setText(option.innderText);
    }

    /// <param name="changed">After the choice was judged, or taken back.</param>
    void Prepare(SceneObject item, ChoiceGameMain.ChoiceItem option, Text label, string letter, Action<bool> changed)
    {
        label.Value = letter;
        Toggle toggle = item.Get<Toggle>();
        // The old handlers go before the toggle is reset, and the new one is added last, so that
        // preparing a reused item never counts as an answer.
        toggle.Changed.RemoveAll();
        toggle.SetSilently(false);
        toggle.Group = optionsParent.Get<ToggleGroup>();
        if (toggle.Mark != null) toggle.Mark.Color = orangeColor;
        // Turning the toggle on is what gets the option judged; the test of currentSelect keeps a
        // second tap from replacing the answer.
        ClickListener.Get(item).onClick = _ => { if (isPlaying && currentSelect < 0) toggle.IsOn = true; };
        toggle.Changed.Add(isOn =>
        {
            currentSelect = isOn ? option.index : -1;
            if (isOn) OnSelect(currentSelect);
            changed?.Invoke(isOn);
        });
    }

    // Judging

    void OnSelect(int index)
    {
        // With the handlers gone, later changes of the toggles neither judge again nor alter
        // currentSelect.
        foreach (SceneObject item in currentObjList) item.Get<Toggle>().Changed.RemoveAll();
        bool isRight = choiceQuestion.IsRight(index);
        AudioManager.Instance.Play(answerAudios[isRight ? 0 : 1]);
        ShowVerdict(index, isRight);
        onSelect?.Invoke(index);
        // These kinds get no marks and no button: right or wrong, they move on after 1 second.
        if (itemType is SquarePicture or Sound)
        {
            After(FeedbackTime, OnNext);
            return;
        }
        nextBtnObj.setVisible(true);
        nextBtnObj.Transform.LocalScale = Vector3.zero;
        Tween.Scale(nextBtnObj.Transform, 1, 0.3f).SetEase(Ease.OutBack);
        // A right answer moves on by itself after 3 seconds. After a wrong one the page stays
        // until the button is tapped, which leaves time to look at the right option.
        if (isRight) nextTimer = StartRoutine(NextTimer(CountDown, OnNext));
        else nextBtnText.Value = "知道啦";
    }

    void ShowVerdict(int index, bool isRight)
    {
        SceneObject chosen = currentObjList.Find(item => item.Name == "Option" + index);
        // It may still be growing.
        Tween.Complete(chosen.Transform);
        if (chosen.Get<Toggle>().Mark is Graphic mark) mark.Color = isRight ? rightColor : wrongColor;
        if (isRight)
        {
            companion.Cheer();
            Liveliness.Hop(chosen.Transform);
        }
        else
        {
            companion.Wonder();
            Liveliness.Shake(chosen.Transform);
        }
        // These kinds have no entry in answerObjDict, so MarkOf would throw for them.
        if (itemType is SquarePicture or Sound) return;
        if (isRight)
        {
            MarkOf(index, "right").setVisible(true);
            return;
        }
        CLog.E("ChoiceGameLayer", $"current:{index}target:{choiceQuestion.rightIndex}");
        MarkOf(index, "error").setVisible(true);
        // Asks IsRight about each option on the page, so several right ones would all be marked.
        foreach (int option in answerObjDict.Keys.Where(choiceQuestion.IsRight)) MarkOf(option, "right").setVisible(true);
    }

    SceneObject MarkOf(int option, string name) => answerObjDict[option].getChildByName(itemType == SmallPicture ? "Image/" + name : name);

    // Moving on

    IEnumerator NextTimer(int seconds, Action end)
    {
        // The count goes down inside the loop: the text shows 3, 2 and 1, a second each, and 0
        // just before end is called.
        for (int left = seconds; left >= 1;)
        {
            nextBtnText.Value = $"下一题（{left}s)";
            yield return Wait.Seconds(1);
            if (stopNextTimer) yield break;
            nextBtnText.Value = $"下一题（{--left}s)";
        }
        if (!stopNextTimer) end();
    }

    void OnNextButton()
    {
        if (isClickNextBtn) return;
        // Stops the countdown, so that it cannot call OnNext a second time after the tap.
        stopNextTimer = true;
        if (nextTimer != null) StopRoutine(nextTimer);
        OnNext();
    }

    void OnNext()
    {
        // The next question may take a moment to load.
        isClickNextBtn = true;
        // The voice ends before the callback, which may already bring the next question.
        // currentSelect still holds the answer here, as only Show resets it.
        AudioManager.Instance.StopMp3();
        onOver?.Invoke(currentSelect);
    }

    public void Clear(bool destroy)
    {
        // Hiding an item is what frees it for CreateItem. With destroy, the copies go as well and
        // the pool is emptied, so that no destroyed item can be handed out.
        foreach (SceneObject item in currentObjList) if (item != null) item.setVisible(false);
        currentObjList.Clear();
        answerObjDict.Clear();
        titleImg.Sprite = null;
        nextBtnObj.setVisible(false);
        if (!destroy) return;
        foreach (SceneObject item in itemPool.Values.SelectMany(pool => pool)) EngineObject.Destroy(item);
        itemPool.Clear();
    }
}
