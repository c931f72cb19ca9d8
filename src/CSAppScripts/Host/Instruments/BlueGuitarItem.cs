/*
 * Shows one found instrument as a row that is apart, connecting or connected. Refresh takes over
 * the row's data and redraws it, while Connecting and Succeed move the row on. They meet in Show,
 * which writes the state back into the data, so a later Refresh with the same data shows the same
 * state. Refresh has to come first, because Show needs that data.
 */
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>The row of a found instrument: its name, and how far the connection has come.</summary>
public sealed class BlueGuitarItem : ItemBase
{
    /// <summary>
    /// Degrees per frame, so a full turn takes 120 frames and the speed follows the frame rate.
    /// </summary>
    const float SpinPerFrame = -3;

    public Image stateImage;
    public Button clickthisBtn;
    public SceneObject ingImage, succeedImag;
    public Text guitarnameTxt;
    public Sprite sp1_line, sp_white;
    public GuitarItemData GuitarData;
    bool isconnect;

    protected override void OnCreated()
    {
        stateImage = Transform.Find("Image").Get<Image>();
        clickthisBtn = stateImage.Get<Button>();
        guitarnameTxt = Transform.Find("Image/Name").Get<Text>();
        ingImage = Transform.Find("Image/ing").Object;
        succeedImag = Transform.Find("Image/succeed").Object;
        sp_white = ResourceManager.getSprite("Common/btn_w@2x");
        sp1_line = ResourceManager.getSprite("Common/btn_line_w@2x");
    }

    public void Refresh(GuitarItemData data)
    {
        GuitarData = data;
        guitarnameTxt.Value = data.guitarnameStr;
        switch (data.conectState)
        {
            case GuitarItemData.Apart:
                Show(GuitarItemData.Apart);
                guitarnameTxt.Color = UtilTools.hexToColor("FFB654");
                break;
            case GuitarItemData.IsConnecting: Connecting(); break;
            // Passing true keeps a mere redraw from sending ConnectSucceed again.
            case GuitarItemData.IsConnected: Succeed(true); break;
        }
    }

    public void Connecting()
    {
        Show(GuitarItemData.IsConnecting);
        guitarnameTxt.Color = new Color(0.5f, 0.5f, 1, 1);
    }

    /// <param name="isrefresh">The row only shows again what the app was told before.</param>
    public void Succeed(bool isrefresh)
    {
        Show(GuitarItemData.IsConnected);
        if (!isrefresh) CEventManager.Instance.Send(nameof(AIEventType.ConnectSucceed));
    }

    void Show(int state)
    {
        GuitarData.conectState = state;
        stateImage.Sprite = state == GuitarItemData.Apart ? sp1_line : sp_white;
        // One assignment sets both the image and the flag that OnFrame reads, so the picture turns
        // just while it is visible.
        ingImage.Active = isconnect = state == GuitarItemData.IsConnecting;
        succeedImag.Active = state == GuitarItemData.IsConnected;
    }

    protected override void OnFrame()
    {
        if (isconnect) ingImage.Transform.LocalRotation *= Quaternion.Euler(0, 0, SpinPerFrame);
    }
}
