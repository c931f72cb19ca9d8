/*
 * Drives CSceneManager through a stack of named screens and checks the current name, parameters,
 * open events and leftover objects after each move. The builder given to MainAssetsManager makes
 * the screens out of prototypes, so it is set before the first one is opened. Requests take effect
 * while the stage steps, so Steps has to run between a request and the asserts about it.
 */
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.Web;

[Collection("stage")]
public sealed class SceneStackTests
{
    [Fact]
    public void Screens_cover_each_other_and_come_back_with_their_parameters()
    {
        using StageFixture stage = new();
        MainAssetsManager.LittleGame.onFindSceneEvent = name =>
            name == "Missing"
                ? null
                : () =>
                [
                    SceneObject.NewPrototype(name + "Root"),
                    SceneObject.NewPrototype("SafeEyeCanvas"),
                    SceneObject.NewPrototype("EventSystem", typeof(PointerDispatcher))
                ];
        CSceneManager.Init();
        var opens = new List<string>();
        CSceneManager.onOpenSceneEvent = (state, name, _) => opens.Add(state + name);
        void Open(string name, string parameters)
        {
            CSceneManager.Open(name, parameters);
            stage.Steps(3);
        }

        CSceneManager.OpenScene("MainUIScene");
        stage.Steps(3);
        // The later a wins and c, having no value, is not stored: two entries remain, and asking
        // for c gives the fallback that was passed in.
        Open("A", "a=1&b=2&c&a=3");
        Assert.Equal(
            ("3", "2", "none", 2),
            (
                CSceneManager.GetStrParams("a"),
                CSceneManager.GetStrParams("b"),
                CSceneManager.GetStrParams("c", "none"),
                CSceneManager.currentParamsDict.Count));
        Assert.Null(SceneObject.Find("MainUISceneRoot"));

        // A second request in the same moment is dropped, a screen that cannot be built changes nothing.
        CSceneManager.Open("LoadResourceScene", "a=loading");
        Open("B", "a=dropped");
        Assert.Equal("LoadResourceScene", CSceneManager.GetCurrentScene().Name);
        stage.ExpectsErrors = true;
        Open("Missing", "a=missing");
        stage.ExpectsErrors = false;
        Assert.Equal("loading", CSceneManager.GetStrParams("a"));
        Assert.NotNull(SceneObject.Find("LoadResourceSceneRoot"));

        Open("BITPlayer", "a=player");
        Open("BITPlayer", "a=again");
        // Opening the screen that is already on top reports 2 and then 1 again. It adds no level,
        // since the single BackScene below still reaches A.
        Assert.Equal(["1BITPlayer", "2BITPlayer", "1BITPlayer"], opens[^3..]);
        // Each built screen brings its own EventSystem, but only one dispatcher may be left.
        Assert.Single(SceneObject.FindComponents<PointerDispatcher>());

        // The loading screen goes with what it opened.
        CSceneManager.BackScene();
        stage.Steps(2);
        Assert.Equal(("A", "3"), (CSceneManager.GetCurrentScene().Name, CSceneManager.GetStrParams("a")));
        Assert.NotNull(SceneObject.Find("ARoot"));
        Assert.Null(SceneObject.Find("SafeEyeCanvas"));

        CSceneManager.BackScene();
        CSceneManager.BackScene();
        stage.Steps(2);
        Assert.Equal("MainUIScene", CSceneManager.GetCurrentScene().Name);
        Assert.Equal(1, Scenes.Count);
    }
}
