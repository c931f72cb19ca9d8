using System.Collections;

namespace Anim2D;

/// <summary>A hop along an arc that is as high as it is wide, one point a frame.</summary>
public sealed class Parabola2DRole : CSkillTool<Parabola2DRole>
{
    public Action<Vector2> onRuningEvent;
    /// <summary>To be set after <see cref="Run"/>, which clears it.</summary>
    public Action<Vector2, bool> onEndEvent;
    Transform _tragetObj;
    Vector2 _targetLPos;

    public Vector2 targetLPos => _tragetObj != null ? _tragetObj.LocalPosition : _targetLPos;

    public override void S_Clear() => onEndEvent = null;

    /// <param name="maxLHigh">Has no say: the arc's height follows from its width.</param>
    public void Run(float time, float maxLHigh, Transform tragetObj, Vector2 _targetLPos)
    {
        (_tragetObj, this._targetLPos, onEndEvent) = (tragetObj, _targetLPos, null);
        S_Stop();
        CMono.mono.StartRoutine(Steps(o_runIndex, CVector3.RoleJump_FixedTime(root.LocalPosition, targetLPos, time)));
    }

    IEnumerator Steps(int id, Vector3[] o_animLPosArr)
    {
        for (int index = 0; index <= o_animLPosArr.Length; index++)
        {
            o_isRun = id == o_runIndex && root != null;
            if (!o_isRun) yield break;
            o_isRun = index < o_animLPosArr.Length;
            Vector2 point = o_isRun ? o_animLPosArr[index] : targetLPos;
            root.LocalPosition = point;
            if (o_isRun) onRuningEvent?.Invoke(point);
            yield return null;
        }
        if (id == o_runIndex) onEndEvent?.Invoke(targetLPos, false);
    }
}
