using System.Globalization;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace com.quorble.Tuner;

/// <summary>
/// The small tuner that stands beside a lesson's film. It says nothing, and shows what the teacher played or the child plays.
/// </summary>
public sealed class GuitarTuner() : TunerView(new(4), new(1, 0), 0)
{
    const float CursorMargin = 36, BranchPart = 3 / 5f, cursorPadding = 8, DigitWidth = 10, NumberScale = 1.6f;
    static readonly Vector2 smallSize = new(360, 440);
    static readonly string[] instruments = ["GuitarModel", "UkuleleModel"];

    [TemplateField] UiRect cursorTextObj;
    [TemplateField] CanvasGroup cursorTextLook;
    readonly SceneObject[] ImageTextObjs = new SceneObject[3];
    bool isLeft;

    public int inLiveMode;

    public static GuitarTuner Create() => MakeTuner<GuitarTuner>("Tuner");

    protected override int? ReportMode => 0;
    protected override float ToleranceOf(int index) => 1;
    protected override string OffsetText(int hertz) => Math.Abs(hertz).ToString(CultureInfo.InvariantCulture);

    protected override void LogSound(float fre, float amp)
    {
        if (fre > 0)
            CLog.i(nameof(GuitarTuner), FormattableString.Invariant($"tuneCallBack fre:_______________________{fre} ,amp:{amp}"), false);
    }

    protected override void Fade(float partLeft)
    {
        float alpha = MathF.Min(1, 2 * partLeft);
        base.Fade(alpha);
        cursorTextLook.Alpha = alpha;
    }

    protected override void TintOffset(Color color)
    {
        cursorTextLook.Alpha = 1;
        foreach (SceneObject digit in ImageTextObjs) digit.setColor(color);
    }

    protected override void WriteOffset(string text)
    {
        float width = DigitWidth * text.Length;
        cursorTextObj.Object.setContentSizeX(width);
        // Large enough to be read beside a film, and never beyond the tuner's edge.
        float room = Rect.Size.x / 2 - MathF.Abs(cursorTextObj.AnchoredPosition.x);
        cursorTextObj.LocalScale = Vector3.one * MathF.Min(NumberScale, room / width);
        int first = isLeft ? ImageTextObjs.Length - text.Length : 0;
        for (int i = 0; i < ImageTextObjs.Length; i++)
        {
            SceneObject image = ImageTextObjs[i];
            int digit = i - first;
            image.Active = digit >= 0 && digit < text.Length;
            if (!image.Active) continue;
            image.setSpriteWithoutChangeSize(CCStaveSpriteSet.Of(CCStaveSpriteSet.Instance.chordLetterSpriteMap, text[digit]));
            image.setPositionX(digit * DigitWidth);
        }
    }

    /// <summary>The number stands beside the cursor, on the side of the error.</summary>
    protected override void moveCursor(float distance)
    {
        base.moveCursor(distance);
        isLeft = distance < 0;
        cursorTextObj.Pivot = new Vector2(isLeft ? 1 : 0, 0.5f);
        cursorTextObj.AnchoredPosition = cursor.Rect.AnchoredPosition + new Vector2(isLeft ? -cursorPadding : cursorPadding, 0);
    }

    protected override void OnCreated()
    {
        for (int i = 0; i < ImageTextObjs.Length; i++) ImageTextObjs[i] = cursorTextObj.Object.getChildByName("text" + i);
        base.OnCreated();
        Resize(Rect.Size);
    }

    void Resize(Vector2 size)
    {
        Object.setContentSize(size);
        longestWay = size.x / 2 - CursorMargin;
    }

    public override void Show(SceneObject parent, BITResource bitResource, BITShowMode mode)
    {
        base.Show(parent, bitResource, mode);
        SetBlockClick(false);
        bool isBranch = mode == BITShowMode.BITShowMode_Branch;
        if (!isBranch && mode is not (BITShowMode.BITShowMode_Record or BITShowMode.BITShowMode_Master)) return;
        Resize(isBranch ? new Vector2(parent.Rect.Size.x * BranchPart, parent.Rect.Size.y) : smallSize);
        setRecognizeEnable(isBranch);
    }

    public override void Hidden()
    {
        (recongnizeMode, isAutoMode) = (DefaultRecognizeMode, true);
        base.Hidden();
    }

    protected override void SetUpInstrument()
    {
        if (tunerData.type == 1) setTunerRule(1, TunerLand.ukuleleRules, 4);
        else setTunerRule(0, TunerLand.guitarRules, 6);
    }

    public void setTunerRule(int instrument, TunerRule[] rules, int count)
    {
        ruleArr = rules ?? ruleArr;
        updateInstrument(instruments[instrument]);
        foreach (StringButton button in instrumentModelObj.GetAllInChildren<StringButton>())
        {
            button.inLiveMode = inLiveMode;
            if (inLiveMode < 1) button.rightCheck = null;
        }
        initInstumentModel("", count);
    }

    public void SetBlockClick(bool isBlocked) => holdUpClick(isBlocked);

    public override void setRecognizeEnable(bool enable)
    {
        base.setRecognizeEnable(enable);
        resetUI();
    }

    public void resetUI()
    {
        isAutoMode = true;
        clearButtonsStatus();
        resetCursor();
    }

    /// <summary>Beside the marks it shows where the last reading had stood.</summary>
    protected override void palybackDataToTime(List<(int Time, float Fre)> points, int curTime)
    {
        base.palybackDataToTime(points, curTime);
        updateCursor(points.LastOrDefault(point => point.Fre > 0 && (curTime < 0 || point.Time <= curTime)).Fre, false);
    }

    protected override void OnIndexEvent(int index)
    {
        checkString(currentIndex, false);
        setAutoMode(index < 0, index);
    }

    protected override void OnHeard(float fre)
    {
        if (fre == 0 && isAutoMode) checkString(currentIndex, false);
    }

    protected override void OnMatched()
    {
        if (checkTunerSuccess()) successCallback?.Invoke();
    }
}
