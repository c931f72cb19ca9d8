/*
 * Edits one caption through input fields and a preview, and hands it to Report when done. show
 * takes over the resource's data and fills the fields; from then on an accepted edit changes
 * tipsTextData and redraws the preview, while a drag moves the preview and stores its converted
 * place.
 */
using System.Globalization;
using StageEngine;

namespace CSAppScripts;

/// <summary>Edits a caption in fields, with a preview that is dragged to its place.</summary>
public sealed class TipsTextSetting : SettingDialog
{
    /// <summary>Beyond these screen points the preview stays where it is.</summary>
    const float DragWidth = 1200, DragHeight = 700;

    [TemplateField] TipsText tipsText;
    [TemplateField] SceneObject doneObj;
    [TemplateField] InputField clorInput, sizeInput, contentInput, bgColorInput, widthInput, hightInput;
    /// <summary>
    /// The preview's place minus the finger's, taken at pointer down so that the preview doesn't
    /// jump to the finger. With the preview at (100, 50) and the finger at (110, 40) it is (-10,
    /// 10); a finger moved to (210, 140) then puts the preview at (200, 150).
    /// </summary>
    Vector2 offset;
    onSampleSettingCallback callback;
    TipsTextData tipsTextData = new()
    {
        tips_width = 320,
        tips_hight = 160,
        tips_text = "请输入内容",
        tips_color = "ffffffff",
        tips_bg_color = "00000000",
        tips_size = 24,
    };

    public void setSettingCallback(onSampleSettingCallback listener) => callback = listener;

    protected override void OnCreated()
    {
        EventTriggerListener preview = EventTriggerListener.Get(tipsText.Object);
        (preview.onPointerDown, preview.onDrag) = (OnPointerDown, OnDrag);
        preview.onPointerUp = preview.onEndDrag = (_, _) => offset = Vector2.zero;
        OnText(contentInput, text => tipsTextData.tips_text = text);
        OnText(clorInput, text => tipsTextData.tips_color = text);
        OnText(bgColorInput, text => tipsTextData.tips_bg_color = text);
        OnNumber(sizeInput, number => tipsTextData.tips_size = number);
        OnNumber(widthInput, number => tipsTextData.tips_width = number);
        OnNumber(hightInput, number => tipsTextData.tips_hight = number);
        OnTap(doneObj, doneClick);
        ShowValues();
    }

    void OnText(InputField field, Action<string> take) => field.EditEnded.Add(text =>
    {
        // An emptied field changes nothing, so the former value stays in force and a caption can't
        // be made blank here.
        if (string.IsNullOrEmpty(text)) return;
        take(text);
        tipsText.showView(tipsTextData);
    });

    void OnNumber(InputField field, Action<int> take) => OnText(field, text =>
    {
        // Text that is no whole number leaves the value alone; OnText still redraws the preview,
        // with the old number.
        if (int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number)) take(number);
    });

    public void show(int resKey, BITResource res)
    {
        Open(resKey, res);
        // A resource without caption data keeps the values already held here, which at first are
        // the defaults.
        if (res.data is TipsTextData data) tipsTextData = data;
        ShowValues();
    }

    void ShowValues()
    {
        tipsText.showView(tipsTextData);
        contentInput.SetSilently(tipsTextData.tips_text);
        clorInput.SetSilently(tipsTextData.tips_color);
        bgColorInput.SetSilently(tipsTextData.tips_bg_color);
        sizeInput.SetSilently(PracticeResults.Text(tipsTextData.tips_size));
        widthInput.SetSilently(PracticeResults.Text(tipsTextData.tips_width));
        hightInput.SetSilently(PracticeResults.Text(tipsTextData.tips_hight));
    }

    void OnPointerDown(SceneObject preview, PointerEvent e)
    {
        if (UiSpace.ScreenToLocal(Rect, e.Position, e.PressCamera, out Vector2 at)) offset = preview.Rect.AnchoredPosition - at;
    }

    void OnDrag(SceneObject preview, PointerEvent e)
    {
        if (e.Position is not { x: > 0 and < DragWidth, y: > 0 and < DragHeight }) return;
        if (!UiSpace.ScreenToLocal(Rect, e.Position, e.PressCamera, out Vector2 at)) return;
        preview.Rect.AnchoredPosition = offset + at;
        // Only a drag writes the place; without one the caption keeps the place that its data came
        // with.
        Vector2 place = UtilTools.convertRelPos(offset + at);
        (tipsTextData.tips_posx, tipsTextData.tips_posy) = (place.x, place.y);
    }

    public void doneClick() => Report(tipsTextData, callback);
}
