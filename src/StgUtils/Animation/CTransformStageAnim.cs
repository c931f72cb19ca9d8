/*
 * Runs a list of stages on this object's transform: each frame checks whether the current stage's
 * time is up and then starts tweens for the next. OnEnabled returns to the first stage and the
 * starting scale and rotation; position is left as it stands. The tweens do the moving, so this
 * code only keeps the index and the end time.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Plays stages one after another, each easing place, rotation and scale to its targets.</summary>
public sealed class CTransformStageAnim : Component
{
    [TemplateField]
    public sealed class CAnimStage
    {
        public float duration = 1;
        public bool isUseLocalPosition;
        public Vector3 localPosition;
        public Ease localPositionEase = Ease.OutBack;
        public bool isUseLocalEulerAngles;
        public Vector3 localEulerAngles;
        public Ease localEulerAnglesEase = Ease.OutBack;
        public bool isUseLocalScale;
        public Vector3 localScale = Vector3.one;
        public Ease localScaleEase = Ease.OutBack;
    }

    public bool isLoopPlay;
    public Vector3 originLocalEulerAngles;
    public Vector3 originLocalScale = Vector3.one;
    public CAnimStage[] animStageArr = [new()];
    double endTime;
    int index;

    protected override void OnCreated()
    {
        // Zero is taken as unset; OnEnabled would otherwise shrink the object to nothing.
        if (originLocalScale == Vector3.zero) originLocalScale = Vector3.one;
    }

    protected override void OnEnabled()
    {
        index = 0;
        Transform.LocalScale = originLocalScale;
        Transform.LocalEulerAngles = originLocalEulerAngles;
    }

    protected override void OnFrame()
    {
        if (animStageArr == null || index >= animStageArr.Length || Time.Now <= endTime) return;
        CAnimStage stage = animStageArr[index++];
        // After the last of three stages 3 % 3 gives 0; without looping the index stays at 3 and
        // OnFrame returns early.
        if (isLoopPlay) index %= animStageArr.Length;
        endTime = Time.Now + stage.duration;
        if (stage.isUseLocalPosition) Tween.MoveLocal(Transform, stage.localPosition, stage.duration).SetEase(stage.localPositionEase);
        if (stage.isUseLocalEulerAngles)
            Tween.Rotate(Transform, stage.localEulerAngles, stage.duration).SetEase(stage.localEulerAnglesEase);
        if (stage.isUseLocalScale) Tween.Scale(Transform, stage.localScale, stage.duration).SetEase(stage.localScaleEase);
    }
}
