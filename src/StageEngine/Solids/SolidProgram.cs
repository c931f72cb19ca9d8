/*
 * Holds the shaders for solids, the locations of their uniforms and the texture that carries bone
 * matrices. The constructor links the program, looks up the locations and ties the bone texture to
 * the second texture unit. For a skinned solid SendBones has to run before its draw, since each
 * call replaces the last pose. ValuesOf turns a finish into the four numbers that the fragment
 * shader reads as its finish uniform.
 */
using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>The one program that draws solids, and where its values go.</summary>
sealed class SolidProgram
{
    /// <summary>
    /// The fragment shader spells this number out in its two light arrays and its loop, so all of
    /// them must change together.
    /// </summary>
    public const int MostLights = 3;

    /// <summary>
    /// The four rows of a Matrix4x4 become the columns of a mat4, which suits the
    /// matrix-times-vector order here without transposing. Dividing by moved.w evens out weights
    /// that do not add up to one: 0.5 and 0.3 leave w at 0.8. With eye.w at 1, toEye runs from the
    /// point to the eye; at 0 it is the same direction everywhere. A rim.x above zero pushes each
    /// corner outwards on the screen by rim; multiplying by gl_Position.w cancels the later
    /// perspective division, so the rim is equally wide at any distance.
    /// </summary>
    const string Vertex = """
        layout(location = 0) in vec3 position;
        layout(location = 1) in vec3 normal;
        layout(location = 2) in vec2 uv;
        layout(location = 3) in vec4 color;
        layout(location = 4) in vec4 boneNumbers;
        layout(location = 5) in vec4 weights;
        uniform mat4 toClip, toWorld, normalToWorld;
        // A row of four texels for the matrix of each bone, so that there may be any number of them.
        uniform sampler2D bones;
        uniform bool isSkinned;
        uniform vec4 eye, pictureBox;
        uniform vec2 rim;
        out vec3 facing, toEye;
        out vec2 at;
        out vec4 tint;
        mat4 bone(float number)
        {
            int row = int(number);
            return mat4(texelFetch(bones, ivec2(0, row), 0), texelFetch(bones, ivec2(1, row), 0),
                texelFetch(bones, ivec2(2, row), 0), texelFetch(bones, ivec2(3, row), 0));
        }
        void main()
        {
            mat4 move = toWorld;
            mat3 turn = mat3(normalToWorld);
            if (isSkinned)
            {
                move = bone(boneNumbers.x) * weights.x;
                if (weights.y > 0.0) move += bone(boneNumbers.y) * weights.y;
                if (weights.z > 0.0) move += bone(boneNumbers.z) * weights.z;
                if (weights.w > 0.0) move += bone(boneNumbers.w) * weights.w;
                turn = mat3(move);
            }
            vec4 moved = move * vec4(position, 1.0);
            vec3 world = moved.xyz / moved.w;
            facing = normalize(turn * normal);
            toEye = eye.xyz - world * eye.w;
            at = pictureBox.xy + uv * pictureBox.zw;
            tint = color;
            // A rim comes a little nearer, so that neighbours at the same height do not swallow it.
            if (rim.x > 0.0) world += toEye * 0.012;
            gl_Position = toClip * vec4(world, 1.0);
            if (rim.x > 0.0)
            {
                vec4 outward = toClip * vec4(facing, 0.0);
                vec2 away = (outward.xy - gl_Position.xy / gl_Position.w * outward.w) / rim;
                gl_Position.xy += away / max(length(away), 1e-6) * rim * gl_Position.w;
            }
        }
        """;

    /// <summary>
    /// Pictures come with their colour already multiplied by opacity, and the result leaves the
    /// same way; a cut-out divides the opacity out again, after the discard has ruled out zero.
    /// Lights reach a little round the side: a dot product of 1 gives 1, 0 gives about 0.23, and
    /// -0.3 gives nothing. The highlight narrows as finish.y grows: a spot of 0.9 yields about 0.53
    /// at 8 but 0.18 at 40. A finish.w above 1 marks a sheer surface, whose colour skips lighting
    /// and fog. fogRange holds the starting distance and one over the fog's length.
    /// </summary>
    const string Fragment = """
        in vec3 facing, toEye;
        in vec2 at;
        in vec4 tint;
        out vec4 color;
        uniform sampler2D picture;
        uniform bool hasPicture;
        uniform vec4 paint, glow, fog, finish;
        uniform vec3 ambient, toLight[3], lightColor[3];
        uniform vec2 fogRange;
        void main()
        {
            vec4 own = paint * tint;
            vec4 over = hasPicture ? texture(picture, at, sharper) : vec4(1.0);
            bool isSheer = finish.w > 1.0;
            vec3 base = own.rgb;
            if (hasPicture && !isSheer)
            {
                if (tint.a > 0.0) base = base * (1.0 - over.a) + over.rgb;
                else
                {
                    // With nothing under it the picture is a cut-out.
                    if (over.a < 0.5) discard;
                    base *= over.rgb / over.a;
                    own.a = paint.a;
                }
            }
            vec3 n = normalize(facing), v = normalize(toEye), mirrored = reflect(-v, n);
            vec3 light = ambient * (1.0 + 0.16 * n.y);
            for (int i = 0; i < 3; i++) light += lightColor[i] * max(0.0, (dot(n, toLight[i]) + 0.3) / 1.3);
            // Shade is a deeper tone of the colour itself, as a painter would mix it, not grey.
            vec3 lit = base * light * mix(0.55 + 0.45 * base, vec3(1.0), min(light.g, 1.0));

            // Metal mirrors a studio: a bright sky, a dark horizon and a pale floor.
            float horizon = mirrored.y + 0.25 * mirrored.x + 0.3;
            float studio = 0.42 + 0.58 * smoothstep(-0.08, 0.3, horizon) + 0.36 * smoothstep(0.25, 0.9, -horizon);
            lit = mix(lit, mix(base * base * 0.55, base * 1.06, studio), finish.z);

            float edge = 1.0 - max(dot(n, v), 0.0);
            float spot = max(dot(mirrored, toLight[0]), 0.0);
            lit += finish.x * (spot / (finish.y - finish.y * spot + spot) + 0.3 * edge * edge * edge);
            lit = mix(mix(lit, base, finish.w), glow.rgb, glow.a);
            lit = mix(lit, fog.rgb, fog.a * clamp((length(toEye) - fogRange.x) * fogRange.y, 0.0, 1.0));
            color = isSheer ? vec4(mix(own.rgb, glow.rgb, glow.a), 1.0) * own.a * over : vec4(min(lit, 1.0) * own.a, own.a);
        }
        """;

    /// <summary>
    /// This program must be in use when values are sent to the locations below.
    /// </summary>
    public readonly uint Handle;
    readonly uint bones;
    public readonly int ToClip, ToWorld, NormalToWorld, IsSkinned, Eye, PictureBox, Rim;
    public readonly int HasPicture, Paint, Glow, Fog, FogRange, Finish, Ambient, ToLight, LightColor;

    /// <summary>
    /// Leaves this program in use and the first texture unit active.
    /// </summary>
    public SolidProgram(GL gl)
    {
        Handle = Shaders.Link(gl, "solid", Vertex, Fragment);
        // Gives -1 for a name the linked program does not use; OpenGL silently ignores values sent
        // there. For an array it is the place of the first element.
        int Place(string name) => gl.GetUniformLocation(Handle, name);
        (ToClip, ToWorld, NormalToWorld) = (Place("toClip"), Place("toWorld"), Place("normalToWorld"));
        IsSkinned = Place("isSkinned");
        (Eye, Rim, Glow) = (Place("eye"), Place("rim"), Place("glow"));
        (PictureBox, HasPicture, Paint, Finish) = (Place("pictureBox"), Place("hasPicture"), Place("paint"), Place("finish"));
        (Fog, FogRange) = (Place("fog"), Place("fogRange"));
        (Ambient, ToLight, LightColor) = (Place("ambient"), Place("toLight"), Place("lightColor"));

        bones = gl.GenTexture();
        // Nothing else uses the second unit, so the bones stay there.
        gl.ActiveTexture(TextureUnit.Texture1);
        gl.BindTexture(TextureTarget.Texture2D, bones);
        // Many cards can't blend numbers of this size, and would read them as black.
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)TextureMinFilter.Nearest);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)TextureMagFilter.Nearest);
        gl.ActiveTexture(TextureUnit.Texture0);
        // A uniform is set on the program in use, so this has to come before the bones sampler is
        // pointed at unit 1.
        gl.UseProgram(Handle);
        gl.Uniform1(Place("bones"), 1);
    }

    /// <summary>The bones of the skin that is drawn next.</summary>
    public unsafe void SendBones(GL gl, ReadOnlySpan<Matrix4x4> pose)
    {
        // The upload goes to whatever is bound to the active unit, hence the switch to the bones
        // and the way back, so that later texture calls do not hit them.
        gl.ActiveTexture(TextureUnit.Texture1);
        // Each matrix fills one row of four texels, so 20 bones make a texture 4 wide and 20 high.
        // OpenGL has read the data when the call returns, so the memory need be pinned no longer
        // than that.
        fixed (Matrix4x4* data = pose)
            gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba32f, 4, (uint)pose.Length, 0,
                PixelFormat.Rgba, PixelType.Float, data);
        gl.ActiveTexture(TextureUnit.Texture0);
    }

    /// <summary>
    /// Needs the same OpenGL context as the constructor; nothing may be drawn with this object
    /// afterwards.
    /// </summary>
    public void Delete(GL gl)
    {
        gl.DeleteProgram(Handle);
        gl.DeleteTexture(bones);
    }

    /// <summary>Strength and tightness of the highlight, how much it mirrors, how much it ignores the light.</summary>
    public static Vector4 ValuesOf(Finish finish) => finish switch
    {
        StageEngine.Finish.Satin => new(0.12f, 8, 0, 0),
        StageEngine.Finish.Gloss => new(0.4f, 40, 0, 0),
        StageEngine.Finish.Metal => new(0.6f, 24, 0.85f, 0),
        StageEngine.Finish.Unlit => new(0, 1, 0, 1),
        StageEngine.Finish.Sheer => new(0, 1, 0, 2),
        _ => new(0, 1, 0, 0),
    };
}
