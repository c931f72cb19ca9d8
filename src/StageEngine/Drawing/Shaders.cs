using Silk.NET.OpenGL;

namespace StageEngine;

/// <summary>The programs of the 2D batch. Textures are premultiplied; vertex colours are not.</summary>
static class Shaders
{
    const string Vertex = """
        layout(location = 0) in vec3 position;
        layout(location = 1) in vec2 uv;
        layout(location = 2) in vec4 color;
        uniform mat4 toClip;
        out vec2 at;
        out vec4 tint;
        void main()
        {
            at = uv;
            tint = vec4(color.rgb * color.a, color.a);
            gl_Position = toClip * vec4(position, 1.0);
        }
        """;

    const string FragmentStart = """
        in vec2 at;
        in vec4 tint;
        out vec4 color;
        uniform sampler2D picture;
        uniform vec4 streak;
        uniform vec4 box;
        uniform float least;
        void main()
        {
            color = texture(picture, at, sharper) * tint;

        """;

    static string Body(MaterialEffect effect) => effect switch
    {
        MaterialEffect.Grey => "color.rgb = vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114)));",
        // A band of light crosses the picture, tilted by the angle; x is its distance from the band's middle.
        MaterialEffect.Streak => """
            vec2 inside = (at - box.xy) / (box.zw - box.xy);
            float slope = 1.0 / tan(radians(clamp(streak.x, 1.0, 179.0)));
            float reach = abs(slope) + 1.0 + 2.0 * streak.y;
            float x = inside.x + slope * inside.y - (streak.z * reach - streak.y - max(-slope, 0.0));
            color.rgb += color.a * 0.6 * (1.0 - smoothstep(0.0, streak.y, abs(x)));
            """,
        MaterialEffect.Mask => "if (color.a < least) discard;",
        _ => "",
    };

    public static uint Build(GL gl, MaterialEffect effect) => Link(gl, effect.ToString(), Vertex, FragmentStart + Body(effect) + "\n}");

    public static uint Link(GL gl, string name, string vertexSource, string fragmentSource)
    {
        uint program = gl.CreateProgram();
        uint vertex = Compile(gl, ShaderType.VertexShader, vertexSource), fragment = Compile(gl, ShaderType.FragmentShader, fragmentSource);
        gl.AttachShader(program, vertex);
        gl.AttachShader(program, fragment);
        gl.LinkProgram(program);
        gl.DeleteShader(vertex);
        gl.DeleteShader(fragment);
        if (gl.GetProgram(program, ProgramPropertyARB.LinkStatus) == 0)
            throw new InvalidOperationException($"The program '{name}' does not link: {gl.GetProgramInfoLog(program)}");
        return program;
    }

    /// <summary>
    /// What stands above every source: each kind of context wants a first line of its own.
    /// Reduced pictures stay a little crisper than the rule of the card would have them; cards count that in 256ths.
    /// </summary>
    static string Head(GL gl)
    {
        bool isEmbedded = gl.GetStringS(StringName.Version).StartsWith("OpenGL ES", StringComparison.Ordinal);
        string version = isEmbedded ? "#version 300 es\nprecision highp float;\nprecision highp sampler2D;" : "#version 330 core";
        return $"{version}\nconst float sharper = {(Gpu.IsCard ? -102 : -179)}.0 / 256.0;\n";
    }

    static uint Compile(GL gl, ShaderType type, string source)
    {
        uint shader = gl.CreateShader(type);
        gl.ShaderSource(shader, Head(gl) + source);
        gl.CompileShader(shader);
        if (gl.GetShader(shader, ShaderParameterName.CompileStatus) == 0)
            throw new InvalidOperationException($"A {type} does not compile: {gl.GetShaderInfoLog(shader)}");
        return shader;
    }
}
