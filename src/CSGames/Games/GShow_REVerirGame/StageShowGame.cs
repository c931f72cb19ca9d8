namespace CSGames;

/// <summary>The host's side of both stage shows; the show itself is the layer on the same object.</summary>
public abstract class StageShowGame : LittleGameBase
{
    public SceneObject UploadingProgressPrefab;
    [NotCopied] protected StageShowLayer layer;

    protected abstract SceneObject OverlayParent { get; }

    protected override void OnCreated()
    {
        layer = Get<StageShowLayer>();
        layer.Init();
    }

    protected override void OnFirstFrame() => UploadingProgress(OverlayParent, UploadingProgressPrefab);

    protected override void _InitData(JsonNode node) =>
        layer.SetData(new StageShowMaterial(GameMaterial.EntryOf(node)), this);

    protected override void _BranchPlay() => layer.Play();
    protected override void _BranchPause() => layer.Pause();
    protected override void _BranchBack() => layer.Back();

    public void PostToServer(int starNumber, Action endAction, bool isCanNextQuestion, int integral, string gameoverData) =>
        GameEnd(new GameResultInfo
        {
            getStar = starNumber,
            integral = integral,
            score = -1,
            isCanNextQuestion = isCanNextQuestion,
            isLastQuestion = true,
            nextQusetion = () =>
            {
                // It asks nothing more, so the round stays over.
                IsRoundOver = true;
                endAction();
            },
            jsonData = gameoverData ?? "",
        });

    public override (Take Film, float Seconds)? GiveFilm() => layer.GiveFilm();

    public void SetBack(bool isHide) => SetBackObj(isHide);
    public virtual void OnQiniuUploadProgressCallBack(float curProgress) => ShowUploadProgress(curProgress);

    protected override void OnDestroyed()
    {
        if (uploadingObj != null) Destroy(uploadingObj);
        base.OnDestroyed();
    }
}
