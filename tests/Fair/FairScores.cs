namespace Fair;

/// <summary>
/// Ordinary songs, as a teacher brings them: what samples leave out is in here. Written around middle c; <see cref="FairScore.Write"/>
/// moves them to where an instrument can play them.
/// </summary>
static class FairScores
{
    /// <summary>The right hand above middle c, the left one below it. Only games with two staves get it.</summary>
    public const string TwoHands = "two hands";

    /// <summary>Neither quick nor slow, and nothing but notes: for those who play roughly.</summary>
    public const string Steady = "quarters and eighths";

    const string Mixed =
        "`4 4 8 8 4 `,c e g a g; `8 8 4 16 16 16 16 4 `,f d e f e d c e; `4 8 8 2 `,g a g e; `8 8 8 8 4 4 `,c d e f g c;";

    public static readonly (string Name, string Text)[] All =
    [
        ("mixed lengths", $"@M{{\\time 4/4 \\tempo 97 \\key C}}, `1 `,o; {Mixed}"),
        (Steady, """
            @M{\time 4/4 \tempo 100 \key C}, `1 `,o; `4 4 4 4 `,c e g a; `8 8 8 8 8 8 8 8 `,f d e f e d c e; `4 8 8 4 4 `,g a g e c;
            """),
        ("ties, rests and chords", """
            @M{\time 4/4 \tempo 90 \key C}, `1 `,o; `4 4 2 `,c e g; `4 4 4 4 `,~g e o c; `2 2 `,c+e g; `4 4 4 4 `,o d ~d f;
            `4 8 8 2 `,e+g d e ~e; `4 4 2 `,g o c;
            """),
        ("a bass held under a melody", """
            @M{\time 4/4 \tempo 80 \key C}, `1 `,o; `4 4 4 4 `,c+g ~c+a ~c+g c+a; `4 4 2 `,c+e ~c+g c+a;
            """),
        ("dots and triplets", """
            @M{\time 4/4 \tempo 97 \key C}, `1 `,o; `4. 8 4. 8 `,c d e f; `8:3 8:3 8:3 4 2 `,g f e d c; `4 8. 16 2 `,e g a g;
            `4 4 8:3 8:3 8:3 4 `,c e g a g e;
            """),
        ("an upbeat", "@M{\\time 3/4 \\tempo 110 \\key C}, `2 4 `,o g; `4 4 4 `,c e g; `2 4 `,a g; `4 4 4 `,f e d; `2. `,c;"),
        ("a note at once", "@M{\\time 4/4 \\tempo 100 \\key C}, `4 4 4 4 `,c d e f; `4 4 2 `,g a g; `8 8 4 2 `,f e d c;"),
        ("changes of tempo and metre", """
            @M{\time 4/4 \tempo 80 \key C}, `1 `,o; `4 4 8 8 4 `,c e g a g; @M{\time 3/4 \tempo 120}, `4 4 4 `,f d e; `2 4 `,g c;
            @M{\time 6/8 \tempo 100}, `8 8 8 4. `,e f g a; `4. 4 8 `,g e d; @M{\time 4/4 \tempo 66}, `4 4 2 `,e d c;
            """),
        ("slow", $"@M{{\\time 4/4 \\tempo 50 \\key C}}, `1 `,o; `4 4 8 8 4 `,c e g a g; `8 8 4 2 `,f d e c;"),
        ("fast", "@M{\\time 4/4 \\tempo 160 \\key C}, `1 `,o; `4 4 8 8 4 `,c e g a g; `4 4 2 `,f d e; `8 8 8 8 4 4 `,c d e f g c;"),
        ("another key", "@M{\\time 4/4 \\tempo 96 \\key G}, `1 `,o; `4 4 2 `,g a b; `4 4 2 `,d f# g; `4 8 8 2 `,a b a g;"),
        (TwoHands, """
            @Stave{\program 0 \part 1} @M{\time 4/4 \tempo 90 \key C}, `1 `,o; `4 4 4 4 `,e d c d; `1 `,g; `4 4 2 `,o e c;
            `2 2 `,c+e d; `4 8 8 2 `,g' e' c' g; `1 `,c+e;
            @Stave{\program 0 \clef 2 \part 1} `1 `,o; `2 2 `,c, g,; `4 4 4 4 `,c, e, g, e,; `4 4 2 `,f, o e,;
            `2 2 `,g, ~g,; `2 2 `,c, e,; `1 `,c,;
            """),
        ("words", "@M{\\time 4/4 \\tempo 96 \\key C}, `1 `,o; `4 4 4 4 `,c c g g; `4 4 2 `,a a g; @L \"一 闪 一 闪 亮 晶 晶\""),
    ];
}
