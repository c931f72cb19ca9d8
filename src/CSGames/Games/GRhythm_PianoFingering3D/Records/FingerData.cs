namespace CSGames;

/// <summary>Place and turn of one part of a hand. Files keep two decimals of each number.</summary>
[ATitle4(500, 4, 8, 12, "手指数据")]
public sealed class FingerData : WeProto
{
    public Vector3 pos, lPos, eulerAngles, lEulerAngles, anchorTf_lPos;

    [AField(30, "位置")] public float[] _pos;
    [AField(31, "local位置")] public float[] _lPos;
    [AField(35, "旋转")] public float[] _eulerAngles;
    [AField(36, "local旋转")] public float[] _lEulerAngles;
    [AField(34, "anchorTf位置")] public float[] _anchorTf_lPos;

    /// <summary>Records a part as it stands in the scene.</summary>
    public void SetData(Transform tran, Transform anchorTf)
    {
        (pos, lPos) = (tran.Position, tran.LocalPosition);
        (eulerAngles, lEulerAngles) = (tran.EulerAngles, tran.LocalEulerAngles);
        if (anchorTf != null) anchorTf_lPos = anchorTf.LocalPosition;
    }

    public override void InitData() => (_pos, _lPos, _eulerAngles, _lEulerAngles, _anchorTf_lPos) = ([], [], [], [], []);

    public override void SerializeData()
    {
        _pos = pos.ToFloatArr();
        _lPos = lPos.ToFloatArr();
        _eulerAngles = eulerAngles.ToFloatArr();
        _lEulerAngles = lEulerAngles.ToFloatArr();
        _anchorTf_lPos = anchorTf_lPos.ToFloatArr();
    }

    public override void DeSerializationData()
    {
        pos = _pos.ToVector3();
        lPos = _lPos.ToVector3();
        eulerAngles = _eulerAngles.ToVector3();
        lEulerAngles = _lEulerAngles.ToVector3();
        anchorTf_lPos = _anchorTf_lPos.ToVector3();
    }
}
