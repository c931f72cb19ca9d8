using System.Globalization;
using CSNotation;

namespace CSGames;

// The buttons, the choice of piano and hands, and the keys.
public sealed partial class GRhythm_PianoWaterfallPianoController
{
    /// <summary>What the child plays on.</summary>
    public enum KeyoardType { virtualKeyboard = BlockStream.OnScreenKeys, realKeyboard = BlockStream.Microphone }

    const float HiddenPanelY = 80, WhiteKeyStep = 40.5f;
    const int MiddleC = 60, UsualStartKey = 16, UsualKeys = 15;
    static readonly Color notChosen = Color.Parse("#8FA0B8");

    [TemplateField] Toggle selectPianoToggle, leftHandToggle, rightHandToggle, bothHandsToggle;
    [TemplateField] UiRect selectPianoBgRect, topPanelRt;
    [TemplateField] Text selectPianoText;
    [TemplateField] Image keyboardImg, pianoImg;
    [TemplateField] SceneObject maskObj, hintObj, pianoCom, topText;
    [TemplateField] Button backButton, back2Button, restartButton, pauseButton, startButton;
    [TemplateField] Transform scrollbarTrans;

    /// <summary>White keys: the one at the left edge, and how many are shown.</summary>
    int startKeyIndex = UsualStartKey, currKeyNum = UsualKeys;
    Vector3 scrollbarPos;

    public SceneObject[] gos => field ??= BlockPiano.KeysOf(pianoCom);
    [NotCopied] public Action<SceneObject> keyPressCallBack { get; set; }
    [NotCopied] public Action<SceneObject> KeyUpCallBack { get; set; }

    void WireControls()
    {
        scrollbarPos = scrollbarTrans.LocalPosition;
        selectPianoToggle.Changed.Add(SelectPianoToggleChanged);
        backButton.Clicked.Add(Leave);
        back2Button.Clicked.Add(Leave);
        pauseButton.Clicked.Add(OnPlayButtonClick);
        restartButton.Clicked.Add(() => Begin(Restart));
        startButton.Clicked.Add(() => Begin(Resume));
        bothHandsToggle.Changed.Add(isOn => { if (isOn) Manager.SwitchHand(BlockStream.BothHands); });
        rightHandToggle.Changed.Add(isOn => { if (isOn) Manager.SwitchHand(BlockStream.RightHand); });
        leftHandToggle.Changed.Add(isOn => { if (isOn) Manager.SwitchHand(BlockStream.LeftHand); });
    }

    // Play and pause

    void OnPlayButtonClick()
    {
        if (isFirst) return;
        if (!isPlay)
        {
            Begin(Resume);
            return;
        }
        Choose(false);
        Pause();
    }

    void Begin(Action run)
    {
        Choose(true);
        run();
    }

    /// <summary>After the end of the piece it begins anew.</summary>
    void Resume()
    {
        countIn.Stop();
        isGameOver = false;
        Manager.StartGame();
        ShowPlaying(true, false);
    }

    void Pause()
    {
        Manager.PauseGame(true);
        Manager.DropWaitingNotes();
        ShowPlaying(false, true);
    }

    void Restart()
    {
        countIn.Stop();
        isGameOver = false;
        Manager.ReStartGame();
        ShowPlaying(true, false);
    }

    void Leave()
    {
        log("退出");
        _BranchBack();
        CSceneManager.BackScene();
    }

    void ShowPlaying(bool plays, bool isShowHint)
    {
        isPlay = plays;
        pauseButton.Object.getChildByName("Pause").Active = plays;
        pauseButton.Object.getChildByName("Play").Active = !plays;
        topPanelAnimation(!plays, isShowHint);
    }

    public void topPanelAnimation(bool isShow, bool isShowHint)
    {
        Tween.Kill(topPanelRt);
        Tween.MoveAnchoredY(topPanelRt, isShow ? 0 : HiddenPanelY, 0.5f);
        hintObj.Active = isShow && isShowHint;
    }

    // Choices

    /// <param name="isOn">The keys on the screen.</param>
    void SelectPianoToggleChanged(bool isOn)
    {
        selectPianoToggle.SetSilently(isOn);
        Manager.switchRecognizeMode((int)(isOn ? KeyoardType.virtualKeyboard : KeyoardType.realKeyboard));
        Tween.Kill(selectPianoBgRect);
        Tween.MoveAnchored(selectPianoBgRect, new Vector2(isOn ? 70.5f : 207.5f, 30), 0.2f);
        selectPianoText.Value = isOn ? "无钢琴" : "有钢琴";
        (keyboardImg.Color, pianoImg.Color) = isOn ? (Color.white, notChosen) : (notChosen, Color.white);
        maskObj.Active = !isOn;
    }

    // The keys

    public void InitKeyboard(int startIndex, int showKeyCount)
    {
        currKeyNum = Math.Clamp(showKeyCount, 1, PianoKeys.White.Length);
        float scale = SetKeyNumber(currKeyNum, startIndex);
        SceneObject content = pianoCom.getParent();
        Tween.Kill(content.Rect);
        float x = scale * -WhiteKeyStep * startIndex;
        logError(string.Create(CultureInfo.InvariantCulture, $"posX={x}"));
        content.setPositionX(x);
    }

    /// <summary>Zooms the keys and names them from <paramref name="startIndex"/> on; -1 leaves their names.</summary>
    public float SetKeyNumber(int num, int startIndex)
    {
        float scale = this.SetKeyNumber(num);
        if (scale <= 1 || startIndex < 0) return scale;
        topText.Active = false;
        for (int i = 0; i < num && startIndex + i < PianoKeys.White.Length; i++)
        {
            int key = PianoKeys.White[startIndex + i];
            SceneObject label = gos[key].Transform.Child(0).Object;
            Text name = label.getChildByName("Text").Get<Text>();
            (name.Value, name.Size, name.Wrap) = (BgtExtend.StepName(i + 1), 26, false);
            if (i != 7) continue;
            // The second do: only middle C has a name of its own, any other gets the dot of the higher octave.
            topText.Get<Text>().Value = key + PianoKeys.LowestPitch == MiddleC ? "中央C" : "·";
            topText.setParent(label);
            topText.setPosition(0, 36);
            topText.Transform.LocalScale = Vector3.one;
            topText.Active = true;
        }
        return scale;
    }

    /// <summary>A black key counts as the white one below it; -1 beyond the keyboard.</summary>
    public static int CalWhiteIndex(int pitch)
    {
        int key = pitch - PianoKeys.LowestPitch;
        return key >= PianoKeys.Count ? -1 : Array.FindLastIndex(PianoKeys.White, white => white <= key);
    }

    public void ShowSlider(bool show) => scrollbarTrans.LocalPosition = show ? scrollbarPos : new Vector3(10000, 10000, 0);
}
