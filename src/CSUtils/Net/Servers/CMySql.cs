using CSUtils;
using MySqlConnector;

namespace CServer;

/// <summary>
/// A check of the developers' database, with the settings "mysql_server", "mysql_port", "mysql_user" and "mysql_password".
/// </summary>
public static class CMySql
{
    const string tag = "CMySql", Query = "select * from zz.8hao";
    const int DefaultPort = 3306;

    /// <summary>Logs every row of the test table.</summary>
    public static void S_Find()
    {
        try
        {
            using var connection = new MySqlConnection(ConnectionText());
            connection.Open();
            using var command = new MySqlCommand(Query, connection);
            using MySqlDataReader rows = command.ExecuteReader();
            while (rows.Read()) CLog.i(tag, "数据==" + string.Concat(Enumerable.Range(0, rows.FieldCount).Select(i => rows[i] + "___")));
        }
        catch (Exception e) { CLog.Ee(tag, "数据库查询失败5244 ", e); }
    }

    static string ConnectionText()
    {
        string server = CSConfig.GetStr("mysql_server");
        if (server == "") throw new InvalidOperationException("The setting mysql_server is missing");
        return new MySqlConnectionStringBuilder
        {
            Server = server,
            Port = (uint)CSConfig.GetInt("mysql_port", DefaultPort),
            UserID = CSConfig.GetStr("mysql_user"),
            Password = CSConfig.GetStr("mysql_password"),
            CharacterSet = "gb2312",
            Pooling = false,
        }.ConnectionString;
    }
}

// In this file because some file systems could not tell the two names apart.

/// <summary>The shape of a database service that the servers do not have: it keeps nothing and finds nothing.</summary>
public class CMysql
{
    public void S_链接信息设置(string zIP, string z端口, string z用户名, string z密码) { }
    public List<string> S_查询(string linq) => null;
    public Dictionary<uint, string> S_玩家数据_键值对查询表(string z玩家数据库地址) => null;
    public bool S_操作(string linq) => false;
}
