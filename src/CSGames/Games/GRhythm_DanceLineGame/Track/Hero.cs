namespace DanceLineGame;

/// <summary>For developers: drives an object on and marks its way with cubes; the space key turns it.</summary>
public sealed class Hero : Component
{
    public SceneObject targetPrefabs;
    public float speed = 1;
    public Vector3 pos;
    public Color material = Color.white;
    public bool turn = true;

    protected override void OnFrame()
    {
        Transform target = targetPrefabs.Transform;
        pos = target.Position;
        target.Position += target.Forward * (speed * Time.Delta);

        var mark = new SceneObject("Cube");
        mark.Transform.Position = pos;
        mark.Add<BoxShape>().Color = material;
        CTransform.AddBoxCollider(mark.Transform, true);

        if (!Keys.WentDown("Space")) return;
        target.EulerAngles = new(0, turn ? 90 : 0, 0);
        turn = !turn;
    }
}
