/*
 * Shows the outcome that the timed run has left in the shared data, so ResultInit must have filled
 * that before Show is called. Show resets the list and the animations each time, and the list
 * calls OnInit to fill a row. The buttons then fold the list, close the panel or leave the scene,
 * and playing again goes through the callback stored in the data.
 */
using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>The grade and the points of a timed run on the simulator, and how often each chord was made.</summary>
public sealed class SimulateResultPanel : Component
{
    const int RowsShown = 5, LastWithPlus = 4;
    const float RaysDegreesPerSecond = 10;
    /// <summary>
    /// Indexed by resultLevel from 0 to 8, one more entry than there are grade limits. Together
    /// with the plus sign, level 2 reads as B plus and level 3 as plain B.
    /// </summary>
    static readonly string[] GameResultLevelStr = ["A", "A", "B", "B", "C", "C", "D", "E", "F"];

    [TemplateField] UIWarpContent warp;
    /// <summary>Of the bars: high, middle, low.</summary>
    [TemplateField] Color[] color;
    [TemplateField] Text scoreLb;
    [TemplateField] SceneObject addImag, upObj, downObj, bottomObj;
    [TemplateField] UiRect textLineTrans, lightLineTrans, bgLight;
    [TemplateField] Image bgStarImg, levelImg;

    static SimulateFingerboardData Data => SimulateFingerboardData.Instance;

    protected override void OnFirstFrame()
    {
        Tween.Fade(bgStarImg, 0.5f, 1).SetEase(Ease.InSine).Loops(-1, LoopKind.ThereAndBack);
        Tween.Scale(bgLight, 0.4f, 1).SetEase(Ease.InSine).Loops(-1, LoopKind.ThereAndBack);
    }

    protected override void OnFrame() => lightLineTrans.LocalEulerAngles = new Vector3(0, 0, (float)(Time.Now * RaysDegreesPerSecond % 360));

    public void Show()
    {
        Object.Active = true;
        Unfold(false);
        warp.ClearWarpItem();
        warp.content.Object.setPositionY(0);
        // Set before Init, so that the handler is in place when the list starts to build its rows.
        warp.onInitializeItem = OnInit;
        warp.Init(Data.resultDicList.Count);
        levelImg.Sprite = ResourceManager.getSprite("Result/" + GameResultLevelStr[Data.resultLevel]);
        levelImg.Transform.LocalScale = Vector3.one * 0.3f;
        Tween.Scale(levelImg.Transform, 1, 0.5f).OnEnd(() => Tween.ShakePosition(levelImg.Transform.Parent, 0.5f, new Vector3(10, 10, 0)));
        // Only levels 0, 2 and 4 carry the plus, the better half of each pair of equal letters.
        addImag.Active = Data.resultLevel <= LastWithPlus && Data.resultLevel % 2 == 0;
        scoreLb.Value = AddSpace((int)Data.resultScores);
        textLineTrans.Object.setContentSizeX(0);
        Tween.Size(textLineTrans, new Vector2(200, textLineTrans.Size.y), 1);
    }

    /// <summary>
    /// Puts a small gap between the digits, so 1250 becomes 1, 2, 5 and 0 with three gaps. Anything
    /// below 1 shows as a plain 0.
    /// </summary>
    static string AddSpace(int points) => points < 1 ? "0" : string.Join("<size=10> </size>", $"{points}".ToCharArray());

    void OnInit(SceneObject row, int index)
    {
        (string name, float share) = Data.resultDicList[index];
        row.getChildByName("name").Get<Text>().Value = name + "和弦:";
        // The cast cuts off the fraction: a chord made two times out of three shows 66%.
        row.getChildByName("percent").Get<Text>().Value = $"{(int)(share * 100)}%";
        var bar = row.getChildByName("Track/img").Get<Image>();
        (bar.FillAmount, bar.Color) = (share, color[share > 0.9f ? 0 : share > 0.6f ? 1 : 2]);
    }

    /// <summary>The buttons at the bottom lie over the further rows.</summary>
    void Unfold(bool isOpen) =>
        (bottomObj.Active, upObj.Active, downObj.Active) = (!isOpen, isOpen, !isOpen && Data.resultDicList.Count > RowsShown);

    public void OnFoldClick()
    {
        AudioManager.Instance.PlayOpenSound();
        // bottomObj is active just while the list is folded, so its state is the wanted new one.
        Unfold(bottomObj.Active);
    }

    public void Hide()
    {
        AudioManager.Instance.PlayOpenSound();
        Object.Active = false;
    }

    public void OnAgainClick()
    {
        Hide();
        Data.onAgainClick?.Invoke();
    }

    public void OnQuitClick()
    {
        AudioManager.Instance.PlayOpenSound();
        CSceneManager.BackScene();
        Data.onQuitClick?.Invoke();
    }
}
