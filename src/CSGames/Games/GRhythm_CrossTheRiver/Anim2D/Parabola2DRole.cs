using System.Collections;

namespace Anim2D;

/// <summary>A hop along an arc that is as high as it is wide, one point a frame. Other objects can fly along.</summary>
public sealed class Parabola2DRole : CSkillTool<Parabola2DRole>
{
    const string tag = "SkillTool_Parabola";
    const float SpinDegreesAStep = 30;

    public enum ERotateType { e01_noRotate = 1, e03_指向运动方向 = 3, e05_rotate = 5 }

    /// <summary>One that flies along.</summary>
    public sealed class CFollowObj
    {
        public UiRect o_followObj;
        /// <summary>From the moving object, along that object's own axes.</summary>
        public Vector2 o_initOffect;
        /// <summary>The moving object's tilt when this one joined.</summary>
        public Vector2 o_initRotate;
        public ERotateType o_moveRotateType;
    }

    public Action<Vector2> onRuningEvent;
    /// <summary>To be set after <see cref="Run"/>, which clears it.</summary>
    public Action<Vector2, bool> onEndEvent;
    readonly Dictionary<UiRect, CFollowObj> moveObjOffectDic = [];
    Transform _tragetObj;
    Vector2 _targetLPos;

    public Vector2 targetLPos => _tragetObj != null ? _tragetObj.LocalPosition : _targetLPos;

    public override void S_Clear()
    {
        moveObjOffectDic.Clear();
        onEndEvent = null;
    }

    public void S_AddMoveObj(UiRect obj, ERotateType rotateType)
    {
        if (obj == null)
        {
            CLog.E(tag, "抛物线添加跟随物体失败...........obj == null...");
            return;
        }
        moveObjOffectDic[obj] = new CFollowObj
        {
            o_followObj = obj,
            o_initOffect = Quaternion.Inverse(root.LocalRotation) * (obj.LocalPosition - root.LocalPosition),
            o_initRotate = root.EulerAngles,
            o_moveRotateType = rotateType,
        };
    }

    /// <param name="maxLHigh">Has no say: the arc's height follows from its width.</param>
    public void Run(float time, float maxLHigh, Transform tragetObj, Vector2 _targetLPos)
    {
        (_tragetObj, this._targetLPos, onEndEvent) = (tragetObj, _targetLPos, null);
        S_Stop();
        root.StartRoutine(Steps(o_runIndex, CVector3.RoleJump_FixedTime(root.LocalPosition, targetLPos, time)));
    }

    IEnumerator Steps(int id, Vector3[] o_animLPosArr)
    {
        for (int index = 0; index <= o_animLPosArr.Length; index++)
        {
            o_isRun = id == o_runIndex && root != null;
            if (!o_isRun) yield break;
            o_isRun = index < o_animLPosArr.Length;
            Vector2 point = o_isRun ? o_animLPosArr[index] : targetLPos;
            Apply(point, isFlying: o_isRun);
            if (o_isRun) onRuningEvent?.Invoke(point);
            yield return null;
        }
        if (id == o_runIndex) onEndEvent?.Invoke(targetLPos, false);
    }

    void Apply(Vector2 point, bool isFlying)
    {
        root.LocalPosition = point;
        foreach (CFollowObj follower in moveObjOffectDic.Values)
        {
            UiRect obj = follower.o_followObj;
            if (obj == null) continue;
            obj.LocalPosition = point + (Vector2)(root.LocalRotation * follower.o_initOffect);
            if (!isFlying) obj.EulerAngles = follower.o_initRotate;
            else if (follower.o_moveRotateType == ERotateType.e05_rotate) obj.LocalRotation *= Quaternion.Euler(0, 0, SpinDegreesAStep);
        }
    }
}
