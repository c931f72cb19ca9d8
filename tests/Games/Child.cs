using Desktop;
using StageEngine;
using StgUtils;
using Xunit;

namespace Games;

/// <summary>
/// What a child can do: look, tap, drag, wait. Nodes are named by the end of their path, "Buttons/ContinueBtn"; a finger only reaches
/// what is on the screen and not covered.
/// </summary>
public sealed class Child(DesktopApp app)
{
    const float Patience = 20, TapTime = 0.1f, FingertipDelay = 0.05f;
    const float Frame = 1 / 60f;

    /// <summary>Small hands on a large screen often touch it with two fingertips, which are one finger.</summary>
    public bool HasTwoFingertips;
    const int SecondFingertip = 8;

    /// <summary>How often this child has touched the screen.</summary>
    public int Touched { get; private set; }
    /// <summary>Called before each touch.</summary>
    public Action Touching;
    /// <summary>Called between two touches or sounds: when the child begins to wait after one.</summary>
    public Action Between;
    /// <summary>Called once, when the next thing is half way to where the child carries it. The child then begins anew.</summary>
    public Action Carrying;
    bool hasActed;

    /// <summary>Takes the pictures of games in which nothing is touched.</summary>
    public Action<string> Posing;
    public void Pose(string moment) => Posing?.Invoke(moment);

    /// <summary>A sound of the child's has ended, which is a touch without a finger.</summary>
    public void EndSound() => hasActed = true;

    public void Wait(float seconds)
    {
        Rest();
        Pass(seconds);
    }

    void Pass(float seconds)
    {
        for (double end = Time.Now + seconds - Frame / 2; Time.Now < end;) app.RunFrame();
    }

    void Rest()
    {
        if (!hasActed) return;
        hasActed = false;
        Between?.Invoke();
    }

    public void WaitUntil(Func<bool> condition, string what, float atMost = Patience)
    {
        Rest();
        for (double end = Time.Now + atMost; !condition();)
        {
            Assert.True(Time.Now < end, $"After {atMost} seconds there is still no {what}.");
            app.RunFrame();
        }
    }

    // Looking

    /// <summary>The node of that name on the screen, or null. Later ones lie in front.</summary>
    public SceneObject Look(string path)
    {
        string[] names = path.Split('/');
        for (int i = Scenes.Count - 1; i >= 0; i--)
            foreach (SceneObject root in Scenes.At(i).Roots)
                if (Look(root, names) is SceneObject found) return found;
        return null;
    }

    static SceneObject Look(SceneObject node, string[] names)
    {
        if (!node.ActiveInScene) return null;
        for (int i = node.Transform.ChildCount - 1; i >= 0; i--)
            if (Look(node.Transform.Child(i).Object, names) is SceneObject found) return found;
        Transform at = node.Transform;
        for (int i = names.Length - 1; i >= 0; i--, at = at.Parent)
            if (at == null || at.Name != names[i]) return null;
        return node;
    }

    public bool Sees(string path) => Look(path) != null;

    public SceneObject Find(string path)
    {
        SceneObject found = null;
        WaitUntil(() => (found = Look(path)) != null, $"'{path}' on the screen");
        return found;
    }

    public string Read(string path) => Find(path).GetInChildren<Text>().Value;

    // Touching

    public void Tap(string path) => Tap(Find(path));

    /// <summary>A place in a node, in parts of its size from the lower left corner.</summary>
    public void Tap(string path, float x, float y) => Tap(Find(path), new Vector2(x, y));

    public void Tap(SceneObject node) => Tap(node, middle);

    public void Hold(string path, float seconds) => Tap(Find(path), middle, seconds);

    void Tap(SceneObject node, Vector2 part, float seconds = TapTime)
    {
        Vector2 place = Reach(node, part);
        Touches.Feed(0, place, TouchPhase.Began);
        Pass(FingertipDelay);
        FeedSecondFingertip(place, TouchPhase.Began);
        Pass(seconds - FingertipDelay);
        Touches.Feed(0, place, TouchPhase.Ended);
        Pass(FingertipDelay);
        FeedSecondFingertip(place, TouchPhase.Ended);
        Pass(TapTime - FingertipDelay);
        hasActed = true;
    }

    void FeedSecondFingertip(Vector2 first, TouchPhase phase)
    {
        if (HasTwoFingertips) Touches.Feed(SecondFingertip, first + new Vector2(6, 0), phase);
    }

    public void Drag(string path, string target) => Drag(Find(path), PlaceOf(Find(target)));

    /// <summary>Opens the tuner over a paused game, comes back and plays on.</summary>
    public void TuneInThePause(CSGames.LittleGameBase game)
    {
        game.BranchPause();
        StgComm.MainAssetsManager.LittleGame.LoadGo("Common/Prefabs/Tuner/PelloranTunerScene", game.Transform.Parent);
        Wait(0.5f);
        SceneObject.FindComponent<com.quorble.Tuner.TunerScene>().onBackClick();
        Wait(0.1f);
        game.BranchPlay();
    }

    /// <summary>The same with the tuner that is a screen of its own and covers the game's. The game waits for the child's own hand.</summary>
    public void TuneUnderCover(CSGames.LittleGameBase game, float seconds = 6)
    {
        var host = SceneObject.FindComponent<CSGames.GameHost>();
        host.OnPlayPause();
        Cover(game, "KalimbaTunerScene", seconds);
        Wait(0.1f);
        Assert.True(game.IsPaused, "The game goes on although the child had paused it.");
        host.onPlayCtrlClick();
    }

    /// <summary>Nobody has paused it.</summary>
    public void Cover(Component covered, string screen = "MetronomeScene", float seconds = 0.5f, Action meanwhile = null)
    {
        StgComm.CSceneManager.Open(screen);
        WaitUntil(() => !covered.Object.ActiveInScene, screen);
        meanwhile?.Invoke();
        Wait(seconds);
        StgComm.CSceneManager.BackScene();
    }

    /// <summary>As a lesson does it: whatever still speaks is cut off after the game has paused.</summary>
    /// <param name="look">At the end of the pause.</param>
    public void Pause(CSGames.LittleGameBase game, float seconds = 0.5f, Action look = null)
    {
        game.BranchPause();
        StgComm.AudioManager.Instance.StopMp3();
        Wait(seconds);
        look?.Invoke();
        game.BranchPlay();
    }

    /// <summary>Presses a key that only developers have: first as a child does, to whom it does nothing.</summary>
    /// <param name="check">Gets whether the key is to have worked.</param>
    public void PressDevelopersKey(string key, Action<bool> check)
    {
        bool wasDebug = AppConfig.isDebug;
        foreach (bool isDebug in (bool[])[false, true])
        {
            AppConfig.isDebug = isDebug;
            Keys.Feed(key, true);
            Keys.Feed(key, false);
            Wait(0.1f);
            AppConfig.isDebug = wasDebug;
            check(isDebug);
        }
    }

    /// <summary>On to the next question, by the panel that shows the result of this one.</summary>
    public void GoOn() => GoOn("Next");

    /// <param name="button">"Continue" after the last one.</param>
    public void GoOn(string button)
    {
        SceneObject next = Find("LessonCompleteNewPanel2/View/" + button);
        // The panel is still on its way.
        Wait(0.5f);
        Assert.False(IsBelowToast(next), "A message hides the way on.");
        Tap(next);
    }

    static bool IsBelowToast(SceneObject node)
    {
        Transform toasts = StgUtils.SystemTipsUI.GetInstance().root.Find("toastParent");
        return Enumerable.Range(0, toasts.ChildCount)
            .Select(i => toasts.Child(i).Object)
            .Any(toast => toast.Active && BoxOf(toast).Overlaps(BoxOf(node)));
    }

    /// <param name="to">On the screen, from its lower left corner.</param>
    public void Drag(SceneObject node, Vector2 to, float seconds = 0.3f) => Drag(Grasp(node, to), [to], seconds);

    Vector2 Grasp(SceneObject node, Vector2 to)
    {
        Vector2 from = Reach(node);
        if (Carrying is not { } stumble) return from;
        Carrying = null;
        Touches.Feed(0, from, TouchPhase.Began);
        app.RunFrame();
        Touches.Feed(0, (from + to) / 2, TouchPhase.Moved);
        Pass(TapTime);
        stumble();
        return Reach(node);
    }

    /// <summary>Out of a list that scrolls sideways: first straight up, then to the target.</summary>
    public void Carry(string path, string target)
    {
        Vector2 to = PlaceOf(Find(target)), from = Reach(Find(path));
        Drag(from, [from + new Vector2(0, 60), to], 0.2f);
    }

    void Drag(Vector2 from, Vector2[] way, float secondsEach)
    {
        Feed(from, TouchPhase.Began);
        app.RunFrame();
        int steps = Math.Max(2, (int)(secondsEach / Frame));
        foreach (Vector2 to in way)
        {
            for (int i = 1; i <= steps; i++)
            {
                Feed(from + (to - from) * ((float)i / steps), TouchPhase.Moved);
                app.RunFrame();
            }
            from = to;
        }
        Feed(from, TouchPhase.Ended);
        Pass(TapTime);
        hasActed = true;

        void Feed(Vector2 place, TouchPhase phase)
        {
            Touches.Feed(0, place, phase);
            FeedSecondFingertip(place, phase);
        }
    }

    /// <summary>The middle of a node on the screen.</summary>
    public static Vector2 PlaceOf(SceneObject node) => PlaceOf(node, middle);

    static readonly Vector2 middle = new(0.5f, 0.5f);

    static Vector2 PlaceOf(SceneObject node, Vector2 part)
    {
        Rect box = node.Rect?.LocalRect ?? default;
        Vector3 place = node.Transform.ToWorldPoint(new Vector3(box.x + part.x * box.width, box.y + part.y * box.height, 0));
        Canvas canvas = node.GetInParents<Canvas>();
        return UiSpace.WorldToScreen(canvas == null ? Camera.Main : ((ISorted)canvas).OnlyCamera, place);
    }

    public static Rect BoxOf(SceneObject node)
    {
        Vector2 low = PlaceOf(node, Vector2.zero), high = PlaceOf(node, Vector2.one);
        return new(low.x, low.y, high.x - low.x, high.y - low.y);
    }

    Vector2 Reach(SceneObject node) => Reach(node, middle);

    Vector2 Reach(SceneObject node, Vector2 part)
    {
        Touching?.Invoke();
        Touched++;
        Vector2 place = PlaceOf(node, part);
        Assert.True(
            place.x > 0 && place.y > 0 && place.x < Platform.ScreenWidth && place.y < Platform.ScreenHeight,
            $"'{node.Name}' lies outside the screen, at {place}.");
        List<PointerHit> hits = [];
        PointerDispatcher.Current.CastAll(place, hits);
        if (hits.Count > 0 && !hits[0].Object.Transform.IsChildOf(node.Transform) && !node.Transform.IsChildOf(hits[0].Object.Transform))
            Assert.Fail($"'{node.Name}' can't be touched: '{hits[0].Object.Name}' lies over it.");
        return place;
    }
}
