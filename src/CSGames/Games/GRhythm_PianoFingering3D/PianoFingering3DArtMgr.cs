namespace CSGames;

/// <summary>The piano and the two hands, in a scene of their own high above the canvas.</summary>
public sealed class PianoFingering3DArtMgr
{
    public const string Folder = "GRhythm_PianoFingering3D/";
    public const string RightHand = "Hand_Right3", LeftHand = "Hand_Left3";

    static readonly Color ambient = CColor.SetColor(new Color(0.5f, 0.5f, 0.5f), "8A7E77");

    public Transform root, m_Hand_Right, m_Hand_Left, m_Piano;
    public Camera camera;
    public PianoMono o_piano;
    public readonly PianoHand o_handLeft = new(), o_handRight = new();
    public GestureAnimInfo o_handRightAnim, o_handLeftAnim;
    Light[] sceneLightArr;
    Color ambientBefore;

    /// <summary>The hand data files hold world positions, so they are recorded in this same place.</summary>
    public static Transform CreateScene()
    {
        Transform scene = EngineObject.Copy(LittleGameAssetsTools.Load<SceneObject>(Folder + "Prefabs/GRhythm_PianoFingering3DPrefab")).Transform;
        scene.LocalScale = Vector3.one;
        scene.Position = new Vector3(0, 10, 0);
        return scene;
    }

    public void Init()
    {
        root = CreateScene();
        ambientBefore = Light.Ambient;
        Light.Ambient = ambient;
        m_Hand_Right = root.Find("Prefab/" + RightHand);
        m_Hand_Left = root.Find("Prefab/" + LeftHand);
        m_Hand_Right.LocalScale = m_Hand_Left.LocalScale = Vector3.one * 1.2f;
        o_handRightAnim = ReadPoses(RightHand);
        o_handLeftAnim = ReadPoses(LeftHand);

        m_Piano = root.Find("Prefab/Piano");
        camera = root.Find("Camera").Get<Camera>();
        o_piano = m_Piano.Get<PianoMono>();
        o_piano.Init();
        o_handRight.Init(m_Hand_Right, true, o_handRightAnim, o_piano);
        o_handLeft.Init(m_Hand_Left, false, o_handLeftAnim, o_piano);
        SetSceneLightIsShow(false);
    }

    static GestureAnimInfo ReadPoses(string hand) =>
        WeProto.DeSerializationString<GestureAnimInfo>(LittleGameAssetsTools.Load<TextAsset>($"{Folder}Data/{hand}_data.txt").Text);

    /// <summary>Switches the lights that were on at the first call, except our own, whose names begin with "m_".</summary>
    public void SetSceneLightIsShow(bool isShow)
    {
        sceneLightArr ??= [.. SceneObject.FindComponents<Light>()];
        foreach (Light light in sceneLightArr)
            if (light != null && !light.Name.StartsWith("m_", StringComparison.Ordinal)) light.Object.Active = isShow;
    }

    /// <summary>0 is the right hand, 1 the left, 2 both, 3 none.</summary>
    public void SetHandPlay(int handType)
    {
        if (handType is < 0 or > 3) return;
        o_handRight.root.Object.Active = handType is 0 or 2;
        o_handLeft.root.Object.Active = handType is 1 or 2;
    }

    public void SetHandInitDefState()
    {
        o_handRight.SetHandInitDefState();
        o_handLeft.SetHandInitDefState();
    }

    public void SetFingering(int handIndex, int[] keyArr, int type, float beatTime, bool isPlaySound) =>
        SetFingering(handIndex, keyArr, (PianoFingeringType)type, beatTime, isPlaySound);

    /// <summary>Hand 0 is the right one.</summary>
    public void SetFingering(int handIndex, int[] keyArr, PianoFingeringType type, float beatTime, bool isPlaySound)
    {
        if (handIndex is 0 or 1) (handIndex == 0 ? o_handRight : o_handLeft).SetFingering(keyArr, type, beatTime, isPlaySound);
    }

    /// <summary>Behind other games it neither draws, moves nor sounds, nor lights their scenes.</summary>
    public void SetIsShown(bool isShown)
    {
        if (root == null) return;
        root.Object.Active = isShown;
        Light.Ambient = isShown ? ambient : ambientBefore;
    }

    public void BranchBack() => SetSceneLightIsShow(true);

    public void Release()
    {
        if (root == null) return;
        Light.Ambient = ambientBefore;
        EngineObject.Destroy(root.Object);
    }
}
