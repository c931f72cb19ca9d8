using System.Globalization;

namespace CSGames;

/// <summary>Counts 3, 2, 1, go before a game begins. It can also show a time that runs out, as hours, minutes and seconds.</summary>
public sealed class CountDownPanel : Component
{
    const string tag = "CountDownPanel", TemplatePath = "Common/Prefabs/Prefabs/CountDownPanel";
    const int MostNumbers = 3;

    /// <summary>_allTime: where the count begins, 3 at most. countDownType: 0 for a time that runs out.</summary>
    public record struct Parameter(int _allTime, int countDownType, Action _endCallBack);

    public Text titleText, countDownText;
    /// <summary>By number: "go" stands at 0.</summary>
    public List<Sprite> numberSpriteArr = [];
    public List<AudioClip> audioclipArr = [];

    Parameter _parameter;
    SceneObject timerBG;
    Image numberImg;
    AudioSource _audioSource;
    int allTime = MostNumbers;
    float curCountDown, currentTime;
    bool bStart;

    /// <summary>The last sound rings on after the count has ended.</summary>
    public bool IsSounding => _audioSource != null && _audioSource.IsPlaying;
    bool IsTimer => _parameter.countDownType == 0;

    public static CountDownPanel Create(SceneObject parent, Parameter parameter)
    {
        CLog.i(tag, "CountDownPanel..........Create..");
        CountDownPanel panel = Copy(LittleGameAssetsTools.Load<SceneObject>(TemplatePath), parent.Transform).Get<CountDownPanel>();
        panel.Object.Active = false;
        panel.Init(parameter);
        return panel;
    }

    protected override void OnCreated()
    {
        _audioSource = Get<AudioSource>();
        if (_audioSource != null) _audioSource.Volume = 0.8f;
    }

    protected override void OnFirstFrame() => UtilTools.ShowOnAlertCanvas(Object, 2);

    public void Init(Parameter parameter)
    {
        _parameter = parameter;
        timerBG = Object.getChildByName("centerBg");
        numberImg = timerBG.getChildByName("Image").Get<Image>();
        Rest();
        SetCenterCountDownUIState(!IsTimer);
    }

    // Numbers in the middle are a panel that is always active; a running time shows and hides the panel itself.
    public void SetCenterCountDownUIState(bool isCenter)
    {
        foreach (string name in (string[])["bg", "Text", "Title"]) Object.getChildByName(name).Active = !isCenter;
        Object.Active = isCenter;
    }

    public void SetOnEndCallback(Action action)
    {
        CLog.i(tag, "CountDownPanel..........SetOnEndCallback..");
        _parameter._endCallBack = action;
    }

    public void SetCenterCountDownActive(bool isActive) => timerBG.Active = isActive;
    public void SetCenterCountDownPosition(float x, float y) => timerBG.setPosition(x, y);
    public void setTitle(string text) => titleText.Value = text;
    /// <summary>In milliseconds.</summary>
    public int getLeftTime() => (int)curCountDown;
    public bool isRuning() => bStart;

    /// <param name="milliseconds">For a time that runs out.</param>
    public void Play(int milliseconds)
    {
        CLog.i(tag, "CountDownPanel..........Play..");
        if (IsTimer)
        {
            bStart = true;
            curCountDown = milliseconds;
            Object.Active = true;
            return;
        }
        Rest();
        timerBG.Active = bStart = true;
        ShowNumberSprite(allTime);
    }

    public void Stop()
    {
        CLog.i(tag, "CountDownPanel..........Stop..");
        Rest();
    }

    public void Reset()
    {
        CLog.i(tag, "CountDownPanel..........Reset..");
        Rest();
    }

    /// <summary>Ready for another count.</summary>
    void Rest()
    {
        bStart = false;
        currentTime = 0;
        allTime = Math.Min(_parameter._allTime, MostNumbers);
        timerBG.Active = false;
    }

    public void Hidden()
    {
        bStart = false;
        curCountDown = 0;
        setTitle("倒计时");
        Object.Active = false;
    }

    /// <summary>Grows in, and is gone a moment before the next one.</summary>
    public void ShowNumberSprite(int number)
    {
        if (_audioSource == null) AudioManager.Instance.Play(audioclipArr[number]);
        else
        {
            _audioSource.Clip = audioclipArr[number];
            _audioSource.Play();
        }
        numberImg.Object.setSprite(numberSpriteArr[number]);
        Tween.Kill(numberImg.Transform);
        numberImg.Transform.LocalScale = Vector3.zero;
        Tween.Scale(numberImg.Transform, 1, 0.8f).SetEase(Ease.OutBack).OnEnd(() => numberImg.Transform.LocalScale = Vector3.zero);
    }

    protected override void OnFrame()
    {
        if (!bStart) return;
        if (IsTimer) RunTimer(); else RunNumbers();
    }

    void RunTimer()
    {
        curCountDown -= Time.Delta * 1000;
        countDownText.Value = getTimeStr((int)curCountDown / 1000);
        if (curCountDown > 0) return;
        bStart = false;
        CLog.i(tag, "CountDownPanel.1........._endCallBack..");
        _parameter._endCallBack?.Invoke();
    }

    void RunNumbers()
    {
        currentTime += Time.Delta;
        // Sixty steps of a sixtieth fall a little short of a second.
        if (currentTime < 1 - 1e-4f) return;
        currentTime = 0;
        if (allTime-- > 0)
        {
            ShowNumberSprite(allTime);
            return;
        }
        Rest();
        CLog.i(tag, "CountDownPanel.2........._endCallBack..");
        _parameter._endCallBack?.Invoke();
    }

    /// <summary>The hours always stand there.</summary>
    public static string getTimeStr(int seconds) =>
        string.Create(CultureInfo.InvariantCulture, $"{Math.Max(0, seconds) / 3600:D2}:{ClockText.Of(seconds % 3600)}");
}
