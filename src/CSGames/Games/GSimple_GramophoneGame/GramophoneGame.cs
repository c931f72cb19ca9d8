using System.Globalization;

namespace CSGames;

/// <summary>The child lays a record on the gramophone and listens to it. Nothing is judged.</summary>
public sealed class GramophoneGame : LittleGameBase
{
    [TemplateField] GramophoneGameLayer layer;

    protected override void _InitData(JsonNode node)
    {
        isInCourse = Material.IsGrouped;
        layer.Init(GameMaterial.EntryOf(node).Text("bgMusic"));
        layer.Reset();
        layer.RegistCall(GameEnd);
    }

    protected override void _BranchPlay() => layer.Play();
    protected override void _BranchPause() => layer.Pause();
    protected override void _BranchBack() => layer.Pause();

    public bool IsGuidAudioEmpty() => string.IsNullOrEmpty(GuideAudioPath);

    public void GameEnd()
    {
        bool isInstitution = ApplicationData.Instance.appType == Appersion.InstitutionEdition;
        GameEnd(isInstitution
            ? new GameResultInfo
            {
                status = 0,
                mode = ResultMode.PostAndLeave,
                showIntegralTime = showIntegralTime,
                integral = integral,
                isCanNext = true,
                isPostToServer = true,
                isShowDefaultPanel = false,
                isCanShowResultPanel = true,
                resultCallType = EGameResultCallType.onResultCallbackNormal
            }
            : new GameResultInfo
            {
                status = 0,
                mode = ResultMode.Usual,
                getStar = 3,
                integral = 3,
                passCut = 0,
                showIntegralTime = showIntegralTime,
                postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
                isCanNext = false,
                isPostToServer = true,
                isShowDefaultPanel = false,
            });
    }
}
