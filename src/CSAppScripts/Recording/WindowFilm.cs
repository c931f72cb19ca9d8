using System.Collections;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Hands the finished frames of the window to a film, for as long as one is made.</summary>
sealed class WindowFilm : Component
{
    FilmWriter film;
    ScreenReader reader;
    bool goesOnBehind;
    /// <summary>By another screen. Another window is asked for beside it, so that neither ends the other's pause.</summary>
    bool isCovered;
    /// <summary>The picture that the card is still fetching.</summary>
    (long Number, Color32[] Pixels) asked;

    public string Path { get; private set; }

    public static WindowFilm Begin(FilmWriter film, ScreenReader reader, string path, bool goesOnBehind, Action failed)
    {
        var made = new SceneObject(nameof(WindowFilm)).Add<WindowFilm>();
        KeepAcrossScenes(made.Object);
        (made.film, made.reader, made.Path, made.goesOnBehind) = (film, reader, path, goesOnBehind);
        made.StartRoutine(made.Run(failed));
        return made;
    }

    IEnumerator Run(Action failed)
    {
        while (film is { Error: null })
        {
            yield return Wait.EndOfFrame;
            if (film == null) yield break;
            Collect();
            if (!film.WantsPicture(out long number, out Color32[] pixels)) continue;
            asked = (number, pixels);
            reader.Ask();
        }
        failed();
    }

    void Collect()
    {
        if (asked.Pixels == null) return;
        reader.Take(asked.Pixels);
        SafeEyeCanvas.TakeOff(asked.Pixels);
        film.Add(asked.Number, asked.Pixels);
        asked = default;
    }

    public void Pause() => Cover(true);
    public void Resume() => Cover(false);

    void Cover(bool covered)
    {
        isCovered = covered;
        OnFrame();
    }

    protected override void OnFrame()
    {
        if (isCovered || CMonoMonitor.isBackRun && !goesOnBehind) film?.Pause();
        else film?.Resume();
    }

    public void Finish(Action<string> done)
    {
        if (film == null) return;
        Collect();
        film.Finish(done);
        film = null;
        Destroy(Object);
    }

    public void Abandon()
    {
        film?.Abandon();
        film = null;
        if (this != null) Destroy(Object);
    }

    protected override void OnDestroyed()
    {
        film?.Abandon();
        film = null;
        reader.Dispose();
    }
}
