/*
 * Plays through a newcomer's first visit in a real window and in real time: trial account, tools,
 * touches, one game to its result, then a lesson with film. A Child finds and taps things as a
 * user would, while two helpers push SDL events to test the wheel and the ways a touch is
 * reported. Without --fast the waits cost real seconds, so slow steps have limits of 30 or 60.
 */
using CSAppScripts;
using CSGames;
using Desktop;
using Games;
using SDL;
using StageEngine;
using StgComm;
using Xunit;

namespace DesktopTests;

/// <summary>Needs a display and a process of its own, so it runs only with TEST_SHARD=window: the last step of ./test.</summary>
[Collection("stage")]
public sealed class RealWindowTests
{
    const int Puzzle = 44;

    [Fact]
    public void A_newcomer_plays_a_game_to_its_result_and_opens_a_lesson_in_real_time()
    {
        string folder = Directory.CreateTempSubdirectory("newcomer").FullName;
        try
        {
            using DesktopApp app = new(Options.Read(["--data", folder]));
            var child = new Child(app);
            app.Open();
            child.Find("View/Guest");
            child.Wait(1);
            child.Tap("View/Guest");
            child.WaitUntil(() => UserHelper.Instance.isLogin, "trial account");
            TurnTheWheelOverTheTools(child);
            TouchTheScreen(child);

            GameCatalog.Open(Puzzle);
            child.WaitUntil(() => SceneObject.FindComponent<LittleGameBase>() is { IsRunning: true }, "game", 60);
            child.Wait(1);
            ExchangePuzzle.PutTogether(child, 3);
            child.Find("LessonCompleteNewPanel2/View/Continue");
            child.Wait(2);
            // Playing to the result must send the score once, neither lost nor doubled.
            Assert.Single(app.Service.Journal.For("play_score"));
            child.Tap("LessonCompleteNewPanel2/View/Continue");
            child.WaitUntil(() => Classroom.MenuIsInFront, "menu");

            child.Wait(1);
            child.Tap("Left/Hero");
            child.WaitUntil(() => SceneObject.FindComponent<BITPlayer>() != null, "lesson", 60);
            // A busy machine needs a while to decode its first picture.
            child.WaitUntil(() => Drawing.TakePicture().GetPixels().Distinct().Count() > 500, "the lesson's film on the screen", 30);
            Assert.False(app.HasFailed);
        }
        finally { Directory.Delete(folder, true); }
    }

    /// <summary>
    /// Scrolls by two notches over the tools and expects the row to move left by 150 to 300.
    /// </summary>
    static unsafe void TurnTheWheelOverTheTools(Child child)
    {
        child.Wait(1);
        SceneObject tools = child.Find("ToolRow/Tools");
        float before = tools.Rect.AnchoredPosition.x;
        Vector2 place = Child.PlaceOf(tools.Transform.Parent.Object);
        float scale = Drawing.Area.width / Platform.ScreenWidth;
        SDL_Event turn = new() { wheel = new() { type = SDL_EventType.SDL_EVENT_MOUSE_WHEEL, y = -2 } };
        (turn.wheel.mouse_x, turn.wheel.mouse_y) = (place.x * scale, (Platform.ScreenHeight - place.y) * scale);
        SDL3.SDL_PushEvent(&turn);
        child.Wait(0.5f);
        Assert.InRange(before - tools.Rect.AnchoredPosition.x, 150, 300);
    }

    /// <summary>As SDL tells of them: a finger by itself and as a mouse, a pen as a mouse and as a finger, and a mouse.</summary>
    static unsafe void TouchTheScreen(Child child)
    {
        SDL_Event finger = Finger((SDL_TouchID)3), fingerAsMouse = Button(SDL3.SDL_TOUCH_MOUSEID);
        SDL_Event pen = Button(SDL3.SDL_PEN_MOUSEID), penAsFinger = Finger(SDL3.SDL_PEN_TOUCHID);
        // Each row is one touch with its reports in the order they are pushed. Down is played for
        // the whole row before up.
        foreach (SDL_Event[] told in (SDL_Event[][])[[fingerAsMouse, finger], [pen, penAsFinger], [Button((SDL_MouseID)1)]])
            foreach (bool isDown in (bool[])[true, false])
            {
                foreach (SDL_Event one in told)
                {
                    // A foreach variable can be neither changed nor have its address taken, and
                    // the copy leaves the template as a down event for the next round.
                    SDL_Event e = one;
                    // Read before the type is overwritten below; afterwards an up event would no
                    // longer pass as a finger.
                    bool isFinger = e.Type == SDL_EventType.SDL_EVENT_FINGER_DOWN;
                    if (!isFinger) e.button.down = isDown;
                    if (!isDown) e.type = (uint)(isFinger ? SDL_EventType.SDL_EVENT_FINGER_UP : SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP);
                    SDL3.SDL_PushEvent(&e);
                }
                child.Wait(0.01f);
                // Two reports of one touch must count as one. The count is 1 after the up as well,
                // so the wait is kept short enough to still see the touch that ended.
                Assert.Equal(1, Touches.Count);
            }
    }

    /// <summary>
    /// SDL_Event is a union, so setting tfinger sets the common type too. A finger's x is a share
    /// of the window, a button's is in window units.
    /// </summary>
    static SDL_Event Finger(SDL_TouchID from) => new()
    {
        tfinger = new() { type = SDL_EventType.SDL_EVENT_FINGER_DOWN, touchID = from, fingerID = (SDL_FingerID)1, x = 0.5f },
    };

    static SDL_Event Button(SDL_MouseID from) => new()
    {
        button = new() { type = SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, which = from, button = 1, x = 50 },
    };
}
