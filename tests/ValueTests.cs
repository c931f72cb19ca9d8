/*
 * Pins the rotation convention: a positive quarter turn about y takes forward to right, within
 * rounding.
 */
using StageEngine;
using Xunit;

public class ValueTests
{
    [Fact]
    public void A_quarter_turn_about_y_takes_forward_to_right()
    {
        Vector3 turned = Quaternion.Euler(0, 90, 0) * Vector3.forward;
        Assert.True(Vector3.Distance(turned, Vector3.right) < 1e-5f, turned.ToString());
    }
}
