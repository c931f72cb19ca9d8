/*
 * Wires buttons to the playlist player and feeds it made-up songs as JSON. The player is created
 * with the first list before any button is wired, so no click can come ahead of it; one button
 * swaps in the second list. Buttons that need a number read the single input field at the moment
 * of the click, and those that ask for a state log the answer.
 */
using System.Text.Json;
using CSAdapter;
using CSAppScripts;
using StageEngine;
using StgComm;
using StgUtils;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>A button for each call of the host's playlist player.</summary>
public sealed class TestMusicPlayer : DevScript
{
    const int FirstTime = 1583235207, LastTime = 1583235532;

    /// <summary>
    /// A title's position sets its id, sort value, track and time, so reordering changes these as
    /// well.
    /// </summary>
    static readonly string[] Titles =
    [
        "小星星", "卡农-尤克里里", "生日歌-单簧管双簧管大管", "萨克斯", "彼得与狼-长笛", "凯旋进行曲-小号", "非洲鼓", "木琴钟琴", "小狗圆舞曲-钢琴",
        "小步舞曲-乐器合奏", "小白兔", "小星星", "大和小", "咏鹅", "爱睡觉的小狗", "两只老虎", "春晓",
    ];

    /// <summary>The packaged tracks that stand in for the songs, in turn.</summary>
    static readonly string[] Tracks = ["demo", "testBg", "lesson16-2"];

    public Button playButton, puaseButton, setListButton, setTypeButton, seekButton, StopButton, playNextButton, playPrevButton;
    public Button playWithIndexButton, freeButton, isPlayingButton, getCurrIndexButton, getDurationButton, getCurrTimeButton, backButton;
    public InputField inputField;

    /// <summary>
    /// Times are spread evenly in whole numbers: with 17 titles and 325 between first and last, i =
    /// 1 adds 325 / 16 = 20 and i = 16 lands on LastTime. At least two titles are needed, or the
    /// division is by zero. The sort value starts again at 0 after ten songs.
    /// </summary>
    static string jsonData => JsonSerializer.Serialize(Titles.Select((title, i) =>
        Song(i, 74 + i, i % 10, "Pelloran老师", title, FirstTime + (LastTime - FirstTime) * i / (Titles.Length - 1))));

    /// <summary>
    /// The three share id, sort and time and differ in artist, title and track.
    /// </summary>
    static string jsonData2 => JsonSerializer.Serialize(Enumerable.Range(0, 3).Select(i =>
        Song(i, 75, 0, $"Pelloran老师{i + 1}", $"01-小星星{i + 1}.mp3", FirstTime)));

    /// <summary>
    /// The property names become the JSON keys unchanged, so renaming one changes what the player
    /// receives. Tracks repeat after three places: place 4 gets Tracks[1], "testBg".
    /// </summary>
    static object Song(int place, int id, int sort, string artist, string title, int time) => new
    {
        sort,
        artist,
        url = $"{CommParameterAdapter.LocalService}/mp3/{Tracks[place % Tracks.Length]}.mp3",
        created_at = time,
        title,
        cover = "",
        updated_at = time,
        online = true,
        list_type = 0,
        click_count = 0,
        duration = 0,
        id,
        songs = Array.Empty<object>(),
    };

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(true);
        ScreenResolution.SetAppropriateResolution();
    }

    protected override void OnFirstFrame()
    {
        AIAudioPlayer.Create(jsonData);
        playButton.Clicked.Add(AIAudioPlayer.Play);
        puaseButton.Clicked.Add(AIAudioPlayer.Pause);
        setListButton.Clicked.Add(() => AIAudioPlayer.SetList(jsonData2));
        setTypeButton.Clicked.Add(() => WithNumber<int>(inputField.Value, AIAudioPlayer.SetPlayType));
        seekButton.Clicked.Add(() => WithNumber<int>(inputField.Value, seconds => AIAudioPlayer.Seek(seconds)));
        StopButton.Clicked.Add(AIAudioPlayer.Stop);
        playNextButton.Clicked.Add(AIAudioPlayer.PlayNext);
        playPrevButton.Clicked.Add(AIAudioPlayer.PlayPrevious);
        freeButton.Clicked.Add(AIAudioPlayer.Free);
        playWithIndexButton.Clicked.Add(() => WithNumber<int>(inputField.Value, AIAudioPlayer.PlayWithIndex));
        getDurationButton.Clicked.Add(() => LogError("duration = " + AIAudioPlayer.GetDuration()));
        getCurrTimeButton.Clicked.Add(() => LogError("GetCurrentTimePlayed = " + AIAudioPlayer.GetCurrentTimePlayed()));
        getCurrIndexButton.Clicked.Add(() => LogError("GetCurrentIndex = " + AIAudioPlayer.GetCurrentIndex()));
        isPlayingButton.Clicked.Add(() => LogError("IsPlaying = " + AIAudioPlayer.IsPlaying()));
        backButton.Clicked.Add(CSceneManager.BackScene);
    }
}
