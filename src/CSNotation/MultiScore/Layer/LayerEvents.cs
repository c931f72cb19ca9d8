namespace MultiScore;

public delegate void VoidDelegate();

/// <param name="datas">For a micro-beat its beats, as triples of track, voice and beat.</param>
public delegate void CollisionDelegate(int index, int[] datas = null);

public delegate void OnScrollValueChangeDelegete(float x);
