/*
 * Sets out what a lesson player may ask of a view and what the view reports back. Requests go down
 * through the interfaces, to show, play, move, pause or hide. News comes up through delegates
 * handed over by the register methods, and those delegates pass the view itself, so one handler
 * can serve several views. Playable views and recognizing views branch off separately from
 * IBITResourceObject, with the tuner, chord and stave views under the latter.
 */
using StageEngine;

namespace CSAppScripts;

// Lesson players know their views by these interfaces only.

public interface IBITResourceObjectBase
{
    /// <summary>Under this parent, with this resource in place of the one before.</summary>
    void Show(SceneObject parent, BITResource bitResource, BITShowMode mode);
    void ShowEvent(SceneObject parent, BITResource bitResource, BITShowMode mode, BITEvent showEvent);
    void Hidden();
    /// <summary>Without an event when a player pauses everything.</summary>
    void BITPause(BITEvent? bitEvent, bool userPaused);
}

public interface IBITResourceObject : IBITResourceObjectBase
{
    /// <summary>With <paramref name="isPlay"/> false the view only takes the place where it would be at that time.</summary>
    void BITPlay(BITEvent bitEvent, int curTime, bool isPlay, float bitSpeed);
    /// <summary>
    /// Gets the same event, time and play flag as BITPlay but no speed.
    /// </summary>
    void Move(BITEvent bitEvent, int curTime, bool isPlay);
    void PlaybackData(BITEvent bitEvent, int curTime, bool isPlay);
    void DoEvent(BITEvent bitEvent, int curTime);
    /// <summary>The user closed it.</summary>
    void onClose();
    /// <summary>
    /// The interfaces offer no way to unregister, so a listener must expect calls for as long as
    /// the view keeps it.
    /// </summary>
    void registerRemoveCallback(SceneObject closeObj, onResRemoveCallBack callback);
    /// <summary>
    /// Takes two listeners for one object: the first is told only the view, the second also the
    /// resource type and an index.
    /// </summary>
    void registerOpreateCallback(SceneObject oprateObj, ItemOperate itemOperate,
        onResRemoveCallBack callback, onRecognizeClickCallback callback1);
    bool isShowing();
    SceneObject GetGameObject();
    BITResource GetBITResource();
}

/// <summary>
/// Recognizing views do not inherit this, so a cast to it fails for a chord view unless its class
/// implements both interfaces.
/// </summary>
public interface IBITResourcePlayObject : IBITResourceObject
{
    void registerPlayCallback(onPlayCallBack callback);
    void registerPauseCallback(onPauseCallBack callback);
    void registerScrollCallback(onScrollCallBack callback);
    void registerEndCallback(onEndCallBack callback);
}

public interface IBITResourceRecognizeObject : IBITResourceObject
{
    void setRecognizeEnable(bool enable);
    void setRecognizeMode(int mode);
}

public interface IBITResourceTunerObject : IBITResourceRecognizeObject
{
    void registerTunerDataCallback(onTunerDataCallBack callback);
    void registerSetIndexCallback(onSetIndexCallBack callback);
}

/// <summary>
/// Declares its own scroll registration, because IBITResourcePlayObject is not among its bases.
/// </summary>
public interface IBITResourceChordObject : IBITResourceRecognizeObject
{
    void registerChordDataCallback(onChordDataCallBack callback);
    void registerSetIndexCallback(onSetIndexCallBack callback);
    void registerScrollCallback(onScrollCallBack callback);
}

public interface IBITResourceStaveObject : IBITResourceRecognizeObject
{
    void registerStaveDataCallback(onStaveDataCallBack callback);
    void registerSetIndexCallback(onSetIndexCallBack callback);
}

public delegate void onResRemoveCallBack(IBITResourceObject resObject);
public delegate void onRecognizeClickCallback(IBITResourceObject resObject, ResourceType resType, int index);
public delegate void onPlayCallBack(IBITResourceObject resObject, float speed, int mode, float xPercent, int countdown);
public delegate void onPauseCallBack(IBITResourceObject resObject, float xPercent);
public delegate void onEndCallBack(IBITResourceObject resObject);
public delegate void onScrollCallBack(IBITResourceObject resObject, float xPercent, float yPercent);
public delegate void onDragCallBack(IBITResourceObject resObject, float xPercent, float yPercent);
public delegate void onSetIndexCallBack(IBITResourceObject resObject, int index, int beatIndex);
/// <summary>
/// Brings the values that PracticeTunerData holds, except end, and adds the view and the mode.
/// </summary>
public delegate void onTunerDataCallBack(IBITResourceObject resObject, float fre, int index, int off, int realIndex, string name, int mode);
/// <summary>
/// Brings the values that PracticeChordData holds, except end, and adds the view, the mode and the
/// result info.
/// </summary>
public delegate void onChordDataCallBack(
    IBITResourceObject resObject, int status, int[] statusArr, float[] freArr, int validStatus, int index, string name,
    int time, int needTime, int mode, GameResultInfo info);
public delegate void onStaveDataCallBack(IBITResourceObject resObject, int beatIndex, int status, int gameScore, int mode);
public delegate void onQuizDataCallBack(IBITResourceObject resObject, string qid, int[] aswArr, int status);
public delegate void onSampleSettingCallback(int bitResKey, BITResource resultRes, BITResource BackupRes);
/// <summary>How a practice gives the lesson back. A pass status of 0 is a clean pass.</summary>
public delegate void OnBranchBackCallBack(bool needPass, bool passed, bool timelineClick, int passStatus);
/// <summary>
/// Has no view, name, times or mode, so the listener has to know already whose data it gets.
/// </summary>
public delegate void ChordDataCallBack(int status, int[] statusArr, float[] freArr, int validStatus, int index, GameResultInfo info);
/// <summary>
/// Carries a single line from vF to vT, while DrawingBoardData holds the same type, mode, size and
/// colour once for an array of such pairs.
/// </summary>
public delegate void DrawDataCallback(int type, int mode, int size, string colorHexStr, Vector2 vF, Vector2 vT);
