// The public names of the engine's core. Each type moves to a file of its own when its body is written.
#pragma warning disable CS0067, CS0169, CS0649, CS0660, CS0661
using System.Collections;

namespace StageEngine;

/// <summary>Anything that can be destroyed: scene objects, components, assets. A destroyed one equals null.</summary>
public abstract class EngineObject
{
    public virtual string Name { get; set; }
    public int Id { get; }
    public static T Copy<T>(T source, Transform parent = null, bool keepWorld = false) where T : EngineObject => throw new NotImplementedException();
    public static void Destroy(EngineObject target, float delay = 0) => throw new NotImplementedException();
    public static void DestroyNow(EngineObject target, bool allowAssets = false) => throw new NotImplementedException();
    public static void KeepAcrossScenes(EngineObject target) => throw new NotImplementedException();
    public static bool operator ==(EngineObject a, EngineObject b) => ReferenceEquals(a, b);
    public static bool operator !=(EngineObject a, EngineObject b) => !(a == b);
    public static implicit operator bool(EngineObject o) => o != null;
}

public static class Alive
{
    /// <summary>For owners held as plain objects: false for null and for destroyed engine objects.</summary>
    public static bool IsAlive(this object o) => o != null && !o.Equals(null);
}

public sealed class SceneObject : EngineObject
{
    public SceneObject(string name = null, params Type[] components) { }
    public Transform Transform { get; }
    /// <summary>The transform as a UI rectangle, or null when it is a plain one.</summary>
    public UiRect Rect => Transform as UiRect;
    public Scene Scene { get; }
    public string Tag { get; set; }
    public int Layer { get; set; }
    public bool Active { get; set; }
    public bool ActiveInScene { get; }
    public T Add<T>() where T : Component => throw new NotImplementedException();
    public Component Add(Type type) => throw new NotImplementedException();
    public T Get<T>() where T : class => throw new NotImplementedException();
    public Component Get(Type type) => throw new NotImplementedException();
    public void GetAll<T>(List<T> into) where T : class => throw new NotImplementedException();
    public T GetOrAdd<T>() where T : Component => throw new NotImplementedException();
    public T GetInChildren<T>(bool inactive = false) where T : class => throw new NotImplementedException();
    public List<T> GetAllInChildren<T>(bool inactive = false) where T : class => throw new NotImplementedException();
    public T GetInParents<T>() where T : class => throw new NotImplementedException();
    /// <summary>Calls a method by name on each component that has it; false when none has.</summary>
    public bool Deliver(string method, object argument = null) => throw new NotImplementedException();
    public static SceneObject Find(string nameOrPath) => throw new NotImplementedException();
    public static SceneObject FindTagged(string tag) => throw new NotImplementedException();
    public static List<SceneObject> FindAllTagged(string tag) => throw new NotImplementedException();
    public static T FindComponent<T>() where T : class => throw new NotImplementedException();
    public static List<T> FindComponents<T>() where T : class => throw new NotImplementedException();
}

public class Transform : Component
{
    public Transform Parent { get; }
    public Transform Root { get; }
    public int ChildCount { get; }
    public Transform Child(int index) => throw new NotImplementedException();
    /// <summary>"a/b/c" below this one, inactive children included; null when missing.</summary>
    public Transform Find(string path) => throw new NotImplementedException();
    public void SetParent(Transform parent, bool keepWorld) => throw new NotImplementedException();
    public bool IsChildOf(Transform other) => throw new NotImplementedException();
    /// <summary>Clamps: anything beyond the end means last.</summary>
    public int SiblingIndex { get; set; }
    public void SetFirst() => throw new NotImplementedException();
    public void SetLast() => throw new NotImplementedException();
    public Vector3 Position { get; set; }
    public Vector3 LocalPosition { get; set; }
    public Vector3 EulerAngles { get; set; }
    public Vector3 LocalEulerAngles { get; set; }
    public Vector3 LocalScale { get; set; }
    public Quaternion Rotation { get; set; }
    public Quaternion LocalRotation { get; set; }
    public Vector3 Forward { get; set; }
    public Vector3 Right { get; }
    public Vector3 Up { get; }
    /// <summary>Row vectors: a local point times this matrix is the world point.</summary>
    public System.Numerics.Matrix4x4 ToWorld => throw new NotImplementedException();
    /// <summary>Grows whenever the world matrix may have changed; lets viewers cache.</summary>
    public int Version { get; }
    public Vector3 ToWorldPoint(Vector3 p) => throw new NotImplementedException();
    public Vector3 ToLocalPoint(Vector3 p) => throw new NotImplementedException();
    public Vector3 ToWorldDirection(Vector3 d) => throw new NotImplementedException();
    public Vector3 ToLocalDirection(Vector3 d) => throw new NotImplementedException();
    public void LookAt(Vector3 target) => throw new NotImplementedException();
    public void Rotate(Vector3 degrees, bool world = false) => throw new NotImplementedException();
    public void Translate(Vector3 distance, bool world = false) => throw new NotImplementedException();
}

public abstract class Component : EngineObject
{
    public SceneObject Object { get; }
    public Transform Transform { get; }
    public UiRect Rect => Transform as UiRect;
    public bool Enabled { get; set; }
    /// <summary>Enabled, and its object active in the scene.</summary>
    public bool IsRunning { get; }
    public T Get<T>() where T : class => Object.Get<T>();

    protected virtual void OnCreated() { }
    protected virtual void OnEnabled() { }
    protected virtual void OnFirstFrame() { }
    protected virtual void OnFixedStep() { }
    protected virtual void OnFrame() { }
    protected virtual void OnLateFrame() { }
    protected virtual void OnDisabled() { }
    protected virtual void OnDestroyed() { }
    protected virtual void OnAppPause(bool paused) { }
    protected virtual void OnAppFocus(bool focused) { }
    protected virtual void OnAppQuit() { }

    /// <summary>Runs at once up to the first wait. Ends when the object is switched off or destroyed.</summary>
    public Routine StartRoutine(IEnumerator steps, string name = null) => throw new NotImplementedException();
    public void StopRoutine(Routine routine) => throw new NotImplementedException();
    public void StopRoutine(IEnumerator steps) => throw new NotImplementedException();
    public void StopRoutines(string name) => throw new NotImplementedException();
    public void StopAllRoutines() => throw new NotImplementedException();
    public void CallLater(Action method, float seconds, float repeat = 0) => throw new NotImplementedException();
    /// <summary>Drops the pending calls of this method, or all of them.</summary>
    public void CancelCalls(Action method = null) => throw new NotImplementedException();
}

public sealed class Routine { public bool IsDone { get; } }

/// <summary>What a routine may yield; null is the next frame. Another routine or a <see cref="SceneLoad"/> works too.</summary>
public static class Wait
{
    public static object NextFrame => null;
    public static object Seconds(float seconds) => throw new NotImplementedException();
    public static object EndOfFrame => throw new NotImplementedException();
    public static object FixedStep => throw new NotImplementedException();
    public static object Until(Func<bool> condition) => throw new NotImplementedException();
}

public static class Time
{
    /// <summary>Game seconds since the start, scaled.</summary>
    public static float Now { get; }
    public static float RealNow { get; }
    public static float Delta { get; }
    public static float RealDelta { get; }
    public static float FixedDelta { get; }
    public static float Scale { get; set; }
    public static int Frame { get; }
    public static int TargetFrameRate { get; set; }
}

public enum LoadMode { Single, Additive }

public readonly struct Scene
{
    public string Name { get; }
    public bool IsValid { get; }
    public bool IsLoaded { get; }
    public List<SceneObject> Roots => throw new NotImplementedException();
}

public sealed class SceneLoad
{
    public float Progress { get; }
    public bool AllowActivation { get; set; }
    public bool IsDone { get; }
    public Scene Scene { get; }
}

public static class Scenes
{
    public static Scene Active { get; set; }
    public static int Count { get; }
    public static Scene At(int index) => throw new NotImplementedException();
    /// <summary>After creation and enabled steps, before first-frame steps.</summary>
    public static event Action<Scene, LoadMode> Loaded;
    /// <summary>Builds a scene's root objects by name; installed by the asset loader.</summary>
    public static Func<string, IReadOnlyList<SceneObject>> Source { get; set; }
    public static void Load(string name, LoadMode mode) => throw new NotImplementedException();
    public static SceneLoad LoadAsync(string name, LoadMode mode) => throw new NotImplementedException();
    public static void Unload(Scene scene) => throw new NotImplementedException();
    public static void UnloadUnusedAssets() => throw new NotImplementedException();
}

public enum PlatformCode { MacEditor = 0, Mac = 1, Windows = 2, WindowsEditor = 7, Phone = 8, Android = 11 }
public enum NetworkKind { None, Carrier, Local }
public enum LogKind { Error, Assert, Warning, Log, Exception }

/// <summary>What the code may ask of the device. The window or a test sets the values.</summary>
public static class Platform
{
    public static PlatformCode Code { get; set; } = PlatformCode.Android;
    public static int ScreenWidth { get; set; } = 1334;
    public static int ScreenHeight { get; set; } = 750;
    /// <summary>1 upright, 2 upside down, 3 landscape left, 4 landscape right, 5 automatic. Setting it turns the device at once.</summary>
    public static int Orientation { get; set; }
    public static Rect SafeArea => new(0, 0, ScreenWidth, ScreenHeight);
    public static float Dpi { get; set; } = 160;
    public static string DeviceModel { get; set; }
    public static string DeviceName { get; set; }
    public static string DeviceId { get; set; }
    public static string SystemText { get; set; }
    public static string AppId { get; set; }
    public static string AppVersion { get; set; }
    public static string ProductName { get; set; }
    /// <summary>Where the app keeps its files ("sandbox").</summary>
    public static string DataFolder { get; set; }
    /// <summary>Files that ship with the program ("streaming assets").</summary>
    public static string PackagedFolder { get; set; }
    public static int MemoryMegabytes { get; set; }
    public static int ProcessorCount { get; set; }
    public static NetworkKind Network { get; set; } = NetworkKind.Local;
    public static bool NeverSleep { get; set; }
    public static bool MultiTouch { get; set; } = true;
    public static event Action LowMemory;
    /// <summary>Text, stack (built only when read) and kind, on the thread that logged.</summary>
    public static event Action<string, Func<string>, LogKind> Logged;
    public static void Log(LogKind kind, string text, Exception exception = null) => throw new NotImplementedException();
    public static void OpenAddress(string url) => throw new NotImplementedException();
    public static void Quit() => throw new NotImplementedException();
}

/// <summary>Small values that outlive the program; kept apart from the player data store.</summary>
public static class Preferences
{
    public static int GetInt(string key, int fallback = 0) => throw new NotImplementedException();
    public static float GetFloat(string key, float fallback = 0) => throw new NotImplementedException();
    public static string GetText(string key, string fallback = "") => throw new NotImplementedException();
    public static void Set(string key, int value) => throw new NotImplementedException();
    public static void Set(string key, float value) => throw new NotImplementedException();
    public static void Set(string key, string value) => throw new NotImplementedException();
    public static bool Has(string key) => throw new NotImplementedException();
    public static void Delete(string key) => throw new NotImplementedException();
    public static void DeleteAll() => throw new NotImplementedException();
    public static void Save() => throw new NotImplementedException();
}

public static class RandomSource
{
    /// <summary>Both ends included.</summary>
    public static float Range(float from, float to) => throw new NotImplementedException();
    /// <summary>The upper end excluded.</summary>
    public static int Range(int from, int to) => throw new NotImplementedException();
    public static void Seed(int seed) => throw new NotImplementedException();
}

public interface IClock
{
    /// <summary>Real seconds since some fixed moment.</summary>
    double Now { get; }
}

/// <summary>The one loop. A window drives it in real time, a test as fast as it can.</summary>
public sealed class FrameLoop
{
    public FrameLoop(IClock clock) { }
    public void RunFrame() => throw new NotImplementedException();
    public void Quit() => throw new NotImplementedException();
    /// <summary>The steps that other areas of the engine hang into the frame, in this order.</summary>
    public event Action Pointer, Tweens, LateUi, Draw, Overlay;
}

/// <summary>A public field or property that templates may set although it is not public, or a method they may bind.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Method)]
public sealed class TemplateFieldAttribute : Attribute;

/// <summary>A sound as an asset: samples from -1 to 1, channels interleaved.</summary>
public sealed class AudioClip : EngineObject
{
    public AudioClip(string name, float[] samples, int channels, int sampleRate) { Name = name; Samples = samples; Channels = channels; SampleRate = sampleRate; }
    public float[] Samples { get; }
    public int Channels { get; }
    public int SampleRate { get; }
    public float Length => Samples.Length / (float)(Channels * SampleRate);
}

/// <summary>Plays one clip at a time through <see cref="AudioOutput.Device"/>.</summary>
public sealed class AudioSource : Component
{
    public AudioClip Clip { get; set; }
    public float Volume { get; set; } = 1;
    public float Pitch { get; set; } = 1;
    public bool Loop { get; set; }
    public bool Mute { get; set; }
    public bool PlayOnEnable { get; set; }
    public float Time { get; set; }
    public bool IsPlaying { get; }
    public void Play() => throw new NotImplementedException();
    public void PlayOnce(AudioClip clip, float volume = 1) => throw new NotImplementedException();
    public void Pause() => throw new NotImplementedException();
    public void Resume() => throw new NotImplementedException();
    public void Stop() => throw new NotImplementedException();
}

/// <summary>Where clips are heard; the mixer of the music engine is put in at start-up.</summary>
public static class AudioOutput { public static IAudioOutput Device { get; set; } }

public interface IAudioOutput { IAudioVoice Play(AudioClip clip, float volume, float pitch, bool loop, float fromSecond); }

public interface IAudioVoice
{
    bool IsPlaying { get; }
    float Time { get; set; }
    float Volume { get; set; }
    float Pitch { get; set; }
    bool Paused { get; set; }
    bool Loop { get; set; }
    void Stop();
}
