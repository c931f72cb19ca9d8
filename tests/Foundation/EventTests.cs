/*
 * Drives a CEventManager by hand: IUpdate receives the current time, Send calls listeners at once
 * and OnlySend holds a message back for a delay. Listeners append to the shared list heard, so its
 * order shows who ran and when. xunit builds a new instance for each test, so neither the bus nor
 * the list carries over.
 */
using CSUtils;
using Xunit;

namespace Tests.Foundation;

public class EventTests
{
    readonly CEventManager bus = new();
    readonly List<string> heard = [];

    void Hear(object[] param) => heard.Add(string.Join(",", param));

    [Fact]
    public void DelayedSendsOfAKeyMerge()
    {
        bus.Register("k", Hear);
        bus.IUpdate(1);
        // Both sends fall due at 1 + 0.5 = 1.5. The first one stays, and it goes out only once the
        // time is past 1.5.
        bus.OnlySend(0.5f, "k", "a");
        bus.OnlySend(0.5f, "k", "b");
        bus.IUpdate(1.5f);
        Assert.Empty(heard);
        bus.IUpdate(1.6f);
        bus.IUpdate(9);
        Assert.Equal(["a"], heard);

        bus.OnlySend(0.5f, "k", "c");
        bus.IUpdate(9.2f);
        // Due at 9.7, later than c at 9.5, so d takes its place; otherwise c would be heard at
        // 9.6.
        bus.OnlySend(0.5f, "k", "d");
        bus.IUpdate(9.6f);
        bus.IUpdate(9.8f);
        Assert.Equal(["a", "d"], heard);

        bus.OnlySend(0.5f, "k", "e");
        // An immediate send also cancels the delayed one waiting under its key.
        bus.Send("k", "now");
        bus.IUpdate(20);
        Assert.Equal(["a", "d", "now"], heard);
    }

    [Fact]
    public void AListenerDisturbsNoOther()
    {
        EventFun once = null, late = _ => heard.Add("late");
        // Changes the listener list in the middle of a send. The nested send of y already reaches
        // late, and so does the outer send of x afterwards.
        once = _ => { heard.Add("once"); bus.UnRegister("k", once); bus.Register("k", late); };
        bus.Register("k", _ => throw new InvalidOperationException("broken"));
        bus.Register("k", once);
        bus.Register("k", param => { if ((string)param[0] == "x") bus.Send("k", "y"); });
        bus.Register("k", Hear);
        bus.Register("k", new Destroyed(), _ => heard.Add("dead"));

        bus.Send("k", "x");
        Assert.Equal(["once", "y", "late", "x", "late"], heard);
    }

    [Fact]
    public void AListenerMayAskForTheNextDelayedSend()
    {
        int left = 2;
        bus.Register("k", _ => { heard.Add("tick"); if (--left > 0) bus.OnlySend(1, "k"); });
        bus.OnlySend(1, "k");
        for (int second = 1; second < 9; second++) bus.IUpdate(second * 1.1f);
        Assert.Equal(["tick", "tick"], heard);
    }

    sealed class Destroyed
    {
        /// <summary>
        /// Equal to null while the reference is live, as a destroyed engine object is; the bus must
        /// then skip the listener it owns.
        /// </summary>
        public override bool Equals(object obj) => obj == null;
        public override int GetHashCode() => 0;
    }
}
