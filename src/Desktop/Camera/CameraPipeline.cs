/*
 * Offers the camera to the app as a table of named methods that take and return plain objects.
 * Create opens a picture under a new id, and OnPicture then runs for its updates, feeding the film
 * if there is one and telling the app's callbacks. StartCapture and EndCapture bracket a film, and
 * Clear ends both film and picture. These share the fields for the picture, the film and the
 * callbacks. Compose stands apart: it joins finished files in the background and uses none of that
 * state.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

namespace Desktop;

/// <summary>The host's camera: one live picture that the app shows by its id, films of it, and films cut together.</summary>
sealed class CameraPipeline
{
    /// <summary>
    /// Asked of the camera and the film alike, since OnPicture copies pixels from one to the other
    /// without scaling.
    /// </summary>
    const int Width = 1280, Height = 720, Rate = 25;

    /// <summary>To the app 0 means no camera and 1 a refusal.</summary>
    int textureId = 1;
    /// <summary>
    /// Null while no camera is open; playing, changing and clearing then do nothing.
    /// </summary>
    WebCamTexture picture;
    bool isFront;
    FilmWriter film;
    /// <summary>A capture was asked for; it may have no film.</summary>
    bool isCapturing;
    /// <summary>
    /// Stays in place through Clear, whereas the two callbacks below are dropped with the picture.
    /// </summary>
    OnFrameAvailableCallback listener;
    VideoProcessUpdateCallback onUpdate;
    VideoProcessFinishCallback onFinish;

    /// <summary>Joined films stay behind when the program is cut off.</summary>
    public CameraPipeline() => CFile.Delete(Take.JoinedFolder);

    public void AddTo(Dictionary<string, Func<object[], object>> methods)
    {
        methods["videoProcessCreate"] = a => Create((int)a[0] == 1);
        // In milliseconds: 1.5 seconds of film answer 1500. Without a film the answer is 0.
        methods["videoProcessGetCurrentTime"] = _ => (long)((film?.Seconds ?? 0) * 1000);
        // An id from an earlier picture answers 0, as does a call when no picture is open.
        methods["videoProcess_getTex"] = a => picture != null && (int)a[0] == textureId ? textureId : 0;
        Add("videoProcessStart", _ => SetPlaying(true));
        Add("videoProcessResume", _ => SetPlaying(true));
        Add("videoProcessStop", _ => SetPlaying(false));
        Add("videoProcessClear", _ => Clear());
        Add("videoProcessChangeCamera", _ => ChangeCamera());
        Add("videoProcessStartCaptureWithPath", a => StartCapture((string)a[0]));
        Add("videoProcessPauseCapture", _ => film?.Pause());
        Add("videoProcessResumeCapture", _ => film?.Resume());
        Add("videoProcessEndCapture", _ => EndCapture());
        Add("setFrameCallback", a => listener = (OnFrameAvailableCallback)a[0]);
        Add("videoProcess_setUpdateCallback", a => onUpdate = (VideoProcessUpdateCallback)a[0]);
        Add("videoProcess_setFinishCallback", a => onFinish = (VideoProcessFinishCallback)a[0]);
        Add("composeVideo", a => Compose((string)a[0], (AndroidShortVideoCallback)a[1]));

        // Fits methods without a result into the table, whose entries must return something: these
        // answer null.
        void Add(string name, Action<object[]> method) => methods[name] = arguments =>
        {
            method(arguments);
            return null;
        };
    }

    int Create(bool front)
    {
        // Has to come before the id is raised, because Clear forgets the old texture by the
        // current id.
        Clear();
        isFront = front;
        picture = new WebCamTexture(WebCamTexture.NameFacing(isFront), Width, Height, Rate);
        picture.Updated += OnPicture;
        // Raised before use, so the first picture gets 2, clear of the reserved 0 and 1.
        ExternalTexture.Register(++textureId, picture);
        return textureId;
    }

    void SetPlaying(bool isPlaying)
    {
        if (picture == null) return;
        if (isPlaying) picture.Play();
        else picture.Stop();
    }

    void Clear()
    {
        if (picture == null) return;
        // Comes before the callbacks are dropped, as EndCapture takes its copy of onFinish from
        // the field.
        EndCapture();
        picture.Stop();
        ExternalTexture.Forget(textureId);
        (picture, onUpdate, onFinish) = (null, null, null);
    }

    void ChangeCamera()
    {
        if (picture == null) return;
        // Noted before Stop, so that a camera that was standing still does not start with the
        // change.
        bool wasPlaying = picture.IsPlaying;
        isFront = !isFront;
        picture.Stop();
        picture.DeviceName = WebCamTexture.NameFacing(isFront);
        if (wasPlaying) picture.Play();
    }

    void OnPicture()
    {
        // The film decides whether it takes this picture, and supplies the number and the buffer
        // to fill.
        if (film != null && film.WantsPicture(out long number, out Color32[] pixels))
        {
            picture.Pixels.CopyTo(pixels);
            film.Add(number, pixels);
        }
        // The app is told of the picture whether or not a film took it.
        listener?.onFrameAvailable();
        onUpdate?.Invoke(textureId, 0);
    }

    void StartCapture(string path)
    {
        // A film still running is given up without a report to the app.
        film?.Abandon();
        (film, isCapturing) = (null, true);
        // The capture counts as begun even so, and EndCapture will report it as failed.
        if (WebCamTexture.Cameras.Count == 0) return;
        film = FilmWriter.Begin(path, Width, Height, Rate, true, out string refusal);
        if (refusal != null) SystemTipsUI.Toast(refusal);
    }

    void EndCapture()
    {
        // Makes a second end harmless, such as Clear after the app has ended the capture itself.
        if (!isCapturing) return;
        (OnFrameAvailableCallback told, VideoProcessFinishCallback finished, FilmWriter ended) = (listener, onFinish, film);
        // Read before the field is reset. Report works on these copies, so it still reaches the
        // right listeners if it is called after Clear or a new capture has changed the fields.
        float seconds = (float)(film?.Seconds ?? 0);
        if (film == null) Report("No film was begun.");
        else film.Finish(Report);
        (film, isCapturing) = (null, false);

        void Report(string error)
        {
            if (error != null) CLog.E(nameof(CameraPipeline), "The recording failed: " + error);
            told?.onRecordFinish(error == null);
            // Also keeps the code below from a null film, since a missing film arrives here with
            // an error.
            if (error != null) return;
            finished?.Invoke(seconds);
            // Whoever has broken it off deletes it first.
            FrameLoop.Post(() =>
            {
                if (ended.LacksVoice) SystemTipsUI.Toast("没有录到你的声音，看看麦克风接好了吗？");
            });
        }
    }

    /// <summary>The job lists the recording first, then the films that are cut in, with their times in milliseconds.</summary>
    static void Compose(string job, AndroidShortVideoCallback told)
    {
        // The job's milliseconds are divided by 1000 for FilmInsert.
        static FilmInsert Read(JsonNode entry) =>
            new(entry.Text("videoPath"), entry.Number("startTime") / 1000, entry.Number("endTime") / 1000);
        // A file must exist and lie in the data folder or the packaged folder, so a job cannot
        // name files elsewhere.
        static bool IsOurs(FilmInsert entry) => File.Exists(entry.Path)
            && (SafePath.IsInside(Platform.DataFolder, entry.Path) || SafePath.IsInside(Platform.PackagedFolder, entry.Path));

        FilmInsert[] films = [.. JsonReading.Parse(job).At("videoPathArr").Items().Select(Read)];
        // One bad entry refuses the whole job. The empty list needs its own test, because All is
        // true for it.
        if (films.Length == 0 || !films.All(IsOurs))
        {
            told.onComposeFailed("The job names no films, or files that are not the app's.");
            return;
        }
        // A new name for each job keeps two of them from writing to the same file.
        string target = $"{Take.JoinedFolder}/{Guid.NewGuid():N}.mp4";
        BackgroundWork.Run(async () =>
        {
            try
            {
                // The constructor deletes this folder, so it may be missing. Creating one that
                // exists does nothing.
                Directory.CreateDirectory(Path.GetDirectoryName(target));
                await FilmComposer.Compose(films[0].Path, films[1..], target, told.onComposeProgress).ConfigureAwait(false);
                // Called from the background work, not posted to the frame loop as the voice hint
                // above is.
                told.onComposeSuccess(target);
            }
            catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
            {
                // The three kinds of exception named above become a failure message; others pass
                // on to BackgroundWork.
                told.onComposeFailed(e.Message);
            }
        });
    }
}
