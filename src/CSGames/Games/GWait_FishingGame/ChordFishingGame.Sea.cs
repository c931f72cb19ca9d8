/*
 * Moves the fish past the catch zone and carries the caught ones to the tank. Swim runs once a
 * frame and works with fish numbers: four counters tell which fish comes in, enters the zone,
 * leaves it and is recycled next. Catch takes the oldest fish in the zone, and OnLanded either
 * listens for the next one or sends the full net on its trip, a row of tweens that ends in
 * OnNetBack. Flight, trip and delay are tied to the chain, so pausing, resuming or killing its
 * tweens governs them together.
 */
namespace CSGames;

// The fish, the net and the crane.
public abstract partial class ChordFishingGame
{
    const float moveSpeed = 150, Margin = 100;
    const int FishKinds = 6;

    [TemplateField] UiRect fishMovePos, leftFishingPos, rightFishingPos;
    [TemplateField] Transform crane, net, netOldPos, hook, chain, chainTop, chainDownPos, fishedPos, tank;
    [TemplateField] Text scoreText;

    /// <summary>The numbers of the fish in the catch zone, oldest first.</summary>
    [NotCopied] readonly List<int> inNetFishObjList = [];
    [NotCopied] readonly List<SceneObject> fishedFishObjList = [];
    float fishDis = 400, timer;
    int fishIndex, recyleNoteIndex, inNetCount, outNetCount, caught;

    protected abstract float RowHeight { get; }
    /// <summary>From where the catch zone's marks are anchored to where the fish come in.</summary>
    protected virtual float ZoneShift => 0;

    /// <summary>
    /// Place of a fish along the lane, falling as time passes: fish 3 after 2 seconds is at 400 * 3
    /// - 2 * 150 = 900.
    /// </summary>
    float PlaceOf(int fish) => fishDis * fish - timer * moveSpeed;
    SceneObject FishOf(int fish) => fishMovePos.Find("Fish" + fish)?.Object;
    /// <summary>
    /// The kinds repeat: fish 0 and fish 6 both use Fish_1, fish 5 uses Fish_6.
    /// </summary>
    static SceneObject TemplateOf(int fish) => LittleGameAssetsTools.Load<SceneObject>($"{Templates}Fish_{fish % FishKinds + 1}");

    void ResetSea()
    {
        while (fishMovePos.ChildCount > 0) DestroyNow(fishMovePos.Child(0).Object);
        Tween.Kill(chain);
        // Takes the net off the chain first, so that moving the chain does not drag it and its old
        // position counts from the crane again.
        Unhook();
        chain.LocalPosition = chainTop.LocalPosition;
        net.LocalPosition = netOldPos.LocalPosition;
        EmptyNet();
        inNetFishObjList.Clear();
        (timer, fishIndex, recyleNoteIndex, inNetCount, outNetCount, caught) = (0, 0, 0, 0, 0, 0);
        scoreText.Value = "0";
    }

    void EmptyNet()
    {
        foreach (SceneObject fish in fishedFishObjList) Destroy(fish);
        fishedFishObjList.Clear();
    }

    void Swim()
    {
        timer += Time.Delta;
        // Fish 0 comes in at once, and at a distance of 400 fish 1 follows after 2 seconds, when
        // 400 - 2 * 150 reaches the margin.
        if (PlaceOf(fishIndex) < Margin)
        {
            SceneObject fish = TemplateOf(fishIndex).Spawn(fishMovePos);
            fish.Name = "Fish" + fishIndex;
            fish.Transform.LocalPosition = new Vector3(fishDis * fishIndex++, 0, 0);
        }
        // The lane moves as a whole; the fish keep their places in it.
        fishMovePos.AnchoredPosition = new Vector2(-timer * moveSpeed, RowHeight);
        // The number goes up only when that fish is out of sight, and FishOf may find nothing.
        if (PlaceOf(recyleNoteIndex) < -Object.Rect.Size.x - Margin && FishOf(recyleNoteIndex++) is { } gone) gone.Recycle();
        if (rightFishingPos.AnchoredPosition.x - ZoneShift > PlaceOf(inNetCount)) inNetFishObjList.Add(inNetCount++);
        // Remove looks for the number, not an index, so a fish already caught is passed over.
        if (leftFishingPos.AnchoredPosition.x - ZoneShift > PlaceOf(outNetCount)) inNetFishObjList.Remove(outNetCount++);
    }

    void Catch()
    {
        int number = inNetFishObjList[0];
        inNetFishObjList.RemoveAt(0);
        // Stops the listening until OnLanded or OnNetBack arms the game again, so one strum cannot
        // catch two fish.
        isArmed = false;
        SceneObject swimming = FishOf(number);
        // Hidden but left in the lane, where Swim recycles it in its turn; a copy flies to the
        // net.
        swimming.Active = false;

        // More fish than the net has places share them.
        SceneObject fish = Copy(TemplateOf(number), fishedPos.Child(fishedFishObjList.Count % fishedPos.ChildCount));
        fish.Transform.Position = swimming.Transform.Position;
        fishedFishObjList.Add(fish);
        Tween.Scale(fish.Transform, new Vector3(0.4f, 0.4f, 1), 1);
        Tween.MoveLocal(fish.Transform, Vector3.zero, 1).SetEase(Ease.Linear).SetId(chain).OnEnd(OnLanded);

        scoreText.Value = UploadChain.Text(++caught);
        Tween.Scale(scoreText.Transform, new Vector3(3, 3, 1), 0.5f).SetEase(Ease.OutBack)
            .OnEnd(() => Tween.Scale(scoreText.Transform, 1, 0.5f));
    }

    void OnLanded()
    {
        if (fishedFishObjList.Count < oneRoundPlayTimes)
        {
            UpdateChordUI();
            Arm();
            return;
        }
        // Counted before the trip, so that HasRoundLeft and UpdateChordUI already mean the next
        // chord.
        rightTimes++;
        MoveChain(chainDownPos, 0.5f, LiftNet);
    }

    void MoveChain(Transform to, float seconds, Action then) =>
        Tween.MoveLocal(chain, to.LocalPosition, seconds).SetEase(Ease.Linear).OnEnd(then);

    void LiftNet()
    {
        hook.SetParent(chain, true);
        hook.SetFirst();
        net.SetParent(chain, true);
        MoveChain(chainTop, 2, PourNet);
    }

    void PourNet()
    {
        foreach (SceneObject fish in fishedFishObjList)
        {
            Tween.Scale(fish.Transform, 0, 1);
            Tween.Move(fish.Transform, tank.Position, 1).SetEase(Ease.Linear);
        }
        // One delay as long as the tweens, so LowerNet runs once however many fish there are.
        Tween.Delay(1, LowerNet, chain);
    }

    void LowerNet()
    {
        // After the last round there may be no further chord to index.
        if (HasRoundLeft) UpdateChordUI();
        EmptyNet();
        MoveChain(chainDownPos, 2, () =>
        {
            // Let go at the bottom, so the net stays there and the chain rises alone.
            Unhook();
            MoveChain(chainTop, 0.5f, OnNetBack);
        });
    }

    void Unhook()
    {
        net.SetParent(crane, true);
        net.SetLast();
        hook.SetParent(net, true);
        hook.SetFirst();
    }

    void OnNetBack()
    {
        if (HasRoundLeft) Arm();
        else ShowEndPanel(hasPassed: true);
    }
}
