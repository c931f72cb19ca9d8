using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>A class practice or a challenge has no upright page, so it has no guide that points to its button.</summary>
public sealed class StavePracticeScene : Component
{
    [TemplateField] SceneObject guide;

    protected override void OnCreated()
    {
        if (CSceneManager.currentParamsDict.ContainsKey("practiceId") || CSceneManager.currentParamsDict.ContainsKey("challenge"))
            guide.Active = false;
    }
}
