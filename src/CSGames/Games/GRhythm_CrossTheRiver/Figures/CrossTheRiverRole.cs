/*
 * Moves the walking figure: Run slides it at a steady speed, Jump and RunJump hop to a given
 * place, and JumpBox crosses the river box by box. The crossing is a chain of callbacks: JumpBox
 * asks the scene to fill in a JumpBoxData, Hop flies the arc, Land makes the box bounce and sound,
 * and JumpBoxGoto waits and then starts the next hop or the last one to the bank. The state of the
 * crossing lives in the JumpBoxData handed along the chain, not in fields. While riding a bouncing
 * box the figure is a child of that box, and it returns to the scene root before it leaves.
 */
using Anim2D;

namespace CrossTheRiver;

/// <summary>The figure that walks to the bank and hops over the boxes.</summary>
public sealed class CrossTheRiverRole
{
    const string tag = "CrossTheRiverRole";
    /// <summary>World units a second.</summary>
    const float WalkSpeed = 3;

    /// <summary>One hop; the scene fills it in. Times are seconds.</summary>
    public struct JumpBoxData
    {
        public int _jumpIndex;
        /// <summary>The figure rides on the box until it has stopped bouncing.</summary>
        public bool isFollowBoxShock;
        /// <summary>Called on the far bank.</summary>
        public Action callback;
        public float jumpTime;
        public int boxTotal;
        /// <summary>The wait on the box, and the length of the hop that leaves it.</summary>
        public float nextJumpDuration, nextJumpTime;
        public float jumpMaxLHigh;
        public Vector2 targetLPos, boxPosiShock;
        public CrossTheRiverBox _box;
        public CrossTheRiverBoxBg boxBg;
    }

    public UiRect root;
    CrossTheRiverScene _scene;
    Figure anim;
    /// <summary>
    /// The walk under way; setting its isStopDelay calls it off before another walk or a change of
    /// scene.
    /// </summary>
    CTransform.MoveData _delay;

    /// <summary>
    /// Asked at the start of the delayed steps, since figure or scene may have been destroyed while
    /// a hop, a bounce or a wait was running.
    /// </summary>
    bool IsGone => root == null || _scene.root == null;

    public void Init(UiRect root)
    {
        this.root = root;
        root.Object.Active = true;
        anim = root.Object.GetInChildren<Figure>(true);
    }

    public void Reset(CrossTheRiverScene _scene)
    {
        this._scene = _scene;
        // Walk and hop are both halted before the figure changes parent, or they would go on
        // moving it towards a target in the old scene.
        if (_delay != null) _delay.isStopDelay = true;
        Parabola2DRole.Get(root).S_Stop();
        root.SetParent(_scene.root, false);
    }

    public void PlayAnim(string name, bool isLoop)
    {
        if (root == null) return;
        if (CrossTheRiverData.isShowLog) CLog.i(tag, $"播放动画............{root.Name}............name={name}.........isLoop={isLoop}");
        anim.SetAnimation(name, isLoop);
    }

    public void Run(Vector2 targetLPos, bool isLocal, Action callback) => Run(root.LocalPosition, targetLPos, isLocal, callback);

    public void Run(Vector2 startLPos, Vector2 targetLPos, bool isLocal, Action callback)
    {
        root.LocalPosition = startLPos;
        if (_delay != null) _delay.isStopDelay = true;
        PlayAnim("walk", true);
        // WalkSpeed is divided by the canvas scale to get the speed in canvas units: at a scale of
        // 0.01, 3 becomes 300.
        _delay = CTransform.Move_FixedSpeed(root, targetLPos, WalkSpeed / CrossTheRiverData.rootUIScale, isLocal, (state, _) =>
        {
            // States other than the end are passed over, so idle and the callback wait for the
            // arrival.
            if (state != EAnimState.e03_end) return;
            PlayAnim("idle", true);
            callback?.Invoke();
        });
    }

    public void Jump(Vector2 targetLPos, bool isPlayFootsteps, Action callback)
    {
        if (root != null) Hop(0.8f, 0.4f * root.Size.y, targetLPos, callback);
    }

    void Hop(float seconds, float high, Vector2 target, Action landed)
    {
        Parabola2DRole arc = Parabola2DRole.Get(root);
        arc.Run(seconds, high, null, target);
        // Assigned rather than added, so that it replaces a landing handler left by an earlier
        // hop.
        arc.onEndEvent = (_, _) => landed?.Invoke();
    }

    /// <summary>Equal hops, each about as long as the figure is wide.</summary>
    public void RunJump(Vector2 target, bool isPlayFootsteps, Action callback)
    {
        if (root == null) return;
        Vector2 start = root.LocalPosition;
        // The division is cut to a whole number: a distance of 350 and a width of 100 give 3 hops
        // of about 117. The minimum of 1 covers distances shorter than the figure and keeps count
        // from being a zero divisor below.
        int count = Math.Max(1, (int)(Vector2.Distance(start, target) / root.Size.x));
        HopNumber(1);

        // Each landing starts the following hop. Places are reckoned from the fixed start, so
        // errors do not add up, and the last fraction is exactly 1, which lands on target and
        // hands over the callback.
        void HopNumber(int i) =>
            Jump(Vector2.Lerp(start, target, (float)i / count), isPlayFootsteps, i == count ? callback : () => HopNumber(i + 1));
    }

    public void JumpBox(int _jumpIndex, bool isFollowBoxShock, Action callback, float jumpTime)
    {
        // With no box laid there is nothing to step on, so one hop goes straight to the end
        // position and the callback follows its landing.
        if (CrossTheRiverBox.boxList.Count == 0) Jump(_scene.m_roleEndPos.LocalPosition, true, callback);
        else JumpBox(new JumpBoxData
        {
            _jumpIndex = _jumpIndex,
            isFollowBoxShock = isFollowBoxShock,
            callback = callback,
            jumpTime = jumpTime,
            nextJumpTime = 0.2f,
            boxPosiShock = new(0, -18),
        });
    }

    public void JumpBox(JumpBoxData data)
    {
        if (IsGone) return;
        if (data._jumpIndex < 0)
        {
            CLog.E(tag, "超级错误.......角色无法跳高..........");
            return;
        }
        root.SetLast();
        // The scene completes data by reference, so the values used below are read after this
        // call. When it returns true, the hop ends here before any animation or movement.
        if (_scene.GetRoleJumpBoxData(ref data)) return;
        PlayAnim("jump", false);
        // Idle sets in 0.1 seconds before touchdown: a hop of 0.2 seconds shows the jump for 0.1.
        root.After(data.jumpTime - 0.1f, () => PlayAnim("idle", true));
        CrossTheRiverData.Report($"jumpTime={data.jumpTime}....jumpMaxLHigh={data.jumpMaxLHigh}....nextJumpTime={data.nextJumpTime}....{data._jumpIndex}");
        Hop(data.jumpTime, data.jumpMaxLHigh, data.targetLPos, () => Land(data));
    }

    void Land(JumpBoxData data)
    {
        if (IsGone) return;
        PlayAnim("idle", true);
        RaiseDust();
        // From here on the index means the next hop. Data is a copy of a struct, so the new value
        // reaches the later steps only by being passed on.
        data._jumpIndex++;
        // No box at this place: a fixed note sounds and the next hop starts at once, without
        // bounce or wait.
        if (data._box == null)
        {
            ClickEffect(20, 1.5f);
            JumpBox(data);
            return;
        }
        // A riding figure becomes the box's child before the bounce and moves on when the bounce
        // has ended. Otherwise the wait for the next hop begins now and overlaps the bounce.
        if (data.isFollowBoxShock)
        {
            data._box.root.SetLast();
            root.SetParent(data._box.root, true);
        }
        else JumpBoxGoto(data);
        CLog.i(tag, $"开始弹弹.................{data._jumpIndex}");
        data.boxBg.ClickEffect(null, data.nextJumpTime);
        data._box.PosiShock(data.boxPosiShock, false, data.isFollowBoxShock ? () => JumpBoxGoto(data) : null);
    }

    public int JumpBoxGoto(JumpBoxData data)
    {
        if (IsGone) return data._jumpIndex;
        // Back to the scene root with its place on screen kept, because the targets of the hops
        // are local positions there.
        root.SetParent(_scene.root, true);
        _scene.After(data.nextJumpDuration, () =>
        {
            // The index has already been raised: with a boxTotal of 3, landing on the box of index
            // 2 gives 3, and the next hop goes to the bank and carries the callback.
            if (data._jumpIndex >= data.boxTotal) Jump(_scene.m_roleEndPos.LocalPosition, true, data.callback);
            else JumpBox(data with { jumpTime = data.nextJumpTime });
        });
        return data._jumpIndex;
    }

    public void ClickEffect(int pitch, float duration)
    {
        if (root == null) return;
        RaiseDust();
        CrossTheRiverData.midiToolbox_playNode([pitch], [80], 0, duration);
    }

    void RaiseDust() => CrossTheRiverAssetManage.PlayEffect(CrossTheRiverAssetManage.effect_roleFallBox, root.Position, 3);
}
