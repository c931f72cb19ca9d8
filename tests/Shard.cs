using System.Security.Cryptography;
using System.Text;
using Xunit;
using Xunit.Abstractions;
using Xunit.Sdk;

[assembly: TestCaseOrderer("Tests.Shard", "Tests")]

namespace Tests;

/// <summary>A process has one stage, so ./test runs several side by side. TEST_SHARD=1/3 keeps the second third of the tests.</summary>
public sealed class Shard(IMessageSink messages) : ITestCaseOrderer
{
    readonly DefaultTestCaseOrderer usual = new(messages);

    public IEnumerable<T> OrderTestCases<T>(IEnumerable<T> cases) where T : ITestCase
    {
        string shard = Environment.GetEnvironmentVariable("TEST_SHARD");
        cases = cases.Where(test => test.DisplayName.Contains(nameof(DesktopTests.RealWindowTests)) == (shard == "window"));
        if (shard?.Split('/') is [string index, string count])
            cases = cases.Where(test => SHA1.HashData(Encoding.UTF8.GetBytes(test.DisplayName))[0] % int.Parse(count) == int.Parse(index));
        return usual.OrderTestCases(cases);
    }
}
