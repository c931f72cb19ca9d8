using SDL;
using StageEngine;
using static SDL.SDL3;

namespace Desktop;

/// <summary>The cameras that the system knows. Nothing is started before somebody asks for them.</summary>
sealed unsafe class SdlCamera : ICameraDevice
{
    /// <summary>Names of cameras that come after all others: they look away, see by infrared, or are none at all.</summary>
    static readonly string[] lastNames = ["Rear", "IR ", "Virtual"];

    static bool isStarted;
    static int openStreams;

    /// <summary>
    /// Another program has them, or they were unplugged. The library shows black pictures in their place, and finds them again only
    /// when it starts anew.
    /// </summary>
    public static HashSet<SDL_CameraID> Lost { get; } = [];

    public IReadOnlyList<CameraFacts> Cameras => [.. Ids().Select(FactsOf)];

    /// <summary>As they were found, which the library's list does not keep.</summary>
    static SDL_CameraID[] Ids()
    {
        if (!isStarted) isStarted = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA);
        if (!isStarted) return [];
        int count;
        SDL_CameraID* ids = SDL_GetCameras(&count);
        SDL_CameraID[] all = ids == null ? [] : new ReadOnlySpan<SDL_CameraID>(ids, count).ToArray();
        SDL_free(ids);
        if (all.Length == 0) End();
        return [.. all.OrderBy(id => (Array.FindIndex(lastNames, (SDL_GetCameraName(id) ?? "").Contains), id))];
    }

    /// <summary>The next question begins anew. A stream's thread still reads.</summary>
    static void End()
    {
        if (openStreams > 0) return;
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA);
        isStarted = false;
        Lost.Clear();
    }

    static CameraFacts FactsOf(SDL_CameraID id)
    {
        int count;
        SDL_CameraSpec** formats = SDL_GetCameraSupportedFormats(id, &count);
        List<CameraMode> modes = [];
        for (int i = 0; formats != null && i < count; i++)
        {
            int rate = formats[i]->framerate_numerator / Math.Max(1, formats[i]->framerate_denominator);
            modes.Add(new CameraMode(formats[i]->width, formats[i]->height, Math.Max(1, rate)));
        }
        SDL_free(formats);
        // Few of a desktop's cameras say where they look. The first one looks at the user, the next perhaps at the desk.
        bool isFront = SDL_GetCameraPosition(id) switch
        {
            SDL_CameraPosition.SDL_CAMERA_POSITION_FRONT_FACING => true,
            SDL_CameraPosition.SDL_CAMERA_POSITION_BACK_FACING => false,
            _ => id == Ids().FirstOrDefault(),
        };
        return new CameraFacts(SDL_GetCameraName(id), isFront, [.. modes.Distinct()]);
    }

    public ICameraStream Open(string name, CameraMode mode)
    {
        SDL_CameraID id = Array.Find(Ids(), known => name == null || SDL_GetCameraName(known) == name);
        if (id == 0) return null;
        // In a size of the camera's own: any other would be squeezed, not cut.
        CameraMode own = FactsOf(id).Modes.DefaultIfEmpty(mode)
            .MinBy(known =>
                (known.Rate < mode.Rate / 2, Math.Abs(known.Width * known.Height - mode.Width * mode.Height),
                    Math.Abs(known.Rate - mode.Rate)));
        SDL_CameraSpec wanted = new()
        {
            format = SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888,
            colorspace = SDL_Colorspace.SDL_COLORSPACE_SRGB,
            width = own.Width,
            height = own.Height,
            framerate_numerator = own.Rate,
            framerate_denominator = 1,
        };
        SDL_Camera* camera = SDL_OpenCamera(id, &wanted);
        if (camera != null) return new Pictures(id, camera, mode);
        Platform.Log(LogKind.Warning, $"The camera can't be used: {SDL_GetError()}");
        return null;
    }

    /// <summary>Cuts and turns the pictures on a thread of its own.</summary>
    sealed class Pictures : ICameraStream
    {
        const int RestMilliseconds = 4;

        readonly SDL_CameraID id;
        readonly SDL_Camera* camera;
        readonly CameraMode mode;
        readonly Thread thread;
        readonly Lock handing = new();
        Color32[] drawn, ready;
        bool isFresh;
        volatile bool isClosed;

        public Pictures(SDL_CameraID id, SDL_Camera* camera, CameraMode mode)
        {
            openStreams++;
            this.id = id;
            this.camera = camera;
            this.mode = mode;
            (drawn, ready) = (new Color32[mode.Width * mode.Height], new Color32[mode.Width * mode.Height]);
            thread = new Thread(Fetch) { IsBackground = true, Name = "Camera" };
            thread.Start();
        }

        void Fetch()
        {
            while (!isClosed)
            {
                SDL_Surface* frame = SDL_AcquireCameraFrame(camera, null);
                if (frame == null)
                {
                    Thread.Sleep(RestMilliseconds);
                    continue;
                }
                Cut(frame);
                SDL_ReleaseCameraFrame(camera, frame);
                lock (handing) (ready, drawn, isFresh) = (drawn, ready, true);
            }
        }

        void Cut(SDL_Surface* frame)
        {
            float step = MathF.Min(frame->w / (float)mode.Width, frame->h / (float)mode.Height);
            float left = (frame->w - step * mode.Width) / 2, top = (frame->h - step * mode.Height) / 2;
            for (int y = 0; y < mode.Height; y++)
            {
                var from = (Color32*)(frame->pixels + (int)(top + (mode.Height - 1 - y) * step) * frame->pitch);
                Span<Color32> row = drawn.AsSpan(y * mode.Width, mode.Width);
                for (int x = 0; x < row.Length; x++)
                {
                    Color32 pixel = from[(int)(left + x * step)];
                    row[x] = new Color32(pixel.r, pixel.g, pixel.b);
                }
            }
        }

        public Color32[] Next(Color32[] free)
        {
            lock (handing)
            {
                if (!isFresh || Lost.Contains(id)) return null;
                (free, ready, isFresh) = (ready, free, false);
                return free;
            }
        }

        public void Dispose()
        {
            if (isClosed) return;
            isClosed = true;
            thread.Join();
            SDL_CloseCamera(camera);
            openStreams--;
            if (Lost.Count > 0) End();
        }
    }
}
