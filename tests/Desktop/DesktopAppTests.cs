/*
 * Runs the whole DesktopApp without a window, on a temporary data folder that is deleted
 * afterwards. One test lets Run play a file of taps; others call Open and then move the app on
 * through a Child, which waits for conditions. They check taps and pictures, the service calls of
 * an edition, a full disk, the rights of new folders and the command line.
 */
using CSAppScripts;
using Desktop;
using Games;
using Microsoft.Data.Sqlite;
using SampleService;
using StageEngine;
using Xunit;

namespace DesktopTests;

/// <summary>
/// The engine keeps time, screen and scene objects in statics, so the shared collection keeps these
/// tests from running beside the others in it.
/// </summary>
[Collection("stage")]
public class DesktopAppTests
{
    sealed class Listener : Component, IPointerDown, IPointerUp
    {
        public readonly List<string> Heard = [];
        public void OnPointerDown(PointerEvent e) => Heard.Add($"down {e.Position.x} {e.Position.y} at {Time.Now:F2}");
        public void OnPointerUp(PointerEvent e) => Heard.Add($"up at {Time.Now:F2}");
        /// <summary>
        /// This error on quitting is why the run is expected to return 1.
        /// </summary>
        protected override void OnAppQuit() => throw new InvalidOperationException("on purpose");
    }

    [Fact]
    public void A_run_without_a_window_taps_takes_pictures_and_ends()
    {
        string folder = Directory.CreateTempSubdirectory("app").FullName;
        try
        {
            // The pictures folder is not made here, so the shot succeeds only if the app makes it.
            string taps = Path.Combine(folder, "taps.txt"), shot = Path.Combine(folder, "pictures", "end.png");
            File.WriteAllText(taps, "# a tap in the middle\n0.5 667 300 down\n\n0.75 667 300 up\n");
            Listener listener = null;
            using DesktopApp app = new(Options.Read(["--fast", "--seconds", "1", "--taps", taps, "--shot", "0.9", shot, "--data", folder]));
            int exit = app.Run(() =>
            {
                new SceneObject("Events", typeof(PointerDispatcher));
                new SceneObject("Camera").Add<Camera>().Background = Color.green;
                SceneObject canvas = new("Canvas", typeof(UiRect), typeof(Canvas), typeof(PointerCaster), typeof(Image));
                // The clear image covers the canvas but lets the camera's green through, which the
                // first pixel is checked for below.
                canvas.Get<Image>().Color = Color.clear;
                listener = canvas.Add<Listener>();
            });

            // The file counts y from the top and the event from the bottom: 750 - 300 = 450. The
            // note and the blank line in the file count for nothing.
            Assert.Equal(["down 667 450 at 0.50", "up at 0.75"], listener.Heard);
            Texture picture = Texture.Decode(File.ReadAllBytes(shot));
            Assert.Equal((1334, 750), (picture.Width, picture.Height));
            Assert.Equal(new Color32(0, 255, 0), picture.GetPixels()[0]);
            Assert.Equal(1, exit);
        }
        finally { Directory.Delete(folder, true); }
    }

    [Theory]
    [InlineData(nameof(Appersion.TeachingEdition), "v2/", true)]
    [InlineData(nameof(Appersion.InstitutionEdition), "v9/", true)]
    [InlineData(nameof(Appersion.ResellerEdition), "v1/", false)]
    public void An_edition_starts_with_its_own_service_and_plays_the_games(string edition, string calls, bool isWide)
    {
        string folder = Directory.CreateTempSubdirectory("edition").FullName;
        try
        {
            using DesktopApp app = new(Options.Read(["--fast", "--seconds", "60", "--data", folder, "--edition", edition, "--game", "44"]));
            app.Open();
            Child child = new(app);
            child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
            Assert.Equal(isWide, Platform.ScreenWidth > Platform.ScreenHeight);
            // The pattern is false for null too, so the wait goes on both while there is no game
            // and while it has not started.
            child.WaitUntil(() => SceneObject.FindComponent<CSGames.LittleGameBase>() is { IsRunning: true }, "game");
            Assert.All(app.Service.Journal.For("students/").Concat(app.Service.Journal.For("asset_boudle_info")),
                call => Assert.StartsWith(calls, call.Path));
        }
        finally { Directory.Delete(folder, true); }
    }

    [Fact]
    public void A_full_disk_is_told_and_costs_no_account()
    {
        string folder = Directory.CreateTempSubdirectory("full").FullName, service = Path.Combine(folder, "service"), phone = "13800138000";
        try
        {
            // No file can be where a folder is.
            string database = Path.Combine(service, "service.db");
            Directory.CreateDirectory(database);
            // Nor can the login be kept.
            Directory.CreateDirectory(folder + "/app/userData/KEY_TOKEN.secret");
            using (DesktopApp app = new(Options.Read(["--fast", "--seconds", "60", "--data", folder])))
            {
                app.Open();
                Child child = new(app);
                child.Wait(3);
                // The phone changes while the database cannot be written, so it has to be kept in
                // memory until the obstacle is gone.
                app.Service.Store.Remember(() => app.Service.Store.Account(1).Phone = phone);
                FillDatabase();
                child.WaitUntil(() => SceneObject.FindComponents<Text>()
                    .Any(text => text.Value.StartsWith("磁盘已满\n成绩")), "word of the full disk");
                bool isSignedIn = false;
                SignIn.SendTrial((isIn, _) => isSignedIn = isIn);
                child.WaitUntil(() => isSignedIn, "answer to the sign-in");
                // This must come before the block ends: disposing of the app is then the last
                // chance to write the phone, which the next service reads from the same folder.
                Directory.Delete(database);
            }
            using LocalService next = new(service);
            Assert.Contains(next.Store.Accounts, account => account.Phone == phone);
        }
        finally { Directory.Delete(folder, true); }
    }

    /// <summary>
    /// Makes SQLite raise its real error for a full database, without filling a disk. The page size
    /// has to be set before the first table. The limit cannot go below the pages already in use,
    /// but 9999 bytes need about twenty pages of 512, so the insert fails. Assert.Throws catches
    /// the error here, and nothing is handed to the app.
    /// </summary>
    static void FillDatabase()
    {
        using SqliteConnection full = new("Data Source=:memory:");
        full.Open();
        using SqliteCommand command = full.CreateCommand();
        command.CommandText = "PRAGMA page_size = 512; CREATE TABLE Small (X); PRAGMA max_page_count = 1";
        command.ExecuteNonQuery();
        command.CommandText = "INSERT INTO Small VALUES (zeroblob(9999))";
        Assert.Throws<SqliteException>(() => command.ExecuteNonQuery());
    }

    [Fact]
    public void A_folder_that_was_there_keeps_its_rights_and_what_a_child_does_is_private()
    {
        // The calls for Unix file modes throw on Windows.
        if (OperatingSystem.IsWindows()) return;
        const UnixFileMode own = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;
        const UnixFileMode shared =
            own | UnixFileMode.GroupRead | UnixFileMode.GroupExecute | UnixFileMode.OtherRead | UnixFileMode.OtherExecute;
        string folder = Directory.CreateTempSubdirectory("shared").FullName, made = Path.Combine(folder, "made");
        try
        {
            File.SetUnixFileMode(folder, shared);
            // The first folder exists already with rights 755 and must keep them; the second is
            // made by the app and must get 700, like app and service inside the first.
            foreach (string data in new[] { folder, made })
                new DesktopApp(Options.Read(["--fast", "--seconds", "1", "--data", data])).Dispose();

            Assert.Equal(shared, File.GetUnixFileMode(folder));
            foreach (string inside in new[] { "app", "service", "made" })
                Assert.Equal(own, File.GetUnixFileMode(Path.Combine(folder, inside)));
        }
        finally { Directory.Delete(folder, true); }
    }

    /// <summary>
    /// In order: a shot without its path, a time that is no number, --fast without --seconds, and
    /// an unknown option.
    /// </summary>
    [Theory]
    [InlineData("--shot", "1")]
    [InlineData("--seconds", "soon")]
    [InlineData("--fast")]
    [InlineData("--quick")]
    public void A_wrong_command_line_is_explained(params string[] arguments) =>
        Assert.Throws<FormatException>(() => Options.Read(arguments));
}
