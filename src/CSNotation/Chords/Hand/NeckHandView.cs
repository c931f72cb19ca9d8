using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>A picture of the hand on its neck, and the list that chooses from where it is seen. The hand comes and goes with it.</summary>
public sealed class NeckHandView : Component
{
    public const int MostStrings = 6;

    [TemplateField] SolidView picture;
    [TemplateField] Dropdown views;

    LeftHandGestureMgr hand;

    /// <summary>Made when it is first asked for; it stands outside the canvas.</summary>
    public LeftHandGestureMgr Hand => hand == null ? Make() : hand;
    public CameraPointSet Camera => Hand.Get<CameraPointSet>();

    protected override void OnEnabled()
    {
        Hand.Object.Active = true;
        // A move of the camera ends where it was when the picture went.
        Camera.ChangeCameraPoint(views.Value);
    }

    protected override void OnDisabled()
    {
        if (hand != null) hand.Object.Active = false;
    }

    protected override void OnDestroyed()
    {
        if (hand != null) Destroy(hand.Object);
    }

    LeftHandGestureMgr Make()
    {
        hand = Copy(MainAssetsManager.Load<SceneObject>("ChordFinger/hands")).Get<LeftHandGestureMgr>();
        picture.Camera = hand.Object.GetInChildren<Camera>(true);
        CameraPointSet camera = Camera;
        views.Options.AddRange(["从上面看", "拖着转", "从正面看", "跟着手指", "从背面看", "从远处看", "从琴头看"]);
        views.Value = CameraPointSet.Front;
        views.Changed.Add(camera.ChangeCameraPoint);
        hand.Object.Active = Object.ActiveInScene;
        return hand;
    }

    /// <summary>False when there is nothing to show.</summary>
    /// <param name="capo">Pressed frets are counted from it.</param>
    public bool Pose(int[] frets, int[] fingers, int capo = 0)
    {
        if (frets is not { Length: > 0 and <= MostStrings } || !(fingers?.Length >= frets.Length)) return false;
        var table = new int[MostStrings, 2];
        for (int s = 0; s < frets.Length; s++)
            (table[s, 0], table[s, 1]) = (frets[s] > 0 ? frets[s] + Math.Max(0, capo) : frets[s], fingers[s]);
        // An instrument lays out its neck when it first comes to life.
        Hand.Object.Active = true;
        // The chord decides, whatever instrument the child has chosen for the lessons.
        Hand.SetGuitaType(frets.Length > 4 ? GuitaType.Guita : GuitaType.Ukulele);
        Hand.Object.Active = Object.ActiveInScene;
        return Hand.SetHandPosition(table, 0);
    }
}
