using System.Text;
using CSUtils;
using StageEngine;

namespace StgUtils;

public sealed class We_Vector2() : We_Numbers<Vector2>("ff", default, v => [v.x, v.y], n => new((float)n[0], (float)n[1]));

public sealed class We_Vector3()
    : We_Numbers<Vector3>("fff", default, v => [v.x, v.y, v.z], n => new((float)n[0], (float)n[1], (float)n[2]));

public sealed class We_Vector4() : We_Numbers<Vector4>(
    "ffff", default, v => [v.x, v.y, v.z, v.w], n => new((float)n[0], (float)n[1], (float)n[2], (float)n[3]));

public sealed class We_Vector2Int() : We_Numbers<Vector2Int>("ii", default, v => [v.x, v.y], n => new((int)n[0], (int)n[1]));

public sealed class We_Vector3Int()
    : We_Numbers<Vector3Int>("iii", default, v => [v.x, v.y, v.z], n => new((int)n[0], (int)n[1], (int)n[2]));

public sealed class We_Rect() : We_Numbers<Rect>(
    "ffff", default, r => [r.x, r.y, r.width, r.height], n => new((float)n[0], (float)n[1], (float)n[2], (float)n[3]))
{
    public override string o_defNull => "new StageEngine.Rect()";
}

public sealed class We_Bounds() : We_Numbers<Bounds>(
    "ffffff",
    default,
    b => [b.center.x, b.center.y, b.center.z, b.Size.x, b.Size.y, b.Size.z],
    n => new(new((float)n[0], (float)n[1], (float)n[2]), new((float)n[3], (float)n[4], (float)n[5])))
{
    public override string o_defNull => "new StageEngine.Bounds()";

    protected override void _WriteNewCode(StringBuilder text, object value)
    {
        IEnumerable<string> vectors = Texts((Bounds)value, "f")
            .Chunk(3)
            .Select(numbers => $"new StageEngine.Vector3({string.Join(',', numbers)})");
        text.Append($"new {o_type.FullName}({string.Join(',', vectors)})");
    }
}
