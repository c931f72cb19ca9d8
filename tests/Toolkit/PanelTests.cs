using CSUtils;
using StageEngine;
using StgUtils;
using UI00;
using Xunit;

[Collection("stage")]
public class PanelTests
{
    // A phone of 1080 x 2340 in the design space 750 x 1334, and others.
    [Theory]
    [InlineData(1080, 2340, true, 750, 1625)]
    [InlineData(2340, 1080, false, 1625, 750)]
    [InlineData(1334, 750, false, 1334, 750)]
    [InlineData(1536, 2048, true, 1000, 1334)]
    public void The_screen_grows_along_its_longer_shape(int width, int height, bool portrait, int uiWidth, int uiHeight)
    {
        Vector2 size = CCanvas.SizeFor(new Vector2Int(width, height), new Vector2Int(750, 1334), portrait, ScaleMode.Expand);
        Assert.Equal((uiWidth, uiHeight), ((int)size.x, (int)size.y));
    }

    [Fact]
    public void Questions_show_one_by_one_and_each_answer_reaches_its_caller()
    {
        using StageFixture stage = new();
        SystemTipsUI.onLoadGoEvent = (_, parent, _) => TipsTemplate.Make(parent);
        SystemTipsUI.loadPath = "tips";
        var answers = new List<string>();
        foreach (string name in new[] { "one", "two", "three" })
            SystemTipsUI.TipsView2("title", name, yes => answers.Add($"{name} {yes}"));

        SystemTipsUI tips = SystemTipsUI.GetInstance();
        foreach (bool yes in new[] { true, false, true })
        {
            stage.Run(1.2f);
            tips.root.Find("tipsView/view/" + (yes ? "m_confirmButton" : "m_cancelButton")).Get<Button>().Clicked.Raise();
            stage.Run(1.2f);
        }
        Assert.Equal(["one True", "two False", "three True"], answers);
        Assert.Null(tips.tipsView.currMsg);
    }

    [Fact]
    public void Eleven_toasts_leave_ten_and_no_card_is_shared()
    {
        using StageFixture stage = new();
        SystemTipsUI.onLoadGoEvent = (_, parent, _) => TipsTemplate.Make(parent);
        SystemTipsUI.loadPath = "tips";
        bool[] ended = new bool[11];
        var cards = new HashSet<string>();
        for (int i = 0; i < 11; i++)
        {
            int number = i;
            SystemTipsUI.ToastManager.CToastCard card = SystemTipsUI.Toast("toast " + i);
            card.onEndEvent = _ => ended[number] = true;
            if (i > 0) cards.Add(card.indexKey);
        }
        Assert.Equal([true, .. Enumerable.Repeat(false, 10)], ended);
        Assert.Equal(10, cards.Count);

        SystemTipsUI.ToastManager.CToastCard held = SystemTipsUI.Toast("still", EToastType.Fixed);
        stage.Run(5);
        Assert.All(ended, Assert.True);
        Assert.NotSame(held, SystemTipsUI.Toast("another"));
    }

    [Fact]
    public void A_panel_is_built_once_and_found_by_its_name()
    {
        using StageFixture stage = new();
        UIManage.RegisterUI(new UIRegisterData("Sample", ["SamplePanel"], () => new SamplePanel()));
        UIParemer.onLoadGo = (_, parent, _) =>
        {
            var made = new SceneObject("panel", typeof(UiRect));
            made.Transform.SetParent(parent, false);
            return made;
        };
        var panel = (SamplePanel)UIManage.Open("SamplePanel");
        UIManage.Close("SamplePanel");
        Assert.False(panel.m_isOpen);
        Assert.Same(panel, UIManage.OpenObj("SamplePanel", "Level", 3));
        Assert.Equal((1, 2, 3), (panel.Inits, panel.Opens, panel.Level));
        panel.SetDestroy();
        Assert.Null(UIManage.GetCurrUIObj("SamplePanel"));
    }

    [Fact]
    public void An_animated_panel_grows_in_its_place_and_what_closes_it_goes_on_to_its_end()
    {
        using StageFixture stage = new();
        UIParemer.onLoadGo = (_, parent, _) =>
        {
            var made = new SceneObject("panel", typeof(UiRect));
            made.Transform.SetParent(parent, false);
            new SceneObject("view", typeof(UiRect)).Transform.SetParent(made.Transform, false);
            return made;
        };
        var panel = new SamplePanel { isUIAnim = true };
        panel.Open();
        stage.Run(1);
        foreach (float soon in new[] { 0.1f, 0.4f })
        {
            int ends = 0;
            panel.Close(_onCloseEvent: () => ends++);
            stage.Run(soon);
            panel.Open();
            stage.Run(1);
            Assert.Equal((false, 1), (panel.m_isOpen, ends));
            panel.Open();
            stage.Run(1);
            Transform view = panel.m_rootRt.Find("view");
            Assert.Equal((true, Vector3.one, Vector3.zero), (panel.m_isOpen, view.LocalScale, view.LocalPosition));
        }
        panel.Close();
        stage.Run(1);
        Assert.False(panel.m_isOpen);
        panel.Open();
        stage.Run(0.1f);
        Assert.Equal(Vector3.zero, panel.m_rootRt.Find("view").LocalPosition);
    }

    sealed class SamplePanel : UIBase
    {
        public int Inits, Opens, Level;
        protected override void _Init() => Inits++;
        protected override void _Open(Dictionary<string, object> paraDic)
        {
            Opens++;
            Level = FieldGet_DictionarySO.GetInt(paraDic, "level");
        }
    }
}

/// <summary>The least tree that the tips need, so that these tests stand without built content.</summary>
static class TipsTemplate
{
    public static SceneObject Make(Transform parent)
    {
        SceneObject root = New("tips", parent);
        SceneObject view = New("view", New("tipsView", root.Transform).Transform);
        New("m_content", view.Transform, typeof(Text));
        New("m_title", view.Transform, typeof(Text));
        New("m_inputField", view.Transform, typeof(InputField));
        foreach (string name in new[] { "m_confirm2Button", "m_confirmButton", "m_cancelButton" })
            New("Text", New(name, view.Transform, typeof(Image), typeof(Button)).Transform, typeof(Text));

        New("content", New("toast", root.Transform, typeof(Image)).Transform, typeof(Text));
        SceneObject wait = New("tipsWait", root.Transform, typeof(Image));
        New("m_text", wait.Transform, typeof(Text));
        New("m_rotateImage", wait.Transform, typeof(Image));
        New("m_rotateLoding", wait.Transform, typeof(Image));
        New("m_pointArrRt", wait.Transform);
        New("m_progressSlider", wait.Transform, typeof(Slider));
        return root;
    }

    static SceneObject New(string name, Transform parent, params Type[] types)
    {
        var made = new SceneObject(name, [typeof(UiRect), .. types]);
        made.Transform.SetParent(parent, false);
        return made;
    }
}
