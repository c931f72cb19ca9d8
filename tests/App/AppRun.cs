using ContentBuild;
using CSAdapter;
using SampleService;
using StageEngine;
using StgComm;
using StgUtils;
using Tests.Web;
using Xunit;

namespace Tests.App;

/// <summary>The whole app with its real content, played by taps on what the screen shows.</summary>
sealed class AppRun : IDisposable
{
    static readonly Lazy<string> content = new(() =>
    {
        var shop = new Workshop(Paths.FindRoot());
        shop.Build(false);
        return shop.Output;
    });

    public readonly AppWorld World = new();
    public LocalService Service => World.Service;
    public List<string> Errors => World.Stage.Errors;

    /// <param name="packaged">Another folder in place of the built content.</param>
    public AppRun(string packaged = null) => Begin(packaged);

    public static string Content => content.Value;

    void Begin(string packaged)
    {
        Platform.PackagedFolder = packaged ?? content.Value;
        CommParameterAdapter.LocalService = Service.Address;
        Service.AddFolder("samples", content.Value + "/samples");
        Service.AddFolder("adverts", content.Value + "/adverts");
    }

    /// <summary>As if the program had been closed; the files stay.</summary>
    public void Restart(string packaged = null)
    {
        World.Start();
        Begin(packaged);
    }

    /// <summary>At the menu, with somebody signed in.</summary>
    public AppRun SignedIn(string zone = null)
    {
        ToMenu();
        CSAppScripts.SignIn.Send("13900000001", "1234", null, zone);
        World.Until(() => UserHelper.Instance.isLogin);
        Frames(5);
        return this;
    }

    public void Launch() => CSceneManager.OpenScene("AppLaunchScene");

    public AppRun ToMenu()
    {
        Launch();
        WaitFor("小游戏");
        return this;
    }

    /// <summary>Frames until a text stands on the screen.</summary>
    public void WaitFor(string text)
    {
        for (int frame = 0; Find(text) == null; frame++)
        {
            Assert.True(
                frame < 1500,
                $"'{text}' never came. The screen says: "
                    + $"{string.Join(" | ", SceneObject.FindComponents<Text>().Select(t => t.Value))}\n"
                    + $"{string.Join('\n', Errors.TakeLast(5).Select(e => e.Split('\n')[0]))}");
            Frames(1);
        }
    }

    public void Frames(int count)
    {
        for (int i = 0; i < count; i++)
        {
            BackgroundWork.Settle();
            World.Stage.Step();
        }
    }

    public static bool Shows(string text) => Find(text) != null;

    static Text Find(string text) => SceneObject.FindComponents<Text>().Find(t => t.Value.Contains(text));

    /// <summary>A finger on the middle of the button with this label, or on the named one; what lies in front of it gets the tap.</summary>
    public void Tap(string label)
    {
        // Whatever is still arriving gets its time. An answer may put a new list in the place of the old one.
        Frames(36);
        Component target = SceneObject.FindComponents<Text>().Find(t => t.Value.Contains(label) && t.Object.GetInParents<Button>() != null);
        if (target == null) target = SceneObject.Find(label)?.Get<Selectable>();
        Assert.True(target != null, $"Nothing says '{label}'.");

        UiRect rect = target.Rect;
        Canvas canvas = target.Object.GetInParents<Canvas>();
        Rect area = rect.LocalRect;
        Vector3 middle = rect.ToWorldPoint(new Vector3(area.x + area.width / 2, area.y + area.height / 2, 0));
        Vector2 point = UiSpace.WorldToScreen(((ISorted)canvas).OnlyCamera, middle);
        Touches.Feed(0, point, TouchPhase.Began);
        World.Stage.Steps(2);
        Touches.Feed(0, point, TouchPhase.Ended);
        World.Stage.Steps(2);
    }

    public void Dispose()
    {
        BackgroundWork.Settle();
        World.Dispose();
    }
}
