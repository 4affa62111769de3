/*
 * Builds the GLSL sources of the built-in programs from shared pieces of text. A table joins each
 * program name to one vertex shader and up to five fragment parts. FindProgramText looks a name
 * up, works out how long the uniform arrays may be and lets Assemble put the common heads in
 * front, fill in the array length and the alpha test, and note which keywords the fragment text
 * mentions. The pieces depend on each other through names alone: a part may use what an earlier
 * part declares, and a fragment input needs a vertex output of the same name and type. Nothing is
 * compiled here, so a mismatch only shows when the device compiles or links the program.
 */
#include "runtime/graphics/gl/ProgramText.h"

#include <algorithm>
#include <utility>

#include "runtime/graphics/BuiltInShaders.h"

namespace runtime {

namespace {

// Goes in front of both stages, so the Frame block is declared identically in each, as linking
// demands of a shared block. The precision lines matter most to the fragment stage, where GLSL ES
// has no default for float. GLSL ES wants its #version line before all of this text.
constexpr char kHead[] = R"(
precision highp float;
precision highp int;
precision highp sampler2D;

layout(std140) uniform Frame {
    mat4 uViewProjection;
    mat4 uView;
    vec4 uEye;
    vec4 uAmbient[3];  // from above, the sides and below
    vec4 uFog;   // how it grows (0 not at all, else the number of its mode), density, start, end
    vec4 uTime;  // x: seconds
};
)";

// The texture's colour is in every program; so is its scale and offset.
constexpr char kVertexHead[] = R"(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec4 aTangent;
layout(location = 3) in vec4 aColor;
layout(location = 4) in vec4 aUv;
layout(location = 5) in vec4 aUv1;
layout(location = 6) in vec4 aUv2;
layout(location = 7) in vec4 aUv3;
uniform mat4 uWorld;
uniform vec4 _MainTex_ST;
out vec2 vUv;

vec2 MainUv() {
    return aUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
}
)";

// In front of each fragment shader. vUv comes from kVertexHead, and each vertex shader here writes
// it, even the sky's, whose fragment part does not read it.
constexpr char kFragmentHead[] = R"(
uniform sampler2D _MainTex;
in vec2 vUv;
out vec4 oColor;
)";

// ---- Things in the scene -------------------------------------------------------------------------------------------

constexpr char kSceneVertex[] = R"(
uniform mat3 uNormal;
out vec4 vColor;
out vec3 vNormal;
out vec3 vPlace;
out vec2 vUv1;
out float vDepth;

void main() {
    vec4 place = uWorld * vec4(aPosition, 1.0);
    gl_Position = uViewProjection * place;
    vPlace = place.xyz;
    vDepth = -(uView * place).z;
    vNormal = uNormal * aNormal;
    vColor = aColor;
    vUv = MainUv();
    vUv1 = aUv1.xy;
}
)";

// Mixes towards the fog colour by what is left of the own colour. In mode 1, with start 10, end 50
// and depth 20, left is (50 - 20) / 40 = 0.75. The max avoids a division by zero where start and
// end coincide. Mode 0 leaves the colour as it is. The vertex shader has to write vDepth, the
// distance along the view, positive in front of the eye.
constexpr char kFog[] = R"(
uniform vec4 uFogColor;
in float vDepth;

vec3 Fogged(vec3 color) {
    float left = 1.0;
    if (uFog.x == 1.0) {
        left = (uFog.w - vDepth) / max(uFog.w - uFog.z, 0.0001);
    } else if (uFog.x == 2.0) {
        left = exp(-uFog.y * vDepth);
    } else if (uFog.x == 3.0) {
        float thick = uFog.y * vDepth;
        left = exp(-thick * thick);
    }
    return mix(uFogColor.rgb, color, clamp(left, 0.0, 1.0));
}
)";

constexpr char kLitFragment[] = R"(
layout(std140) uniform Lights {
    vec4 uLightPlace[8];      // xyz the position, or the direction to the light with w = 0
    vec4 uLightColor[8];      // w: the range
    vec4 uLightDirection[8];  // of a spot; w: the cosine at its edge, -1 all round
    vec4 uLightCount;
};
uniform vec4 _Color;
uniform sampler2D uLightMap;
uniform vec4 uLightMapPlace;  // scale and offset
uniform float uLightMapScale;  // 0: there is none
in vec3 vNormal;
in vec3 vPlace;
in vec2 vUv1;

vec3 Light(vec3 normal) {
    if (uLightMapScale > 0.0) {
        return texture(uLightMap, vUv1 * uLightMapPlace.xy + uLightMapPlace.zw).rgb * uLightMapScale;
    }
    vec3 sum = mix(uAmbient[1].rgb, (normal.y > 0.0 ? uAmbient[0] : uAmbient[2]).rgb, abs(normal.y));
    for (int i = 0; i < int(uLightCount.x); ++i) {
        vec3 way = uLightPlace[i].xyz - vPlace * uLightPlace[i].w;
        float far = length(way);
        way /= max(far, 0.00001);
        float strength = max(dot(normal, way), 0.0);
        if (uLightPlace[i].w > 0.0) {
            float left = clamp(1.0 - far * far / max(uLightColor[i].w * uLightColor[i].w, 0.00001), 0.0, 1.0);
            strength *= left * left;
            float edge = uLightDirection[i].w;
            if (edge > -1.0) {
                strength *= smoothstep(edge, mix(edge, 1.0, 0.3), -dot(way, uLightDirection[i].xyz));
            }
        }
        sum += uLightColor[i].rgb * strength;
    }
    return sum;
}
)";

// Takes the place of kLamps in the programs without lamps, so that kLitMain can call Lamps() in
// either case.
constexpr char kNoLamps[] = R"(
vec3 Lamps() {
    return vec3(0.0);
}
)";

// Five lamps that fade evenly with distance and ignore the normal: with a radius of 8 in place.w,
// 0.75 is left at distance 2. A lamp whose colour or alpha is 0 adds nothing. It reads vPlace, so
// it has to follow kLitFragment.
constexpr char kLamps[] = R"(
uniform vec4 _centerPos, _centerPos0, _centerPos1, _centerPos2, _centerPos3;
uniform vec4 _maskColor, _maskColor0, _maskColor1, _maskColor2, _maskColor3;

vec3 Lamp(vec4 place, vec4 color) {
    return color.rgb * color.a * clamp(1.0 - distance(vPlace, place.xyz) / max(place.w, 0.0001), 0.0, 1.0);
}
vec3 Lamps() {
    return Lamp(_centerPos, _maskColor) + Lamp(_centerPos0, _maskColor0) + Lamp(_centerPos1, _maskColor1) +
           Lamp(_centerPos2, _maskColor2) + Lamp(_centerPos3, _maskColor3);
}
)";

// The CUT line is no GLSL; Assemble turns it into the alpha test or an empty line. The test sees
// the alpha after _Color and comes before the lighting. Without a normal the division yields a
// zero vector instead of an undefined one, which leaves the side ambient light and the lamps. Fog
// changes the colour but not the alpha.
constexpr char kLitMain[] = R"(
void main() {
    vec4 color = texture(_MainTex, vUv) * _Color;
    CUT
    vec3 normal = vNormal / max(length(vNormal), 0.00001);  // a mesh may have none
    oColor = vec4(Fogged(color.rgb * (Light(normal) + Lamps())), color.a);
}
)";

// Declares _Color itself, as kLitFragment, which does so for the lit programs, is not among its
// parts. It has the same CUT line as kLitMain.
constexpr char kUnlitMain[] = R"(
uniform vec4 _Color;
void main() {
    vec4 color = texture(_MainTex, vUv) * _Color;
    CUT
    oColor = vec4(Fogged(color.rgb), color.a);
}
)";

// A part of its own, placed before the main part, because the test that replaces CUT reads
// _Cutoff. Programs that do not cut out go without the uniform.
constexpr char kCutoffDeclared[] = "uniform float _Cutoff;\n";

// Does not sample _MainTex: the surface has one colour, changed only by the fog.
constexpr char kFlatFragment[] = R"(
uniform vec4 _Color;
void main() {
    oColor = vec4(Fogged(_Color.rgb), _Color.a);
}
)";

// Flattens the mesh along _SDirection.xyz onto the plane y = _SDirection.w. A vertex at y = 3 with
// the plane at 1 and the direction (1, -2, 0) gets the factor (1 - 3) / -2 = 1 and lands at y = 1,
// shifted by 1 in x. A nearly level direction never meets the plane and would divide by almost
// zero, so those vertices go beyond the far plane, where they are clipped. The shift in z is
// multiplied by w so that it is the same 0.0005 after the perspective division at any distance.
constexpr char kShadowVertex[] = R"(
uniform vec4 _SDirection;
out float vDepth;
void main() {
    vec4 place = uWorld * vec4(aPosition, 1.0);
    vUv = MainUv();
    if (abs(_SDirection.y) < 0.0001) {
        vDepth = 0.0;
        gl_Position = vec4(0.0, 0.0, 2.0, 1.0);  // out of sight
        return;
    }
    place.xyz += _SDirection.xyz * ((_SDirection.w - place.y) / _SDirection.y);
    vDepth = -(uView * place).z;
    gl_Position = uViewProjection * place;
    gl_Position.z -= 0.0005 * gl_Position.w;  // before the ground it lies on
}
)";

// Half transparent black, faded into the fog. Where triangles of the flattened mesh overlap,
// blending would darken a pixel more than once, which is why FindProgramText sets oncePerPixel for
// this program.
constexpr char kShadowFragment[] = R"(
void main() {
    oColor = vec4(Fogged(vec3(0.0)), 0.5);
}
)";

// Serves two vertex shaders: kSceneVertex passes the colour of the mesh as vColor,
// kUnlitMergedVertex one from its array.
constexpr char kSpriteFragment[] = R"(
uniform vec4 _Color;
in vec4 vColor;
void main() {
    vec4 color = texture(_MainTex, vUv) * _Color * vColor;
    oColor = vec4(Fogged(color.rgb), color.a);
}
)";

constexpr char kUnlitMergedVertex[] = R"(
uniform vec4 _ArrColor[ENTRIES];
uniform int _ArrColor_Count;
out vec4 vColor;
out float vDepth;
void main() {
    vec4 place = uWorld * vec4(aPosition, 1.0);
    gl_Position = uViewProjection * place;
    vDepth = -(uView * place).z;
    vColor = _ArrColor[clamp(int(aUv2.x + 0.5), 0, min(_ArrColor_Count, ENTRIES) - 1)];
    vUv = MainUv();
}
)";

// Only the alpha of the texture counts, as the coverage of the glyph; the colour comes from _Color
// and the vertices.
constexpr char kTextFragment[] = R"(
uniform vec4 _Color;
in vec4 vColor;
void main() {
    vec4 color = _Color * vColor;
    oColor = vec4(Fogged(color.rgb), color.a * texture(_MainTex, vUv).a);
}
)";

// The factor 2 makes a tint of 0.5 neutral and leaves room to brighten. fract keeps the scroll
// offset small, so that texture coordinates stay precise as the time grows; a speed of 0.25 after
// 10 seconds gives 2.5 and thus 0.5, the same place on a repeating texture. vPlace is only xy
// here, unlike the vec3 of kSceneVertex, so the fragment parts cannot be exchanged.
constexpr char kParticleVertex[] = R"(
uniform vec4 _TintColor;
uniform float _MMultiplier;
uniform vec4 _DetailTex_ST;
uniform float _ScrollX;
uniform float _ScrollY;
uniform float _Scroll2X;
uniform float _Scroll2Y;
out vec4 vColor;
out vec2 vUv1;
out vec2 vPlace;
out float vDepth;

void main() {
    vec4 place = uWorld * vec4(aPosition, 1.0);
    gl_Position = uViewProjection * place;
    vPlace = place.xy;
    vDepth = -(uView * place).z;
    vColor = 2.0 * _TintColor * aColor * _MMultiplier;
    vUv = MainUv() + fract(vec2(_ScrollX, _ScrollY) * uTime.x);
    vUv1 = aUv.xy * _DetailTex_ST.xy + _DetailTex_ST.zw + fract(vec2(_Scroll2X, _Scroll2Y) * uTime.x);
}
)";

// _ClipRange0 holds left, top, right and bottom in world units here, not the scale and offset that
// the user interface keeps under this name. All zeros mean no clipping. Tint and multiplier can
// lift the alpha above 1, which would upset blending, so it is clamped, while the colour may stay
// brighter.
constexpr char kParticleFragment[] = R"(
uniform sampler2D _DetailTex;
uniform vec4 _ClipRange0;
in vec4 vColor;
in vec2 vUv1;
in vec2 vPlace;
void main() {
    if (_ClipRange0 != vec4(0.0) &&
        (any(lessThan(vPlace, _ClipRange0.xw)) || any(greaterThan(vPlace, _ClipRange0.zy)))) {
        discard;
    }
    vec4 color = texture(_MainTex, vUv) * texture(_DetailTex, vUv1) * vColor;
    oColor = vec4(Fogged(color.rgb), clamp(color.a, 0.0, 1.0));
}
)";

// Many particle objects in one mesh, with aUv1.x as the entry of each vertex. Three rows are
// enough for an affine matrix, as the last would be 0, 0, 0, 1, and this saves a vector per entry.
// Its seven arrays are what FindProgramText divides the room by. The texture coordinates go
// through the entry's transform first and its frame second: a frame of (0.5, 0, 0.5, 0.5) maps 0
// to 1 onto 0.5 to 1 across and 0 to 0.5 upwards.
constexpr char kParticleMergedVertex[] = R"(
uniform vec4 _TransRow0[ENTRIES];
uniform vec4 _TransRow1[ENTRIES];
uniform vec4 _TransRow2[ENTRIES];
uniform vec4 _TintColorArr[ENTRIES];
uniform vec4 _UVFrame1[ENTRIES];
uniform vec4 _UVTransform1[ENTRIES];
uniform float _MMultiplierArr[ENTRIES];
out vec4 vColor;
out float vDepth;

void main() {
    int entry = clamp(int(aUv1.x + 0.5), 0, ENTRIES - 1);
    vec4 own = vec4(aPosition, 1.0);
    vec4 place = uWorld * vec4(dot(_TransRow0[entry], own), dot(_TransRow1[entry], own), dot(_TransRow2[entry], own), 1.0);
    gl_Position = uViewProjection * place;
    vDepth = -(uView * place).z;
    vColor = 2.0 * _TintColorArr[entry] * aColor * _MMultiplierArr[entry];
    vec2 uv = MainUv() * _UVTransform1[entry].zw + _UVTransform1[entry].xy;
    vUv = uv * _UVFrame1[entry].zw + _UVFrame1[entry].xy;
}
)";

// The merged variant has neither a detail texture nor a clip range; the alpha is clamped for the
// same reason as in kParticleFragment.
constexpr char kParticleMergedFragment[] = R"(
in vec4 vColor;
void main() {
    vec4 color = texture(_MainTex, vUv) * vColor;
    oColor = vec4(Fogged(color.rgb), clamp(color.a, 0.0, 1.0));
}
)";

// The mesh is centred on the eye and ignores uWorld, so the camera never gets nearer to it. Taking
// w for z makes the depth exactly 1 after the division, the far plane, so a depth test has to let
// equal values pass for the sky to appear on a cleared buffer.
constexpr char kSkyVertex[] = R"(
out vec3 vWay;
void main() {
    vWay = aPosition;
    gl_Position = (uViewProjection * vec4(uEye.xyz + aPosition, 1.0)).xyww;
    vUv = vec2(0.0);
}
)";

// Reads one picture of the whole surroundings by direction; the factors are 1 / (2 pi) and 1 / pi.
// Looking along +z gives u = 0.5, straight up gives v = 1. The direction is normalized per pixel
// because interpolation shortens it, and clamped because asin is undefined just past 1.
// _MainTex_ST is declared again since kVertexHead goes into the vertex text only.
constexpr char kSkyFragment[] = R"(
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
in vec3 vWay;
void main() {
    vec3 way = normalize(vWay);
    vec2 uv = vec2(atan(way.x, way.z) * 0.15915494 + 0.5, asin(clamp(way.y, -1.0, 1.0)) * 0.31830989 + 0.5);
    oColor = vec4((texture(_MainTex, uv * _MainTex_ST.xy + _MainTex_ST.zw) * _Color).rgb, 1.0);
}
)";

// ---- Rectangles on the screen --------------------------------------------------------------------------------------

constexpr char kQuadsVertex[] = R"(
uniform vec4 _PosOffset[ENTRIES];
uniform vec4 _UVOffset[ENTRIES];
uniform vec4 _Color[ENTRIES];
uniform int _PosOffset_Count;
uniform int _UVOffset_Count;
uniform int _Color_Count;
out vec4 vColor;

int Entry(int count) {  // a single vector serves every rectangle
    return clamp(int(aPosition.z + 0.5), 0, min(count, ENTRIES) - 1);
}

void main() {
    vec4 place = _PosOffset[Entry(_PosOffset_Count)];
    vec4 part = _UVOffset[Entry(_UVOffset_Count)];
    gl_Position = vec4(place.xy + aPosition.xy * place.zw, 0.0, 1.0);
    vUv = MainUv() * part.zw + part.xy;
    vColor = _Color[Entry(_Color_Count)];
}
)";

// Each corner has its own entry, already in clip space, and four in a row form a rectangle, so
// corner 9 belongs to rectangle 2 and takes its colour. Rectangles beyond _Color_Count take the
// last colour, and that count must be at least 1. The lengths are fixed at 48 rectangles, so the
// array room given to FindProgramText does not change this program.
constexpr char kQuadTextVertex[] = R"(
uniform vec4 _PosUV[192];
uniform vec4 _Color[48];
uniform int _Color_Count;
out vec4 vColor;

void main() {
    int corner = clamp(int(aPosition.z + 0.5), 0, 191);
    gl_Position = vec4(_PosUV[corner].xy, 0.0, 1.0);
    vUv = _PosUV[corner].zw;
    vColor = _Color[min(corner / 4, min(_Color_Count, 48) - 1)];
}
)";

// Rectangles on the screen have no depth in the scene, hence no fog here or in the text variant.
constexpr char kVertexColorFragment[] = R"(
in vec4 vColor;
void main() {
    oColor = texture(_MainTex, vUv) * vColor;
}
)";

// As in kTextFragment, the texture gives only the coverage.
constexpr char kVertexColorTextFragment[] = R"(
in vec4 vColor;
void main() {
    oColor = vec4(vColor.rgb, vColor.a * texture(_MainTex, vUv).a);
}
)";

// ---- The user interface --------------------------------------------------------------------------------------------

constexpr char kUiVertex[] = R"(
uniform vec4 _PanelAlphaMix;
uniform vec4 _ClipRange0;
uniform vec4 _ClipRange1;
uniform vec4 _ClipRange2;
uniform vec4 _ClipRange4;  // the fourth
uniform vec4 _ClipArgs1;
uniform vec4 _ClipArgs2;
uniform vec4 _ClipArgs3;
out vec4 vColor;
out vec4 vSource;
out vec2 vUv1;
out vec4 vClip01;
out vec4 vClip23;
out float vGray;

vec2 Turned(vec4 range, vec4 arguments) {
    vec2 turn = arguments.zw;  // sine and cosine
    vec2 p = vec2(aPosition.x * turn.y - aPosition.y * turn.x, aPosition.x * turn.x + aPosition.y * turn.y);
    return p * range.zw + range.xy;
}

void main() {
    gl_Position = uViewProjection * (uWorld * vec4(aPosition, 1.0));
    vGray = step(_PanelAlphaMix.y, aUv.y);
    vUv = vec2(aUv.x, aUv.y - 20.0 * vGray) * _MainTex_ST.xy + _MainTex_ST.zw;
    vUv1 = aUv1.xy;
    vColor = aColor;
    vSource = aTangent;
    vClip01 = vec4(aPosition.xy * _ClipRange0.zw + _ClipRange0.xy, Turned(_ClipRange1, _ClipArgs1));
    vClip23 = vec4(Turned(_ClipRange2, _ClipArgs2), Turned(_ClipRange4, _ClipArgs3));
}
)";

// Clips and fades what the user interface parts hand to Put. Within a range p runs from -1 to 1,
// and arguments.xy set how sharp the edge is: at p.x = 0.95 with a sharpness of 10, 0.05 * 10 =
// 0.5 is shown. A range of all zeros does not clip. The alpha of _ClipTex always counts, so an
// opaque texture has to be bound when none is wanted. vGray is 1 where kUiVertex found a v of at
// least _PanelAlphaMix.y, which marks the vertex as grey. uPremultiplied is declared by Assemble
// before this part.
constexpr char kUiHead[] = R"(
uniform sampler2D _MainTex_Alpha;
uniform sampler2D _ClipTex;
uniform vec4 _ClipRange0;
uniform vec4 _ClipRange1;
uniform vec4 _ClipRange2;
uniform vec4 _ClipRange4;
uniform vec4 _ClipArgs0;
uniform vec4 _ClipArgs1;
uniform vec4 _ClipArgs2;
uniform vec4 _ClipArgs3;
in vec4 vColor;
in vec4 vSource;
in vec2 vUv1;
in vec4 vClip01;
in vec4 vClip23;
in float vGray;

float Inside(vec2 p, vec4 range, vec4 arguments) {
    vec2 inner = (1.0 - abs(p)) * arguments.xy;
    return range == vec4(0.0) ? 1.0 : clamp(min(inner.x, inner.y), 0.0, 1.0);
}

float Shown() {
    return texture(_ClipTex, vClip01.xy * 0.5 + 0.5).a *
           Inside(vClip01.xy, _ClipRange0, _ClipArgs0) * Inside(vClip01.zw, _ClipRange1, _ClipArgs1) *
           Inside(vClip23.xy, _ClipRange2, _ClipArgs2) * Inside(vClip23.zw, _ClipRange4, _ClipArgs3);
}

void Put(vec4 color) {
    float shown = Shown();
    color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), vGray);
    // Where the colour already contains its alpha, that has to fade, too.
    oColor = uPremultiplied > 0.0 ? color * shown : vec4(color.rgb, color.a * shown);
}
)";

// Colour and alpha may come from two textures, the alpha from the red channel of the second.
// Without a separate one, _MainTex_Alpha has to read as 1 or the picture disappears.
constexpr char kUiFragment[] = R"(
void main() {
    vec4 color = texture(_MainTex, vUv) * vColor;
    color.a *= texture(_MainTex_Alpha, vUv).r;
    Put(color);
}
)";

constexpr char kUiTextFragment[] = R"(
void main() {
    Put(vec4(vColor.rgb, vColor.a * texture(_MainTex, vUv).a));
}
)";

// The vertex colour carries two things: a component above one half selects that channel of the
// texture, and its place within its half is the colour. So 0.245 and 0.755 both mean a colour of
// 0.5, but only the second selects the channel. Thus up to four glyph sheets fit into one texture.
// With several channels selected the sum is capped at 1.
constexpr char kUiPackedFragment[] = R"(
void main() {
    vec4 picked = step(0.500001, vColor);
    vec4 color = clamp((vColor - picked * 0.51) / 0.49, 0.0, 1.0);
    Put(vec4(color.rgb, color.a * min(dot(texture(_MainTex, vUv), picked), 1.0)));
}
)";

// The mask has texture coordinates of its own, vUv1, so it can stay in place while the picture is
// moved or cropped.
constexpr char kUiMaskedFragment[] = R"(
uniform sampler2D _Mask;
void main() {
    vec4 color = texture(_MainTex, vUv) * vColor;
    color.a *= texture(_MainTex_Alpha, vUv).r * texture(_Mask, vUv1).a;
    Put(color);
}
)";

// The vertices choose through the tangent, so pictures and text from two textures can share one
// draw call: vSource.x selects the texture, and vSource.y above 0.5 uses only its alpha, as for
// text. The separate alpha texture belongs to the first texture alone.
constexpr char kUiMergedFragment[] = R"(
uniform sampler2D _Texture2;
void main() {
    vec4 first = texture(_MainTex, vUv);
    first.a *= texture(_MainTex_Alpha, vUv).r;
    vec4 color = vSource.x < 0.5 ? first : texture(_Texture2, vUv);
    Put(vSource.y > 0.5 ? vec4(vColor.rgb, vColor.a * color.a) : color * vColor);
}
)";

// ---- Image steps ---------------------------------------------------------------------------------------------------

constexpr char kImageVertex[] = R"(
void main() {
    gl_Position = uViewProjection * (uWorld * vec4(aPosition, 1.0));
    vUv = MainUv();
}
)";

constexpr char kCopyFragment[] = R"(
void main() {
    oColor = texture(_MainTex, vUv);
}
)";

constexpr char kGrayFragment[] = R"(
uniform vec4 _hide_ColorToIlluminance;
void main() {
    vec4 color = texture(_MainTex, vUv);
    oColor = vec4(vec3(dot(color.rgb, _hide_ColorToIlluminance.xyz)), color.a);
}
)";

// Plays the cells of a sheet over a picture, _SpriteParameter.w of them per second, and starts
// again after the last. With 4 x 2 cells, cell 5 is in column 1 and row 2 - 1 - 1 = 0, counted
// from below. At least one cell each way is assumed, so that neither the mod nor the division
// meets a zero.
constexpr char kSheetFragment[] = R"(
uniform sampler2D _Texture1;
uniform sampler2D _Texture2;
uniform vec4 _SpriteParameter;
void main() {
    vec2 cells = max(floor(_SpriteParameter.xy), vec2(1.0));
    float cell = mod(floor(uTime.x * _SpriteParameter.w), cells.x * cells.y);
    // The first cell is at the top left.
    vec2 corner = vec2(mod(cell, cells.x), cells.y - 1.0 - floor(cell / cells.x));
    vec4 over = texture(_Texture1, (vUv + corner) / cells);
    vec4 picture = texture(_Texture2, vUv);
    oColor = vec4(mix(picture.rgb, over.rgb, over.a), picture.a);
}
)";

// With an _Offset of -1 the map's 0 to 1 becomes -1 to 1, and a middle grey leaves the picture in
// place. _MainTex is not read; the picture is _Texture1.
constexpr char kDistortFragment[] = R"(
uniform sampler2D _Texture1;
uniform sampler2D _Texture2;
uniform vec4 _Texture2_ST;
uniform float _Offset;
uniform float _Power;
void main() {
    vec2 way = texture(_Texture2, vUv * _Texture2_ST.xy + _Texture2_ST.zw).rg * 2.0 + _Offset;
    oColor = texture(_Texture1, vUv + way * _Power);
}
)";

// Averages eleven samples, the pixel and five pairs on the line through the centre, the farthest
// 0.08 * _fSampleDist away. The blurred share grows with the distance from the centre, which
// therefore stays sharp. The max keeps the division defined at the centre itself.
constexpr char kRadialBlurFragment[] = R"(
uniform float _fSampleDist;
uniform float _fSampleStrength;
void main() {
    vec2 inward = vec2(0.5) - vUv;
    float far = length(inward);
    vec2 way = inward / max(far, 0.0001) * _fSampleDist;
    vec4 color = texture(_MainTex, vUv);
    vec4 sum = color;
    for (int i = 1; i <= 5; ++i) {
        float reach = 0.016 * float(i);
        sum += texture(_MainTex, vUv + way * reach) + texture(_MainTex, vUv - way * reach);
    }
    oColor = mix(color, sum / 11.0, clamp(far * _fSampleStrength, 0.0, 1.0));
}
)";

// A velocity of 0 is the middle grey, so that both directions fit into a colour.
constexpr char kVelocityFragment[] = R"(
uniform vec4 _UvCenter;
uniform vec4 _UvDir;
void main() {
    vec2 velocity = (vUv - _UvCenter.xy) * _UvCenter.zw + _UvDir.zw;
    oColor = vec4(clamp(velocity * 0.5 + 0.5, 0.0, 1.0), 0.5, 1.0);
}
)";

// Undoes the packing of kVelocityFragment. A byte cannot hold 127.5, so standing still is stored
// as 127 or 128, which reads as about 0.004; the step drops anything below 1 / 127, or still
// pictures would smear. The alpha of _Texture2 scales the blur per pixel. Sampling starts at the
// pixel itself and goes one way only, stopping one step short of the full velocity.
constexpr char kVelocityBlurFragment[] = R"(
uniform sampler2D _Texture1;
uniform sampler2D _Texture2;
uniform vec4 _VelocityScale;
uniform vec4 _SampleNum;
void main() {
    vec2 stored = texture(_MainTex, vUv).rg * 255.0;
    vec2 velocity = (stored - 127.5) / 127.5;
    velocity *= step(vec2(1.0 / 127.0), abs(velocity)) * texture(_Texture2, vUv).a;
    velocity /= max(abs(_VelocityScale.x), 0.0001);
    int count = clamp(int(_SampleNum.x), 1, 32);
    vec4 sum = vec4(0.0);
    for (int i = 0; i < count; ++i) {
        sum += texture(_Texture1, vUv + velocity * (float(i) / float(count)));
    }
    oColor = sum / float(count);
}
)";

// One direction of a blur that needs two passes, one across and one upwards, with _Offsets in
// texels. The nine weights add up to 1, so the brightness stays the same; changing one means
// balancing the others.
constexpr char kBlurFragment[] = R"(
uniform vec4 _Offsets;
void main() {
    vec2 way = _Offsets.xy / vec2(textureSize(_MainTex, 0));
    oColor = texture(_MainTex, vUv) * 0.227027 +
             (texture(_MainTex, vUv + way) + texture(_MainTex, vUv - way)) * 0.194595 +
             (texture(_MainTex, vUv + way * 2.0) + texture(_MainTex, vUv - way * 2.0)) * 0.121622 +
             (texture(_MainTex, vUv + way * 3.0) + texture(_MainTex, vUv - way * 3.0)) * 0.054054 +
             (texture(_MainTex, vUv + way * 4.0) + texture(_MainTex, vUv - way * 4.0)) * 0.016216;
}
)";

// Turns the uneven depth of a perspective projection into an even one. With near 1 and far 3, a
// stored 0.75 becomes 6 / (4 - 0.5 * 2) = 2 units away, hence 0.5. Near and far must differ, and
// an orthographic projection would give wrong values.
constexpr char kSceneDepth[] = R"(
uniform sampler2D uSceneDepth;
uniform vec4 uClips;  // near and far

float SceneDepth(vec2 uv) {  // 0 near to 1 far
    float sum = uClips.y + uClips.x, reach = uClips.y - uClips.x;
    float away = 2.0 * uClips.x * uClips.y / (sum - (texture(uSceneDepth, uv).r * 2.0 - 1.0) * reach);
    return clamp((away - uClips.x) / reach, 0.0, 1.0);
}
)";

// _FocalDistance is on the even 0 to 1 scale of SceneDepth, so kSceneDepth has to come first. A
// quarter of the depth range away from the focus the picture is fully blurred.
constexpr char kFocusFragment[] = R"(
uniform sampler2D _BlurTex;
uniform float _FocalDistance;
void main() {
    float away = abs(SceneDepth(vUv) - _FocalDistance);
    oColor = mix(texture(_MainTex, vUv), texture(_BlurTex, vUv), clamp(away * 4.0, 0.0, 1.0));
}
)";

constexpr char kDepthFragment[] = R"(
void main() {
    oColor = vec4(vec3(SceneDepth(vUv)), 1.0);
}
)";

// Shifts the lookup only where _TexMainDepth is nearer than _TexAllDepth; elsewhere the picture is
// copied unmoved. _DistortOffset counts in texels of _TexAll, _DistortStrength in shares of the
// whole picture.
constexpr char kDepthDistortFragment[] = R"(
uniform sampler2D _TexAll;
uniform sampler2D _TexAllDepth;
uniform sampler2D _TexMainDepth;
uniform sampler2D _DistortionMap;
uniform float _DistortStrength;
uniform float _DistortOffset;
void main() {
    vec2 way = texture(_DistortionMap, vUv).rg * _DistortStrength + _DistortOffset / vec2(textureSize(_TexAll, 0));
    bool near = texture(_TexMainDepth, vUv).r < texture(_TexAllDepth, vUv).r;
    oColor = texture(_TexAll, near ? vUv + way : vUv);
}
)";

// Contrast spreads each channel around its own middle, then brightness is added, then gamma
// applied: 0.75 with a middle of 0.5 and a contrast of 1 becomes 1. Negative results are cut off
// first because pow is undefined for them.
constexpr char kLevelsFragment[] = R"(
uniform float _rCoeff;
uniform float _gCoeff;
uniform float _bCoeff;
uniform float _contrast;
uniform float _brightness;
uniform float _gamma;
void main() {
    vec4 color = texture(_MainTex, vUv);
    vec3 middle = vec3(_rCoeff, _gCoeff, _bCoeff);
    vec3 changed = (color.rgb - middle) * (1.0 + _contrast) + middle + _brightness;
    oColor = vec4(pow(max(changed, 0.0), vec3(1.0 / max(_gamma, 0.0001))), color.a);
}
)";

// Helpers shared by the bloom and glow programs. The weights of Spread are 4, four times 2 and
// four times 1, hence the 16. Quarter relies on linear filtering of the texture to average within
// each sample. With ANTI_FLICKER a sample of brightness 9 weighs 0.1 against 1 for a black one.
constexpr char kSpread[] = R"(
float Brightness(vec3 color) {
    return max(color.r, max(color.g, color.b));
}
vec3 Spread(float texels) {  // a tent over 3 x 3 places
    vec2 d = texels / vec2(textureSize(_MainTex, 0));
    vec3 sum = texture(_MainTex, vUv).rgb * 4.0;
    sum += (texture(_MainTex, vUv + vec2(d.x, 0.0)).rgb + texture(_MainTex, vUv - vec2(d.x, 0.0)).rgb +
            texture(_MainTex, vUv + vec2(0.0, d.y)).rgb + texture(_MainTex, vUv - vec2(0.0, d.y)).rgb) * 2.0;
    sum += texture(_MainTex, vUv + d).rgb + texture(_MainTex, vUv - d).rgb +
           texture(_MainTex, vUv + vec2(d.x, -d.y)).rgb + texture(_MainTex, vUv + vec2(-d.x, d.y)).rgb;
    return sum / 16.0;
}
vec3 Quarter(float texels) {  // between the texels, so that each sample is the mean of four
    vec2 d = texels / vec2(textureSize(_MainTex, 0));
    vec3 a = texture(_MainTex, vUv + d).rgb, b = texture(_MainTex, vUv - d).rgb;
    vec3 c = texture(_MainTex, vUv + vec2(d.x, -d.y)).rgb, e = texture(_MainTex, vUv + vec2(-d.x, d.y)).rgb;
#ifdef ANTI_FLICKER
    // Single bright pixels count less, or they would flash as they move.
    vec4 w = 1.0 / (1.0 + vec4(Brightness(a), Brightness(b), Brightness(c), Brightness(e)));
    return (a * w.x + b * w.y + c * w.z + e * w.w) / (w.x + w.y + w.z + w.w);
#else
    return (a + b + c + e) * 0.25;
#endif
}
)";

// Keeps what is brighter than the threshold, with a soft start from half of it. At a threshold of
// 1, a brightness of 0.5 gives practically nothing, 1 keeps about 0.125 and 2 keeps half. The
// small term in knee avoids a division by zero at a threshold of 0. _Cutoff is an upper limit
// here, not an alpha test; at 0 the limit is 65000, which still fits into a half float.
constexpr char kBloomFilterFragment[] = R"(
uniform float _Threshold;
uniform float _Cutoff;
void main() {
#ifdef ANTI_FLICKER
    vec3 color = Quarter(1.0);
#else
    vec3 color = texture(_MainTex, vUv).rgb;
#endif
#ifdef LINEAR_COLOR
    color = pow(color, vec3(2.2));
#endif
    float bright = Brightness(color);
    float knee = _Threshold * 0.5 + 0.0001;
    float soft = clamp(bright - _Threshold + knee, 0.0, 2.0 * knee);
    float kept = max(bright - _Threshold, soft * soft / (4.0 * knee)) / max(bright, 0.0001);
    oColor = vec4(min(color * kept, vec3(_Cutoff > 0.0 ? _Cutoff : 65000.0)), 1.0);
}
)";

constexpr char kBloomDownFragment[] = R"(
void main() {
    oColor = vec4(Quarter(1.0), 1.0);
}
)";

// One step back up the chain: the smaller picture is spread and added to the larger one, _BaseTex.
// HIGH_QUALITY takes nine samples instead of four.
constexpr char kBloomUpFragment[] = R"(
uniform sampler2D _BaseTex;
uniform float _SampleScale;
void main() {
#ifdef HIGH_QUALITY
    vec3 color = Spread(_SampleScale);
#else
    vec3 color = Quarter(_SampleScale * 0.5);
#endif
    oColor = vec4(texture(_BaseTex, vUv).rgb + color, 1.0);
}
)";

// The last step. With LINEAR_COLOR the glow returns from the linear values of kBloomFilterFragment
// before it is added, while the base was never converted and keeps its alpha.
constexpr char kBloomAddFragment[] = R"(
uniform sampler2D _BaseTex;
uniform float _SampleScale;
uniform float _Intensity;
void main() {
#ifdef HIGH_QUALITY
    vec3 color = Spread(_SampleScale);
#else
    vec3 color = Quarter(_SampleScale * 0.5);
#endif
    color *= _Intensity;
#ifdef LINEAR_COLOR
    color = pow(color, vec3(1.0 / 2.2));
#endif
    vec4 base = texture(_BaseTex, vUv);
    oColor = vec4(base.rgb + color, base.a);
}
)";

// A hard threshold without the soft start of the bloom. Scaling the whole colour keeps its hue:
// with a threshold of 0.5 and an exposure of 2 the limit is 1, and (2, 1, 0) becomes (1, 0.5, 0).
constexpr char kGlowFilterFragment[] = R"(
uniform float _Threshold;
uniform float _Exposure;
uniform float _Hide_MaxValue;
void main() {
    vec3 color = texture(_MainTex, vUv).rgb;
    float bright = Brightness(color);
    color *= max(bright - _Threshold * _Exposure, 0.0) / max(bright, 0.0001);
    oColor = vec4(min(color, vec3(_Hide_MaxValue)), 1.0);
}
)";

// A radius below 0.5 would let the four samples of Quarter fall together until they no longer
// average anything.
constexpr char kGlowDownFragment[] = R"(
uniform float _Radius;
void main() {
    oColor = vec4(Quarter(max(_Radius, 0.5)), 1.0);
}
)";

constexpr char kGlowUpFragment[] = R"(
uniform sampler2D _Texture2;
uniform float _Radius;
void main() {
    oColor = vec4(texture(_Texture2, vUv).rgb + Spread(_Radius), 1.0);
}
)";

// Unlike kGlowUpFragment, it applies the intensity and keeps the alpha of the base; applying it at
// each step would multiply it up.
constexpr char kGlowAddFragment[] = R"(
uniform sampler2D _Texture2;
uniform float _Radius;
uniform float _Intensity;
void main() {
    vec4 base = texture(_Texture2, vUv);
    oColor = vec4(base.rgb + Spread(_Radius) * _Intensity, base.a);
}
)";

// Opaque magenta, without texture, light or fog, so that it stands out in the picture.
constexpr char kStandInFragment[] = R"(
void main() {
    oColor = vec4(1.0, 0.0, 1.0, 1.0);
}
)";

// --------------------------------------------------------------------------------------------------------------------

struct Entry {
    // The key that FindProgramText compares; the first match wins, so a second entry of the same
    // name would never be found.
    const char* name;
    // Follows kHead and kVertexHead, and must write what the fragment parts read, with the same
    // types.
    const char* vertex;
    // The order counts, as GLSL needs a declaration before its use. Places left over are null and
    // skipped by Assemble.
    const char* parts[5];  // of the fragment shader, one after the other
    // Must go together with kCutoffDeclared in the parts, since the inserted test reads _Cutoff
    // and would not compile without it.
    bool cutsOut = false;
};

// The variants of a program differ only in their parts: a cutout adds kCutoffDeclared and the
// flag, a lamp-lit one swaps kNoLamps for kLamps. A new entry also needs a vertex shader whose
// outputs fit its fragment parts.
constexpr Entry kPrograms[] = {
    {program::kLit, kSceneVertex, {kFog, kLitFragment, kNoLamps, kLitMain}},
    {program::kLitCutout, kSceneVertex, {kFog, kLitFragment, kNoLamps, kCutoffDeclared, kLitMain}, true},
    {program::kLampLit, kSceneVertex, {kFog, kLitFragment, kLamps, kLitMain}},
    {program::kLampLitCutout, kSceneVertex, {kFog, kLitFragment, kLamps, kCutoffDeclared, kLitMain}, true},
    {program::kUnlit, kSceneVertex, {kFog, kUnlitMain}},
    {program::kUnlitCutout, kSceneVertex, {kFog, kCutoffDeclared, kUnlitMain}, true},
    {program::kUnlitMerged, kUnlitMergedVertex, {kFog, kSpriteFragment}},
    {program::kFlat, kSceneVertex, {kFog, kFlatFragment}},
    {program::kShadow, kShadowVertex, {kFog, kShadowFragment}},
    {program::kParticle, kParticleVertex, {kFog, kParticleFragment}},
    {program::kParticleMerged, kParticleMergedVertex, {kFog, kParticleMergedFragment}},
    {program::kSprite, kSceneVertex, {kFog, kSpriteFragment}},
    {program::kText, kSceneVertex, {kFog, kTextFragment}},
    {program::kSky, kSkyVertex, {kSkyFragment}},
    {program::kQuads, kQuadsVertex, {kVertexColorFragment}},
    {program::kQuadText, kQuadTextVertex, {kVertexColorTextFragment}},
    {program::kUi, kUiVertex, {kUiHead, kUiFragment}},
    {program::kUiText, kUiVertex, {kUiHead, kUiTextFragment}},
    {program::kUiPacked, kUiVertex, {kUiHead, kUiPackedFragment}},
    {program::kUiMasked, kUiVertex, {kUiHead, kUiMaskedFragment}},
    {program::kUiMerged, kUiVertex, {kUiHead, kUiMergedFragment}},
    {program::kCopy, kImageVertex, {kCopyFragment}},
    {program::kGray, kImageVertex, {kGrayFragment}},
    {program::kSheet, kImageVertex, {kSheetFragment}},
    {program::kDistort, kImageVertex, {kDistortFragment}},
    {program::kRadialBlur, kImageVertex, {kRadialBlurFragment}},
    {program::kVelocity, kImageVertex, {kVelocityFragment}},
    {program::kVelocityBlur, kImageVertex, {kVelocityBlurFragment}},
    {program::kBlur, kImageVertex, {kBlurFragment}},
    {program::kFocus, kImageVertex, {kSceneDepth, kFocusFragment}},
    {program::kDepth, kImageVertex, {kSceneDepth, kDepthFragment}},
    {program::kDepthDistort, kImageVertex, {kDepthDistortFragment}},
    {program::kLevels, kImageVertex, {kLevelsFragment}},
    {program::kBloomFilter, kImageVertex, {kSpread, kBloomFilterFragment}},
    {program::kBloomDown, kImageVertex, {kSpread, kBloomDownFragment}},
    {program::kBloomUp, kImageVertex, {kSpread, kBloomUpFragment}},
    {program::kBloomAdd, kImageVertex, {kSpread, kBloomAddFragment}},
    {program::kGlowFilter, kImageVertex, {kSpread, kGlowFilterFragment}},
    {program::kGlowDown, kImageVertex, {kSpread, kGlowDownFragment}},
    {program::kGlowUp, kImageVertex, {kSpread, kGlowUpFragment}},
    {program::kGlowAdd, kImageVertex, {kSpread, kGlowAddFragment}},
};

// Goes on behind the inserted text, so a replacement that contains the word itself does not loop.
// The word must not be empty, as that is found at every position.
void Replace(std::string& text, std::string_view word, std::string_view by) {
    for (std::size_t at = text.find(word); at != std::string::npos; at = text.find(word, at + by.size())) {
        text.replace(at, word.size(), by);
    }
}

// Joins the texts before replacing anything, so the marks are found in whichever part they stand.
ProgramText Assemble(const Entry& entry, int32_t entries) {
    ProgramText text;
    text.vertex = std::string(kHead) + kVertexHead + entry.vertex;
    // Declared for all programs, though only Put reads it; it has to precede the parts, as kUiHead
    // does not declare it.
    text.fragment = std::string(kHead) + "uniform float uPremultiplied;\n" + kFragmentHead;
    for (const char* part : entry.parts) {
        text.fragment += part != nullptr ? part : "";
    }
    // Plain text replacement, also inside longer names, so no identifier of a vertex shader may
    // contain this word. Only vertex parts have such arrays.
    Replace(text.vertex, "ENTRIES", std::to_string(entries));
    // The line break belongs to the mark, which keeps the inserted statement on a line of its own.
    Replace(text.fragment, "CUT\n", entry.cutsOut ? "if (color.a < _Cutoff) discard;\n" : "\n");
    // Bit i stands for kProgramKeywords[i], so the 32 bits of 1u allow no more than 32 keywords. A
    // plain search counts any mention, even in a comment, and the vertex text is not searched.
    for (std::size_t i = 0; i < std::size(kProgramKeywords); ++i) {
        if (text.fragment.find(kProgramKeywords[i]) != std::string::npos) {
            text.keywords |= 1u << i;
        }
    }
    return text;
}

}  // namespace

// Returns false for an unknown name and leaves text untouched. With an arrayRoom of 256 the length
// is 216 / 3 = 72 for kQuads, which has three arrays, and 216 / 7 = 30 for the others. The limits
// hold it between 16 and 128, so even a tiny or negative room gives 16.
bool FindProgramText(std::string_view name, int32_t arrayRoom, ProgramText& text) {
    for (const Entry& entry : kPrograms) {
        if (name == entry.name) {
            // Seven arrays of equal length at most, next to some 40 other vectors.
            text = Assemble(entry, std::clamp((arrayRoom - 40) / (name == program::kQuads ? 3 : 7), 16, 128));
            // Tells the caller to draw each pixel once at most, as the shadow is half transparent
            // and its triangles overlap.
            text.oncePerPixel = name == program::kShadow;
            return true;
        }
    }
    return false;
}

// Uses the vertex shader of the scene, so it takes the same mesh and matrices as the programs
// there. It has no arrays, so the length of 1 has no effect.
ProgramText StandInText() {
    return Assemble({"", kSceneVertex, {kStandInFragment}}, 1);
}

}  // namespace runtime
