using StageEngine;
using StgComm;

namespace CSAppScripts;

// What games let the keys show.
public sealed partial class KeyboardManager
{
    static readonly Color blackKeyGrayColor = Color.Parse("#616161"), whiteKeyGrayColor = Color.Parse("#e8e8e8");
    static readonly Color blackKeyYellowColor = Color.Parse("#5D471D"), whiteKeyYellowColor = Color.Parse("#FFE7AD");
    static readonly Color blackKeyPinkColor = Color.Parse("#2F0E0F"), whiteKeyPinkColor = Color.Parse("#FFD1D2");
    static readonly Color greenColor = Color.Parse("#00FE30");

    static Image ImageOf(Button key) => key.Get<Image>();
    static bool IsWhite(Button key) => key.Object.Tag == "white";
    static bool HasMarkers(Button key) => key.Transform.ChildCount > 2;

    void Paint(Button key, Color color) => PianoKeys.Paint(ImageOf(key), color, blackHighlightedSprite);

    static void ShowTip(Button key, bool isShown)
    {
        if (HasMarkers(key)) key.Transform.Child(2).Object.Active = isShown;
    }

    public void OnLightKeyForPitch(int pitch)
    {
        if (pitch < PianoKeys.LowestPitch) return;
        Button key = GetKeyForPitch(pitch);
        if (!HasMarkers(key))
        {
            Paint(key, greenColor);
            return;
        }
        Sprite tip = colourKeyDic.ContainsKey(key.Name) ? colourTipsSprite : IsWhite(key) ? whiteTipsSprite : blackTipsSprite;
        key.Transform.Child(2).Object.Get<Image>().Sprite = tip;
        ShowTip(key, true);
    }

    public void OnClearLightKey(int pitch)
    {
        if (pitch < PianoKeys.LowestPitch) return;
        Button key = GetKeyForPitch(pitch);
        Paint(key, IsWhite(key) || HasMarkers(key) ? Color.white : Color.black);
        ShowTip(key, false);
    }

    public void ResetKeyboeardStatus()
    {
        foreach (Button key in whiteKeyList)
        {
            ImageOf(key).Color = Color.white;
            ShowTip(key, false);
        }
        foreach (Button key in blackKeyList) Paint(key, Color.black);
    }

    /// <summary>0 for the three lowest keys, 1 from C to E, 2 from F to B.</summary>
    public int CheckClickGroup(int index) => index < 3 ? 0 : (index - 3) % 12 < 5 ? 1 : 2;

    /// <summary>Colours the keys around the two or three black ones of this pitch.</summary>
    /// <param name="colorMode">1 yellow, 2 pink, else as usual.</param>
    public void OnLightBlackKeyGroup(int pitch, int colorMode) => LightGroup(pitch - PianoKeys.LowestPitch, colorMode);

    void LightGroup(int index, int colorMode)
    {
        if (index < 3) return;
        (Color white, Color black) = colorMode switch
        {
            1 => (whiteKeyYellowColor, blackKeyYellowColor),
            2 => (whiteKeyPinkColor, blackKeyPinkColor),
            _ => (Color.white, Color.black),
        };
        int place = (index - 3) % 12;
        int from = place < 5 ? index - place : index - place + 5, to = place < 5 ? from + 4 : from + 6;
        for (int i = from; i <= to && i < keyList.Count; i++) Paint(keyList[i], IsWhite(keyList[i]) ? white : black);
    }

    public void SetKeyboardGray()
    {
        foreach (Button key in keyList) Paint(key, IsWhite(key) ? whiteKeyGrayColor : blackKeyGrayColor);
    }

    public void SetBlackKeyShowHide(int index, bool boo, bool isAllHide)
    {
        if (isAllHide) foreach (Button key in blackKeyList) key.Object.Active = false;
        else if (index >= 0 && index < blackKeyList.Count) blackKeyList[index].Object.Active = boo;
    }

    public void SetBlackKeyUsingSpriteTips()
    {
        if (keydownObj == null || keyTipsObj == null) return;
        foreach (Button key in blackKeyList) AddMarkers(key.Object);
    }

    /// <summary>A picture on a white key.</summary>
    public void SetKeySprite(int index, string imgUrl, bool iscolour, bool isShowMask)
    {
        if (index < 0 || index >= whiteKeyList.Count) return;
        ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(imgUrl), ImageOf(whiteKeyList[index]), false, null, true);
        SetMaskShowHide(isShowMask, index);
        if (index == MiddleC) songNames[index].Transform.Child(0).Object.setColor(iscolour ? Color.white : Color.black);
        if (iscolour) colourKeyDic[whiteKeyList[index].Name] = whiteKeyList[index].Name;
    }

    /// <summary>The white keys as they were before <see cref="SetKeySprite"/>.</summary>
    public void ClearKeySprites()
    {
        colourKeyDic.Clear();
        SetMaskShowHide(false, -1);
        songNames[MiddleC].Transform.Child(0).Object.setColor(songNames[0].Transform.Child(0).Object.getColor());
        foreach (Image key in whiteKeyList.Select(ImageOf))
        {
            // A picture that is still on its way comes no more.
            ImageLoader.Instance.LoadImage("", key);
            key.Sprite = whiteHighlightedSprite;
        }
    }

    /// <param name="index">Of a white key, -1 for all.</param>
    public void SetMaskShowHide(bool state, int index)
    {
        for (int i = 0; i < whiteKeyList.Count; i++)
        {
            if (index != -1 && index != i) continue;
            SceneObject mask = keyMaskObj == null ? null : whiteKeyList[i].Object.getChildByName("keyMask");
            if (mask != null) mask.Active = state;
        }
    }

    public void EnableSongName(bool boo)
    {
        foreach (SceneObject name in songNames) name.setVisible(boo);
    }

    /// <summary>The pictures of the names, without their texts.</summary>
    public void SetSongNameShowHide(bool state)
    {
        isShowSongName = true;
        foreach (SceneObject name in songNames)
        {
            name.Get<Image>().Enabled = state;
            name.Transform.Child(0).Object.Active = false;
        }
    }

    public void ShowCentralC()
    {
        SceneObject text = songNames[MiddleC].Transform.Child(0).Object;
        text.Active = true;
        text.setText("中央C");
    }

    public void SetWhitekeySize(float width, float height) => SetSize(whiteKeyList, width, height);
    public void SetBlackkeySize(float width, float height) => SetSize(blackKeyList, width, height);
    static void SetSize(List<Button> keys, float width, float height)
    {
        foreach (Button key in keys) key.Rect.SizeDelta = new Vector2(width, height);
    }

    public void InitColorGroup(int[] startIndexArr, int[] endIndexArr) { }
}
