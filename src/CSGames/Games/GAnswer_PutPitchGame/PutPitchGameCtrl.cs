namespace CSGames;

/// <summary>The first version: the material says how much must be right.</summary>
public sealed class PutPitchGameCtrl : PutPitchGame
{
    const float TurnSpeed = 10;

    public SceneObject effect;
    /// <summary>The notes lie one level deeper, and the singers come from another template.</summary>
    public bool isNewUIGame;

    float passPercentage;

    public static PutPitchGameCtrl Instance { get; private set; }

    protected override float PassRate => passPercentage;
    protected override int FirstSlotOfTwo => 2;
    protected override float ArrowDelay => 1.1f;
    protected override SceneObject FaceTemplate =>
        isNewUIGame ? LittleGameAssetsTools.Load<SceneObject>("GAnswer_PutPitchGame/Prefabs/facePrefabs/face2") : FacePrefab;

    protected override void OnCreated()
    {
        base.OnCreated();
        Instance = this;
    }

    protected override void _InitData(JsonNode node)
    {
        if (baseData.inMiniGame) setMiniGameData(node, 1);
        else setData(node, 0);
    }

    public void setData(JsonNode material, int label)
    {
        passPercentage = (float)material.Number("passRate") / 100;
        LoadMessage(material, label);
    }

    public void setMiniGameData(JsonNode material, int label)
    {
        LoadMiniData(material, label);
        videoplay.Active = true;
    }

    protected override string GuideVideoOf(JsonNode material) => guide_video_url;

    protected override GameDate DateOf(JsonNode question)
    {
        JsonNode notes = question.At("material_data");
        GameDate date = new(isNewUIGame ? notes.At(0) : notes);
        if (isLesson) foreach (string name in date.audicName) log("AudioName:" + name);
        return date;
    }

    protected override void _BranchPlay() => startCaptureCallBack?.Invoke();
    protected override void _BranchPause() => pasueCaptureCallBack?.Invoke();

    protected override void Celebrate(bool isOn) => effect.Active = isOn;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (effect.Active) effect.Transform.Rotate(new(0, 0, TurnSpeed * Time.Delta));
    }

    protected override void postGameResult(int status, int passed, string json) =>
        _onResultCallback(status, AllScore, 0, passed, Customs, 0, json, "", -1, 0);
}
