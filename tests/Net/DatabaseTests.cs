using System.Diagnostics;
using CServer;
using CSUtils;
using Xunit;

namespace Tests.Net;

[Collection("stage")]
public class DatabaseTests
{
    const string Server = "/usr/sbin/mariadbd";

    sealed class FactWithServerAttribute : FactAttribute
    {
        public FactWithServerAttribute() => Skip = File.Exists(Server) ? null : "Skipped: mariadb-server-core is not installed.";
    }

    [FactWithServer]
    public void The_check_logs_each_row_of_a_real_server_and_never_the_password()
    {
        using Wire wire = new();
        string folder = Directory.CreateDirectory(wire.World.Folder + "/db").FullName;
        File.WriteAllText(folder + "/start.sql", """
            create database zz;
            create table zz.8hao (a int, b varchar(9), c int) character set gb2312;
            insert into zz.8hao values (1, _utf8mb4'音乐', 2), (3, 'x', 4);
            """);
        CSConfig.LoadData($"mysql_server=127.0.0.1\nmysql_port={wire.Port}\nmysql_user=tester\nmysql_password=very-secret");
        CMySql.S_Find();
        Assert.Equal(1, wire.Logged("数据库查询失败5244"));

        string[] arguments =
        [
            "--no-defaults", $"--datadir={folder}", $"--socket={folder}/s", $"--init-file={folder}/start.sql", $"--log-error={folder}/log",
            $"--user={Environment.UserName}", "--bind-address=127.0.0.1", $"--port={wire.Port}",
            "--skip-grant-tables", "--skip-name-resolve",
            "--skip-innodb", "--default-storage-engine=MyISAM",
        ];
        using Process server = Process.Start(new ProcessStartInfo(Server, arguments) { RedirectStandardError = true });
        try
        {
            wire.Until(() =>
            {
                CMySql.S_Find();
                return wire.Logged("数据==") > 0;
            });
        }
        finally
        {
            server.Kill();
            server.WaitForExit();
        }
        Assert.Equal((1, 1, 0), (wire.Logged("数据==1___音乐___2___"), wire.Logged("数据==3___x___4___"), wire.Logged("very-secret")));
    }
}
