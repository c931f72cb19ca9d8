/*
 * Lists the tracks of a score and lets each be switched for hearing and for seeing. `showWithData`
 * takes the caller's array and callbacks and starts or refreshes the list, which has
 * `OnInitializeItem` fill each row. A click finds its track by the name of the row object, changes
 * the flag in the array, tells the callback and fills the row again.
 */
using System.Globalization;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

/// <summary>The tracks of a score, each with a switch for hearing and one for seeing it. One or two are always shown.</summary>
public sealed class MNTrackPanel : Component
{
    public delegate void TrackSettingCallback(int index, bool isOn);

    public UIWarpContent warpContent;
    TrackSettings[] _trackSettingsArr = [];
    TrackSettingCallback _playStatusCallback, _showStatusCallback;
    bool _scrollWarpInitialized;

    /// <summary>
    /// The array is kept, not copied, so the switches write into the caller's own elements. The
    /// list is started once; later calls only give it the new count and refresh it.
    /// </summary>
    public void showWithData(TrackSettings[] trackSettingsArr, TrackSettingCallback playStatusCallback,
        TrackSettingCallback showStatusCallback)
    {
        Object.Active = true;
        (_trackSettingsArr, _playStatusCallback, _showStatusCallback) = (trackSettingsArr, playStatusCallback, showStatusCallback);
        if (_scrollWarpInitialized)
        {
            warpContent.setDataCount(trackSettingsArr.Length);
            warpContent.refresh(true);
            return;
        }
        _scrollWarpInitialized = true;
        warpContent.onInitializeItem = OnInitializeItem;
        warpContent.Init(trackSettingsArr.Length);
    }

    public void OnInitializeItem(SceneObject go, int dataIndex)
    {
        TrackSettings track = _trackSettingsArr[dataIndex];
        // `Switch` reads the index back from this name, so a row filled again for another track
        // acts on that one.
        go.Name = dataIndex.ToString(CultureInfo.InvariantCulture);
        go.getChildByName("Text").setText(track.instrumentName + " - " + track.trackName);
        go.getChildByName("PlayButton/Text").setText(track.isPlay ? "播放" : "非播放");
        go.getChildByName("ShowButton/Text").setText(track.isShow ? "显示" : "非显示");
        OnItemInit(go);
    }

    public void OnItemInit(SceneObject go)
    {
        // Assigned, not added: a row is filled many times and must still react once to a click.
        ClickListener.Get(go.getChildByName("PlayButton")).onClick = _ => Switch(go, SwitchPlay);
        ClickListener.Get(go.getChildByName("ShowButton")).onClick = _ => Switch(go, SwitchShow);
    }

    void Switch(SceneObject row, Action<int> change)
    {
        int index = int.Parse(row.Name, CultureInfo.InvariantCulture);
        change(index);
        // Also runs after a refused change; the row then shows the unchanged flag again.
        OnInitializeItem(row, index);
    }

    void SwitchPlay(int index)
    {
        // Flips the flag and yields its new value, so the array is already up to date when the
        // callback reads it.
        bool isOn = _trackSettingsArr[index].isPlay ^= true;
        _playStatusCallback?.Invoke(index, isOn);
    }

    void SwitchShow(int index)
    {
        bool isOn = !_trackSettingsArr[index].isShow;
        int shown = _trackSettingsArr.Count(track => track.isShow);
        // `shown` is counted before the change. With two shown a third is refused, while hiding
        // one leaves one; with one shown, that one cannot be hidden.
        if (isOn ? shown >= 2 : shown == 1)
        {
            CLog.i(nameof(MNTrackPanel), "One or two tracks are shown, no more and no fewer.");
            return;
        }
        _trackSettingsArr[index].isShow = isOn;
        _showStatusCallback?.Invoke(index, isOn);
    }

    public void onCloseClick() => Object.Active = false;
}
