/*
 * Shows a settings text in a window and writes the edited text back to a file. OpenView builds the
 * window and then opens it, and an existing editor can be opened again with new parameters.
 * Opening masks the secrets for display but keeps the unmasked text, which Save needs to put them
 * back.
 */
using CSUtils;
using StageEngine;
using StgUtils;
using UI00;

namespace StgComm;

/// <summary>
/// Edits the text "dataStr" and saves it at "savePath". Secret settings are shown masked, and keep their values unless their
/// line is changed.
/// </summary>
public sealed class TextEditorView : UICompWindow
{
    const float ScreenShare = 0.95f;
    const int FontSize = 20;

    InputField _inputField;
    string dataStr, savePath;

    static int Line => UICconst.cLineHgit;

    public static TextEditorView OpenView(UiRect parent, Dictionary<string, object> paraDic)
    {
        Vector2 size = CCanvas.uiScreenSize * ScreenShare;
        var editor = new TextEditorView();
        editor.Init(parent, nameof(TextEditorView), new Rect(5, -20, size.x, size.y));
        editor.Open(paraDic);
        return editor;
    }

    public override void Init(UiRect parent, string name, Rect rect)
    {
        base.Init(parent, name, rect);
        // Leaves one line free above, where the save button sits, and one below: a height of 600
        // with lines of 30 gives a field of 540.
        _inputField = StgUI_NewUtils.GetNewInputField(m_rootRt, EAnchorType.e01_左上, new Rect(0, -Line, rect.width, rect.height - 2 * Line));
        _inputField.Transform.SiblingIndex = 0;
        _inputField.Multiline = true;
        _inputField.TextPart.Size = FontSize;
        _inputField.TextPart.BestFit = false;
        // Tags in the edited text must show as plain characters, not as formatting.
        _inputField.TextPart.RichText = false;

        CButton save = UIComponentEx.GetNewBtn(m_rootRt, "保存", Rect.zero);
        save.rootRt.SetRect(EAnchorType.e02_右上, 2 * Line, Line, new Vector2(-2 * Line, 0));
        save.onClickEvent = Save;
        m_dragViewSizeBtn.SetActive(false);
    }

    protected override void _Open(Dictionary<string, object> paraDic)
    {
        base._Open(paraDic);
        dataStr = FieldGet_DictionarySO.GetStr(paraDic, "dataStr");
        savePath = FieldGet_DictionarySO.GetStr(paraDic, "savePath");
        _inputField.Value = Secrets.HideSettings(dataStr);
    }

    void Save()
    {
        try
        {
            // The field holds masked values, so writing it directly would overwrite the real
            // secrets with masks. dataStr supplies the originals.
            CFile.WriteAllText(savePath, Secrets.RestoreSettings(_inputField.Value, dataStr), null);
            SystemTipsUI.Toast("保存完成");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            // The window stays open with the text in it, so the user can try again.
            CLog.Ee(nameof(TextEditorView), "保存失败..." + savePath, e);
            SystemTipsUI.Toast("保存失败");
        }
    }
}
