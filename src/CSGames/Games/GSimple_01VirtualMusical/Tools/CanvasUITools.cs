using System.Collections;
using CSGames;

namespace DravikMusical;

/// <summary>For developers: tries every 3D instrument, with the scores in the folder "bgt" of the data folder, or else the sample's.</summary>
public sealed class CanvasUITools : Component
{
    public const int GameType = 24;
    public const string Template = VirtualMusical.Templates + "CanvasUITools";
    const float Seconds = 30, SlideSpeed = 4;

    public ScrollView scrollRect;
    public Button buttonContent;
    public Toggle toggle;
    [TemplateField] SolidView view;

    Vector3 showVec, hideVec;
    Routine routineMove;

    static VirtualMusical Stage => VirtualMusical.Instance;

    protected override void OnFirstFrame()
    {
        buttonContent.Object.Active = false;
        Transform content = buttonContent.Transform.Parent;
        showVec = scrollRect.Transform.LocalPosition;
        hideVec = showVec + Vector3.right * (content.Get<LineLayout>().Padding.z - scrollRect.Rect.Size.x);
        scrollRect.Transform.LocalPosition = hideVec;
        foreach (EMusicalType type in VirtualMusical.Models)
        {
            SceneObject entry = Copy(buttonContent.Object, content);
            entry.Active = true;
            entry.Name = entry.GetInChildren<Text>().Value = type.ToString();
            entry.Get<Button>().Clicked.Add(() => Choose(type));
        }
        scrollRect.Get<Button>().Clicked.Add(() => Slide(showVec));
        toggle.Changed.Add(isOn =>
        {
            Slide(hideVec);
            Stage.SetIsHandle(isOn);
        });
        ArmCountDown();
        // Clear of the corner buttons.
        Stage.canvasTip.Transform.Find("PanelCountDownTimer").Rect.AnchoredPosition = new Vector2(-20, -70);
    }

    protected override void OnEnabled() => DevGui.Pass += DrawButtons;

    protected override void OnDisabled()
    {
        DevGui.Pass -= DrawButtons;
        StopAllRoutines();
    }

    void Choose(EMusicalType type)
    {
        Slide(hideVec);
        string data = Platform.DataFolder, score = $"{data}/bgt/{type}.bgt";
        if (!File.Exists(score)) score = $"{Platform.PackagedFolder}/samples/GSimple_01VirtualMusical/{type}.bgt";
        Stage.SetMusical(type, $"{data}/Assetbundle/Android/{type}.assetbundle", score, SoundFonts.Default);
        SetOthersAside();
    }

    /// <summary>Instruments chosen before stay, small, in a row along the floor.</summary>
    static void SetOthersAside()
    {
        int place = 0;
        foreach (SceneObject model in Stage.listMusicalBuffer)
        {
            if (model == Stage.m_curMusical.Object) continue;
            model.Get<Musical>().StopAllRoutines();
            model.Transform.LocalScale = Vector3.one * 0.12f;
            model.Transform.LocalRotation = Quaternion.identity;
            model.Transform.LocalPosition = new Vector3(4.2f - 0.65f * place++, -2.35f, 0);
        }
    }

    void Slide(Vector3 target)
    {
        if (routineMove != null) StopRoutine(routineMove);
        routineMove = StartRoutine(SlideTo(target));
    }

    IEnumerator SlideTo(Vector3 target)
    {
        Transform list = scrollRect.Transform;
        while (Vector3.Distance(list.LocalPosition, target) > 0.1f)
        {
            list.LocalPosition = Vector3.Lerp(list.LocalPosition, target, Time.Delta * SlideSpeed);
            yield return null;
        }
    }

    void ArmCountDown()
    {
        view.Camera = Stage.curCamera;
        Stage.SetCountDownInfo(Seconds, (_, _, _, _, _, _, _) => OfferAgain());
    }

    void OfferAgain()
    {
        Stage.Pause();
        SceneObject dialog = Copy(LittleGameAssetsTools.Load<SceneObject>(VirtualMusical.Templates + "PanelTools"), Transform);
        dialog.Transform.Find("Panel/Button (1)").Get<Button>().Clicked.Add(() =>
        {
            ArmCountDown();
            Destroy(dialog);
        });
    }

    void DrawButtons()
    {
        DevGui.FontSize = 25;
        float right = Platform.ScreenWidth;
        if (DevGui.Button(new Rect(right - 350, 0, 100, 50), "Play")) Stage.Play();
        if (DevGui.Button(new Rect(right - 250, 0, 100, 50), "Pause")) Stage.Pause();
        if (DevGui.Button(new Rect(right - 150, 0, 100, 50), "Stop")) Stage.Stop();
        if (DevGui.Button(new Rect(right - 50, 0, 50, 50), "۞") && Stage.m_curMusical != null)
            Stage.m_curMusical.Transform.LocalRotation = Quaternion.identity;
    }
}
