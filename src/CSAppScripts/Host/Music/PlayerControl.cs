/*
 * Plays a JSON list of songs, or a single address, through one AudioSource. Begin unloads the old
 * song, then sends a web address through Fetch and its stored file, or a packaged path straight to
 * Read, which loads and starts the clip. Status changes reach the listener through Tell. The
 * counter lastLoad rises with every unloading, which exposes clips that arrive too late. OnFrame
 * notices the end of a song and chooses what follows.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>The playlist player behind <see cref="AIAudioPlayer"/>. It plays on across screens; times are whole seconds.</summary>
public sealed class PlayerControl : StgSingleton<PlayerControl>
{
    /// <summary>What follows when a song has ended.</summary>
    public enum PlayType { ListLoop, SingleLoop, Shuffle, ListOnce }

    /// <summary>
    /// Listeners receive these as numbers, 0 for Stopped to 3 for Paused, so the order matters.
    /// </summary>
    public enum Status { Stopped, Loading, Playing, Paused }

    public const int NoSuchSong = 1, NotFetched = 2, NotASound = 3;

    /// <summary>Its address is one of the web, or a path below the packaged files.</summary>
    sealed record Song(int Id, string Url);

    List<Song> songs = [];
    PlayerEventListener listener;
    AudioSource source;
    WebCall fetching;
    PlayType playType;
    Status status;
    /// <summary>
    /// Survives stop, so that play can begin the same song again; setList clears it. It need not
    /// come from the list.
    /// </summary>
    Song current;
    int index, lastLoad;

    public static PlayerControl getInstance() => Instance;

    protected override void OnCreated() => source = Object.Add<AudioSource>();

    public void create(string listJson) => setList(listJson);
    public void setCallback(PlayerEventListener callback) => listener = callback;
    /// <summary>
    /// The number is the position in PlayType: 0 ListLoop, 1 SingleLoop, 2 Shuffle, 3 ListOnce.
    /// </summary>
    public void setPlayType(int type) => playType = (PlayType)type;

    public void setList(string listJson)
    {
        stop();
        songs = [.. JsonReading.Parse(listJson).Items().Select(song => new Song(song.Int("id"), song.Text("url")))];
        (index, current) = (0, null);
    }

    public void play()
    {
        // A stopped song begins anew from its start. Paused without a clip means the pause came
        // during loading; going back to Loading lets Read start the clip when it arrives.
        if (status == Status.Stopped && current != null) Begin(current);
        else if (status == Status.Stopped) playWithIndex(index);
        else if (status == Status.Paused && source.Clip == null) Tell(Status.Loading);
        else if (status == Status.Paused)
        {
            source.Resume();
            Tell(Status.Playing);
        }
    }

    public void pause()
    {
        if (status == Status.Stopped) return;
        source.Pause();
        Tell(Status.Paused);
    }

    public void stop()
    {
        Unload();
        Tell(Status.Stopped);
    }

    public void free() => setList("");

    public void seek(int seconds)
    {
        if (source.Clip != null) source.Time = Math.Clamp(seconds, 0, source.Clip.Length);
    }

    /// <summary>
    /// The index keeps its place, and since the song is not from the list, its end does not lead on
    /// to the next one.
    /// </summary>
    public void playWithUrl(string url) => Begin(new Song(0, url ?? ""));
    public void playNext() => Skip(1);
    public void playPrevious() => Skip(-1);

    public void playWithIndex(int wanted)
    {
        if (wanted < 0 || wanted >= songs.Count)
        {
            listener?.OnErrorCallback(NoSuchSong, $"The list has no song {wanted}.");
            return;
        }
        // Set before Begin, whose reports may lead the listener to ask for the index.
        index = wanted;
        Begin(songs[index]);
        listener?.OnIndexChangedCallback(index);
    }

    public int getCurrentIndex() => index;
    public int getCurrentId() => current?.Id ?? 0;
    /// <summary>Also while the song is on its way: who wants silence must stop it.</summary>
    public bool isPlaying() => status is Status.Loading or Status.Playing;
    public int getDuration() => source.Clip == null ? 0 : (int)source.Clip.Length;
    public int getCurrentTimePlayed() => source.Clip == null ? 0 : (int)source.Time;

    void Skip(int step)
    {
        if (playType == PlayType.Shuffle && songs.Count > 1) step = RandomSource.Range(1, songs.Count);
        // Adding the count keeps the sum from going negative: in a list of 3, one step back from 0
        // gives (0 - 1 + 3) % 3 = 2. An empty list asks for song 0, which reports NoSuchSong.
        playWithIndex(songs.Count == 0 ? 0 : (index + step + songs.Count) % songs.Count);
    }

    void Unload()
    {
        // Makes a load still under way out of date, as Read compares this number when its clip
        // arrives.
        lastLoad++;
        fetching?.Abort();
        source.Stop();
        (fetching, source.Clip) = (null, null);
    }

    void Begin(Song song)
    {
        Unload();
        current = song;
        if (WebCall.IsWebAddress(song.Url)) Fetch(song.Url);
        else if (SafePath.TryIn(Platform.PackagedFolder, song.Url, out SafePath file)) Read(file);
        else
        {
            Fail(NotFetched, $"'{song.Url}' is no song's address.");
            return;
        }
        Tell(Status.Loading);
    }

    void Fetch(string url)
    {
        // The name comes from a hash of the address, so a song fetched once is found on disk the
        // next time.
        string file = $"{Platform.DataFolder}/audios/music-{CString.GetMD5(url)}";
        if (WebStore.Has(url, file)) Read(file, isKept: true);
        else fetching = WebStore.Fetch(url, file, (isHere, error) =>
        {
            if (isHere) Read(file, isKept: true);
            else Fail(NotFetched, "This song could not be fetched: " + error);
        });
    }

    void Read(string file, bool isKept = false)
    {
        int load = lastLoad;
        SoundClips.Load(file, (clip, error) =>
        {
            // An error page in place of the song must not stay for ever.
            if (clip == null && isKept) CFile.DeleteFile(file, null);
            // If load 7 is under way and another song begins, lastLoad is 8 and the clip of 7 is
            // ignored. A bad stored file is deleted before this test, so it goes even if nobody
            // waits for it now.
            if (load != lastLoad) return;
            if (clip == null)
            {
                Fail(NotASound, error);
                return;
            }
            source.Clip = clip;
            source.Play();
            // A pause during loading is honoured here: the clip is started and paused at once,
            // which gives play something to resume.
            if (status == Status.Paused) source.Pause();
            else Tell(Status.Playing);
        });
    }

    void Fail(int code, string reason)
    {
        // Stopping comes first, so a listener that starts another song on hearing the error is not
        // cut off afterwards.
        stop();
        listener?.OnErrorCallback(code, reason);
    }

    protected override void OnFrame()
    {
        // Playing status with a silent source means the song has run out; a pause does not count,
        // as its status differs.
        if (status != Status.Playing || source.IsPlaying) return;
        // Judged before the listener is called, which may change list and index. The comparison is
        // by reference because records compare by value, and an equal song from elsewhere would
        // pass as listed.
        bool isListed = index < songs.Count && ReferenceEquals(songs[index], current);
        // The stop below unloads once and so adds one. If lastLoad goes from 4 to 5 and the
        // listener begins a song, it stands at 6 and the automatic choice is left out.
        int stopped = lastLoad + 1;
        stop();
        listener?.OnCompletionCallback();
        // The listener may have chosen what comes next.
        if (lastLoad != stopped) return;

        // In a list of 3, ListOnce goes on after songs 0 and 1 and ends after 2, where ListLoop
        // wraps round to 0.
        if (playType == PlayType.SingleLoop) Begin(current);
        else if (isListed && (playType != PlayType.ListOnce || index + 1 < songs.Count)) playNext();
    }

    /// <summary>
    /// An unchanged status is not reported. The new one is stored before the call, so a listener
    /// that asks isPlaying gets the current answer.
    /// </summary>
    void Tell(Status now)
    {
        if (status == now) return;
        status = now;
        listener?.OnStateChangedCallback((int)now);
    }
}
