/*
 * Shows the panel between practices and decides when it gives way: on a click, after a countdown,
 * or after a spoken voice. show and showTransfer lay out the panel through Open and may start a
 * routine that ends in onRightClick, the same handler the button uses. onRightClick either reports
 * the end of the item or passes the next practice to setupPractice, with hasNext and nexBITRes as
 * the shared state that decides. The views and callbacks lent by the player have to be set before
 * the first practice is opened.
 */
using System.Collections;
using CSNotation;

namespace CSGames;

public delegate void PracticeCallback(BITResource practice);
/// <summary>Gets the practice that an item now has, and the item's index.</summary>
public delegate void UpdatePracticeId(int practiceId, int index);

/// <summary>Stands between the items of a combined lesson: announces the next one, and leads from practice to practice.</summary>
public sealed partial class TransferPanel : Component
{
    const int WithButtons = 0, WithVoice = 1;
    /// <summary>A countdown ends this many seconds early.</summary>
    const float Lead = 0.1f;
    /// <summary>Behind another window nobody would see or hear what follows.</summary>
    static readonly object inFront = Wait.Until(() => !CMonoMonitor.isBackRun);

    [TemplateField] SceneObject closeObj, backListObj, leftObj, rightObj;
    [TemplateField] Text leftText, rightText, descText;
    [TemplateField] Image bgImg;
    [TemplateField] Sprite spU, spG;
    [TemplateField] Color btnColorU = Color.Parse("#8490FA"), btnColorG = Color.Parse("#3B2B7040");
    [TemplateField] int countDown = 3;

    // Lent by the player
    [NotCopied] public BITBranchTimelineLayer branchLayer;
    [NotCopied] public StavePractice stavePractice;
    [NotCopied] public PracticeCallback onPracticeStave, onPracticeBranch;
    [NotCopied] public UpdatePracticeId onUpdateRes;
    /// <summary>The practice after this one in its item, or null.</summary>
    [NotCopied] public Func<BITResource, BITResource> NextOf;
    Action goBackButtonCallback, onAllPracticeFinish, onLoadingFinish;

    public void setBranchObj(BITBranchTimelineLayer layer) => branchLayer = layer;
    public void setStaveObj(StavePractice practice) => stavePractice = practice;
    public void setPracticeStaveCallback(PracticeCallback open) => onPracticeStave = open;
    public void setPracticeBranchCallback(PracticeCallback open) => onPracticeBranch = open;
    public void setUpdateRes(UpdatePracticeId update) => onUpdateRes = update;

    /// <summary>
    /// A null loaded keeps the former handler, while null for back or allDone clears theirs.
    /// </summary>
    public void regsiterCallback(Action back, Action allDone, Action loaded) =>
        (goBackButtonCallback, onAllPracticeFinish, onLoadingFinish) = (back, allDone, loaded ?? onLoadingFinish);

    // Displays

    void UseStyle(InstrumentType instrument)
    {
        bool isUkulele = instrument == InstrumentType.ukulele;
        bgImg.Sprite = isUkulele ? spU : spG;
        leftObj.setColor(isUkulele ? btnColorU : btnColorG);
        rightObj.setColor(isUkulele ? btnColorU : btnColorG);
    }

    void Open(string message, bool hasButtons)
    {
        Object.Active = true;
        // Cancels a countdown left from the previous message, which would otherwise call
        // onRightClick under the new one. For the same reason a new routine must be started after
        // Open, not before.
        StopAllRoutines();
        if (!string.IsNullOrEmpty(message)) descText.Value = message;
        leftObj.Active = rightObj.Active = hasButtons;
    }

    /// <param name="delay">Seconds until it goes; with 0 it stays.</param>
    public void showLoadingOnly(InstrumentType instrument, string tips, int delay, Action loaded)
    {
        show(instrument, string.IsNullOrEmpty(tips) ? "正在加载内容..." : tips, "", "", true);
        onLoadingFinish = loaded ?? onLoadingFinish;
        // This overload waits the full delay; the one without an action takes Lead off. A delay of
        // 0 starts no routine, so the owner has to hide the panel.
        if (delay > 0) GoOnAfter(delay, () =>
        {
            Hidden();
            onLoadingFinish?.Invoke();
        });
    }

    /// <summary>An empty text leaves the one before.</summary>
    public void show(InstrumentType instrument, string message, string left, string right, bool isLoadingOnly)
    {
        Open(message, !isLoadingOnly);
        UseStyle(instrument);
        if (!string.IsNullOrEmpty(left)) leftText.Value = left;
        if (!string.IsNullOrEmpty(right)) rightText.Value = right;
        backListObj.Active = closeObj.Active = !isLoadingOnly;
        if (!isLoadingOnly) StartRoutine(CountOnButton());
    }

    /// <param name="type">0 counts down on the button, 1 goes on after the voice, any other after the countdown.</param>
    public void showTransfer(int type, string content, string voice, bool withButtons)
    {
        // Type 2 never shows buttons, even if asked to, and goes on after the countdown. Type 1
        // with buttons but an empty voice starts no routine at all and waits for a click. Type 0
        // without buttons also falls to the timed wait in the last branch.
        Open(content, withButtons && type is (WithButtons or WithVoice));
        (leftText.Value, rightText.Value) = ("再来一遍", "继续");
        if (type == WithVoice && !string.IsNullOrEmpty(voice)) playTipsVoice(voice);
        else if (type == WithButtons && withButtons) StartRoutine(CountOnButton());
        else if (!rightObj.Active) GoOnAfter(countDown);
    }

    IEnumerator CountOnButton()
    {
        // With countDown 3 the button reads 3, 2, 1 and the click follows after three seconds, or
        // later if the window was behind another one.
        for (int left = countDown; left > 0; left--)
        {
            rightText.Value = $"继续学习 ({left})";
            yield return Wait.Seconds(1);
            yield return inFront;
        }
        onRightClick();
    }

    /// <summary>
    /// A countDown of 3 waits 2.9 seconds here, and a voice of 5 seconds is left after 4.9.
    /// </summary>
    void GoOnAfter(float seconds) => GoOnAfter(seconds - Lead, onRightClick);
    void GoOnAfter(float seconds, Action go)
    {
        StartRoutine(Steps());

        IEnumerator Steps()
        {
            yield return Wait.Seconds(seconds);
            yield return inFront;
            go();
        }
    }

    void playTipsVoice(string url)
    {
        // Both handlers are in place before PlayUrl starts, so neither outcome can be missed. A
        // null clip falls back to the countdown.
        AudioManager audio = AudioManager.Instance;
        audio.OnMp3PlayCall = clip =>
        {
            if (this != null && Object.Active) GoOnAfter(clip != null ? clip.Length : countDown);
        };
        audio.onMp3PlayErr = () =>
        {
            CLog.E(nameof(TransferPanel), "The voice cannot be played: " + url);
            if (this == null || !Object.Active) return;
            // Drops a wait that the play handler may have started already, so that a single
            // routine leads to onRightClick.
            StopAllRoutines();
            GoOnAfter(countDown);
        };
        audio.PlayUrl(url);
    }

    public void Hidden()
    {
        StopAllRoutines();
        Object.Active = false;
        // The audio manager is shared, so handlers left on it could start a wait on this panel
        // when some other sound plays.
        AudioManager.Instance.OnMp3PlayCall = null;
        AudioManager.Instance.onMp3PlayErr = null;
        if (stavePractice != null && stavePractice.Object.Active) stavePractice.Hidden();
        if (branchLayer != null) branchLayer.Hidden();
    }

    // Buttons

    public void onLeftClick()
    {
        Hidden();
        isRepeat = true;
        setupPractice(curBITRes);
    }

    public void onRightClick()
    {
        // Has to come before setupPractice, because it also hides the stave and branch views that
        // setupPractice may open again. When a routine got here, it stops that routine too, but
        // this call still runs to its end.
        Hidden();
        isRepeat = false;
        // At the end curBITRes stays as it is, so onLeftClick can still repeat the last practice.
        if (!hasNext)
        {
            onAllPracticeFinish?.Invoke();
            return;
        }
        (curBITRes, nexBITRes) = (nexBITRes ?? curBITRes, null);
        setupPractice(curBITRes);
    }

    public void onCloseClick()
    {
        AudioManager.Instance.PlayOpenSound();
        Hidden();
    }

    public void onBackClick()
    {
        Hidden();
        // Moves the position on without opening anything, and does so before the callback runs.
        if (hasNext) curBITRes = nexBITRes ?? curBITRes;
        goBackButtonCallback?.Invoke();
    }
}
