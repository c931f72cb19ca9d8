/*
 * Shows requested dialogs one after another in a single set of controls. The public methods pack
 * their arguments into a CMsg; Request stamps it with the settings for the next dialog, queues it
 * and calls ShowMsg, which does nothing while currMsg is set. A button or the input field leads
 * through Answer to Finish, which runs the callback, clears currMsg and calls ShowMsg again for
 * the next in line. The queue and the keys are static, while the controls and currMsg belong to
 * the instance. Init has to run before the first request, because it finds the controls.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

public sealed partial class SystemTipsUI
{
    /// <summary>The one dialog. Requests wait their turn.</summary>
    public sealed class CTipsView
    {
        /// <summary>
        /// One request with all it needs until it is shown. isOnlyBtn and the callback that is set
        /// decide which form the dialog takes and who hears the answer.
        /// </summary>
        public sealed class CMsg(Transform openBtn, string title, string message)
        {
            public readonly Transform openBtn = openBtn;
            public readonly string title = title, message = message;
            /// <summary>
            /// Identity for the repeat filter: two requests with the same title and message count
            /// as equal, even if their buttons or callbacks differ.
            /// </summary>
            public readonly string msgKey = title + "▅" + message;
            public string ok, cnacel = "";
            public Action onlyCallBack;
            public Action<bool> callback2;
            public Action<bool, string> onInputFieldCallback;
            /// <summary>What stands in the input field at first.</summary>
            public string typed = "";
            public bool isOnlyBtn;
            public Color okBtnColor = Color.white, cancleBtnColor = Color.white;
            public bool isShowCloseBtn, isAnimOpenView;
            public int titleFontSize, contentFontSize;
        }

        const string tag = "SystemTipsUI.TipsView";
        static readonly Queue<CMsg> msgList = [];
        /// <summary>
        /// Holds the requests that wait and the one on show; a key leaves when its dialog is
        /// finished or dismissed.
        /// </summary>
        static readonly Dictionary<string, CMsg> msgKey_msgDic = [];

        // For the next dialog only.
        public static bool isShowCloseBtn;
        public static bool isAnimOpenView = true;
        /// <summary>
        /// Sizes for the next request only; TakeSettings puts them back to the init_ values.
        /// </summary>
        int titleFontSize, contentFontSize;

        /// <summary>
        /// Hooked up once, when the class is first used. Each time Beginning is raised, waiting
        /// requests are dropped and the one-time settings return to their defaults.
        /// </summary>
        static CTipsView() => FrameLoop.Beginning += () =>
        {
            msgList.Clear();
            msgKey_msgDic.Clear();
            (isShowCloseBtn, isAnimOpenView) = (false, true);
        };

        SystemTipsUI tips;
        Transform root, view;
        Text m_content, m_title;
        InputField m_inputField;
        CButton m_cancelButton, m_confirmButton, m_confirm2Button;
        Button m_closeBtn;
        int init_titleFontSize, init_contentFontSize;
        public CMsg currMsg { get; private set; }

        internal void Init(SystemTipsUI owner, Transform tipsRoot)
        {
            tips = owner;
            root = tipsRoot;
            view = root.Find("view");
            m_content = view.Find("m_content").Get<Text>();
            m_title = Either("m_title").Get<Text>();
            m_inputField = Either("m_inputField").Get<InputField>();
            // Submitting the input field counts as pressing confirm.
            m_inputField.Submitted.Add(_ => Answer(true));
            // The sizes the controls have at this moment become the defaults, so this must run
            // before Fill changes them.
            init_titleFontSize = titleFontSize = m_title.Size;
            init_contentFontSize = contentFontSize = m_content.Size;
            m_cancelButton = Answering("m_cancelButton", false);
            m_confirmButton = Answering("m_confirmButton", true);
            m_confirm2Button = Answering("m_confirm2Button", true);
            Transform close = view.Find("m_closeBtn");
            if (close != null)
            {
                m_closeBtn = close.Get<Button>();
                m_closeBtn.Clicked.Add(Dismiss);
            }
            root.Object.Active = false;
        }

        /// <summary>
        /// Looks below m_content first and then directly below the view, so both arrangements of
        /// the controls work.
        /// </summary>
        Transform Either(string name)
        {
            Transform inner = view.Find("m_content/" + name);
            return inner != null ? inner : view.Find(name);
        }

        CButton Answering(string name, bool isComfirm)
        {
            CButton button = CButton.GetObj(view.Find(name));
            button.onClickEvent = () => Answer(isComfirm);
            return button;
        }

        internal void SetNextFontSize(int title, int content)
        {
            titleFontSize = title;
            contentFontSize = content;
        }

        public void ShowMessage(Transform openBtn, string title, string message, string ok, Action callback) =>
            Request(new CMsg(openBtn, title, message) { ok = ok, onlyCallBack = callback, isOnlyBtn = true });

        public void ShowMessage2(
            Transform openBtn, string title, string message, string ok, string cnacel, Color okBtnColor, Color cancleBtnColor,
            Action<bool> callback) => Request(new CMsg(openBtn, title, message)
            {
                ok = ok,
                cnacel = cnacel,
                callback2 = callback,
                okBtnColor = okBtnColor,
                cancleBtnColor = cancleBtnColor,
            });

        /// <param name="typed">What stands in the field at first.</param>
        public void InputFieldView(
            Transform openBtn, string title, string message, string ok, string cnacel, Action<bool, string> callback, string typed = "") =>
            Request(new CMsg(openBtn, title, message) { ok = ok, cnacel = cnacel, onInputFieldCallback = callback, typed = typed });

        void Request(CMsg msg)
        {
            string text = $"添加提示消息.{msg.title}.......{msg.message}";
            CSCommParameter.onLuaManager_StackLog?.Invoke("SystemTipsUI", text, true);
            CLog.i(tag, text, false);

            if (isFilterRepeat)
            {
                // The filter serves one request, whether or not that turns out to be a repeat.
                isFilterRepeat = false;
                // A repeat leaves before TakeSettings, so the settings for the next dialog remain
                // for the request after it.
                if (msgKey_msgDic.ContainsKey(msg.msgKey)) return;
            }
            // The indexer accepts a key that is already there, which happens when equal requests
            // come in unfiltered; Add would throw.
            msgKey_msgDic[msg.msgKey] = msg;
            TakeSettings(msg);
            msgList.Enqueue(msg);
            ShowMsg();
        }

        /// <summary>
        /// Copies the settings when the request is made, not when it is shown. A dialog that waits
        /// thus keeps its own values, and the reset below stops them from reaching the request
        /// after it.
        /// </summary>
        void TakeSettings(CMsg msg)
        {
            msg.isShowCloseBtn = isShowCloseBtn;
            msg.isAnimOpenView = CSConfig.GetBool("SystemTipsUI_isAnimOpenView", isAnimOpenView);
            msg.titleFontSize = titleFontSize;
            msg.contentFontSize = contentFontSize;

            isShowCloseBtn = false;
            isAnimOpenView = true;
            titleFontSize = init_titleFontSize;
            contentFontSize = init_contentFontSize;
        }

        void ShowMsg()
        {
            // Finish calls again once the current dialog is done, so a request made meanwhile just
            // stays in the queue.
            if (currMsg != null) return;
            foreach (CButton button in new[] { m_cancelButton, m_confirmButton, m_confirm2Button }) button.SetActive(false);
            if (!msgList.TryDequeue(out CMsg msg)) return;

            // Set before anything is opened, so a request that arrives from here on queues up
            // instead of overwriting this dialog.
            currMsg = msg;
            root.LocalPosition = view.LocalPosition = Vector3.zero;
            if (msg.isAnimOpenView) UIMainExtend.AnimOpenView(root, msg.openBtn);
            else root.Object.Active = true;
            tips.ToFront();
            root.SetLast();
            Fill(msg);
        }

        void Fill(CMsg msg)
        {
            m_title.Value = msg.title;
            m_title.Size = msg.titleFontSize;
            m_content.Value = msg.message;
            m_content.Size = msg.contentFontSize;
            m_cancelButton.m_text.Value = msg.cnacel;
            // Both confirm buttons get the same text, as only one of them is shown below.
            m_confirmButton.m_text.Value = m_confirm2Button.m_text.Value = msg.ok;

            // The field appears only for requests made through InputFieldView; its value is
            // written in either case, so no earlier typing stays behind.
            m_inputField.Object.Active = msg.onInputFieldCallback != null;
            m_inputField.Value = msg.typed;
            if (msg.cancleBtnColor != Color.white) m_cancelButton.m_btnImg.Color = msg.cancleBtnColor;
            if (msg.okBtnColor != Color.white) m_confirmButton.m_btnImg.Color = m_confirm2Button.m_btnImg.Color = msg.okBtnColor;

            // A dialog with one answer uses m_confirm2Button alone; one with two answers uses the
            // cancel and confirm pair.
            m_confirm2Button.SetActive(msg.isOnlyBtn);
            m_cancelButton.SetActive(!msg.isOnlyBtn);
            m_confirmButton.SetActive(!msg.isOnlyBtn);
            if (m_closeBtn != null) m_closeBtn.Object.Active = msg.isShowCloseBtn;
        }

        void Answer(bool isComfirm)
        {
            if (currMsg == null) return;
            CMsg msg = currMsg;
            // currMsg stays set while the closing animation runs, which keeps the next dialog back
            // until Finish. The message is held in a local for the delayed call.
            if (msg.isAnimOpenView) UIMainExtend.AnimCloseView(root, msg.openBtn, () => Finish(msg, isComfirm));
            else Finish(msg, isComfirm);
        }

        /// <summary>
        /// The order matters: the callback runs while currMsg and the key are still set. A dialog
        /// requested inside the callback is therefore queued and shown by the ShowMsg at the end,
        /// and a filtered request with the same title and message is still dropped as a repeat.
        /// </summary>
        void Finish(CMsg msg, bool isComfirm)
        {
            root.Object.Active = false;
            try
            {
                // The callback of a single button gets no answer value. The typed text is read
                // here, before the next Fill overwrites the field.
                if (msg.isOnlyBtn) msg.onlyCallBack?.Invoke();
                else if (msg.onInputFieldCallback != null) msg.onInputFieldCallback(isComfirm, m_inputField.Value);
                else msg.callback2?.Invoke(isComfirm);
            }
            catch (Exception e)
            {
                // A failing callback is only logged; otherwise currMsg would stay set and no later
                // dialog could open.
                CLog.Ex(tag, e);
            }
            msgKey_msgDic.Remove(msg.msgKey);
            currMsg = null;
            ShowMsg();
        }

        /// <summary>Without an answer; what waits is shown with the next request.</summary>
        void Dismiss()
        {
            bool isAnswered = UIMainExtend.IsClosing(view);
            if (currMsg == null || isAnswered) return;
            // Without its key, the same title and message can pass the repeat filter again.
            msgKey_msgDic.Remove(currMsg.msgKey);
            currMsg = null;
            root.Object.Active = false;
        }
    }
}
