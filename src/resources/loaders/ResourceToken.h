/*
 * Names the 32-bit numbers that mark the parts of an asset stream, so that readers can switch on
 * them instead of on bare integers. The class adds only constants to its base; a reader inherits
 * them and uses the names unqualified, as `TextureLoader` does in `_Parse` and `EndToken`. Most
 * sections own a block of a hundred numbers or more, closed by an end token such as 499 or 1299.
 * The constants are compared with numbers read from files, so changing one makes existing assets
 * unreadable.
 */
#pragma once

#include <cstdint>

#include "kernel/core/LeakTracker.h"

namespace LightQz {

/// The tokens of the engine's asset format. An asset is a stream of 32-bit tokens, each followed by a body whose layout
/// the token fixes. Loaders and component constructors derive from this class to name them.
class ResourceToken : public LeakTracker {
public:
    // The values from 16 to 35 leave gaps, such as 21 to 31 and 34, so they can't be walked by
    // adding one. As compile-time constants they can serve as `case` labels, where two equal
    // values in one switch would not compile.
    static constexpr int32_t FLAG_VERSION_TOKEN = 16;
    static constexpr int32_t FLAG_ANIM_FRAME_NUM = 17;
    static constexpr int32_t FLAG_ANIM_NUM_JOINTS = 18;
    static constexpr int32_t FLAG_ANIM_NUM_FRAMERATE = 19;
    static constexpr int32_t FLAG_ANIM_NUMANIMATEDCOMPONENTS = 20;
    static constexpr int32_t FLAG_ANIM_HIERARCHY = 32;
    static constexpr int32_t FLAG_ANIM_BASEFRAME = 33;
    static constexpr int32_t FLAG_ANIM_FRAME = 35;
    // Negative, so it can't meet a section token, all of which are positive. As a signed 32-bit
    // number, -1 has all its bits set and reads the same in either byte order.
    static constexpr int32_t FILE_END = -1;
    // Not the same as `FLAG_MESH_END_TOKEN`, which is 399. The names are close, but a reader that
    // waits for one won't stop at the other.
    static constexpr int32_t MESH_TOKEN_END = -2;

    // Mesh tokens span two hundreds, 200 to 399, where the template, joint, material and texture
    // blocks span one each.
    static constexpr int32_t FLAG_MESH_TOKEN = 200;
    static constexpr int32_t FLAG_MESHTYPE_TOKEN = 201;
    static constexpr int32_t FLAG_NORMALMESH_TOKEN = 202;
    static constexpr int32_t FLAG_PRIMITIVE_CUBE_TOKEN = 203;
    static constexpr int32_t FLAG_PRIMITIVE_SPHERE_TOKEN = 204;
    static constexpr int32_t FLAG_PRIMITIVE_CAPSULE_TOKEN = 205;
    static constexpr int32_t FLAG_PRIMITIVE_CYLINDER_TOKEN = 206;
    static constexpr int32_t FLAG_PRIMITIVE_PLANE_TOKEN = 207;
    static constexpr int32_t FLAG_PRIMITIVE_QUAD_TOKEN = 208;
    static constexpr int32_t FLAG_MESH_NAME_TOKEN = 221;
    // Lacks the `_TOKEN` suffix of its neighbours but shares their numbering, so 222 is taken.
    static constexpr int32_t FLAG_STATIC_BOUNDINGBOX = 222;
    static constexpr int32_t FLAG_MESH_DEFINE_TOKEN = 223;
    static constexpr int32_t FLAG_MESH_NUM_VERTS_TOKEN = 250;
    static constexpr int32_t FLAG_MESH_NUM_TRIS_TOKEN = 251;
    static constexpr int32_t FLAG_MESH_NUM_WEIGHTS_TOKEN = 252;
    static constexpr int32_t FLAG_MESH_NUM_BONE_TOKEN = 253;
    static constexpr int32_t FLAG_MESH_END_TOKEN = 399;

    static constexpr int32_t FLAG_TEMPLATE_START_TOKEN = 400;
    static constexpr int32_t FLAG_TEMPLATE_JOINT_TOKEN = 401;
    static constexpr int32_t FLAG_TEMPLATE_BODY_TOKEN = 402;
    static constexpr int32_t FLAG_TEMPLATE_REFERENCE_TOKEN = 403;
    static constexpr int32_t FLAG_TEMPLATE_TRANSFORM_TOKEN = 404;
    static constexpr int32_t FLAG_TEMPLATE_COMPONENT_TOKEN = 405;
    static constexpr int32_t FLAG_TEMPLATE_REFERENCE_IN_JOINT_TOKEN = 406;
    static constexpr int32_t FLAG_TEMPLATE_INNER_RESOURCE_CACHE_TOKEN = 407;
    static constexpr int32_t FLAG_TEMPLATE_INNER_RESOURCE_MESH_TOKEN = 408;
    static constexpr int32_t FLAG_TEMPLATE_INNER_RESOURCE_MATERIAL_TOKEN = 409;
    // Not the highest of the inner-resource tokens: 411 to 413 come after it. A test for values
    // below 410 would miss the template, merge-data and texture tokens.
    static constexpr int32_t FLAG_TEMPLATE_INNER_RESOURCE_END_TOKEN = 410;
    static constexpr int32_t FLAG_TEMPLATE_INNER_RESOURCE_TEMPLATE_TOKEN = 411;
    static constexpr int32_t FLAG_TEMPLATE_INNER_RESOURCE_MERGE_DATA_TOKEN = 412;
    static constexpr int32_t FLAG_TEMPLATE_INNER_RESOURCE_TEXTURE_TOKEN = 413;
    static constexpr int32_t FLAG_TEMPLATE_END_TOKEN = 499;

    static constexpr int32_t FLAG_SCENENODE_START_TOKEN = 500;
    static constexpr int32_t FLAG_SCENENODE_RENDERER_TOKEN = 501;
    static constexpr int32_t FLAG_SCENENODE_RENDERER_ID_TOKEN = 502;
    static constexpr int32_t FLAG_SCENENODE_RENDERER_TYPE_TOKEN = 503;
    static constexpr int32_t FLAG_SCENENODE_MATERIAL_TOKEN = 504;
    static constexpr int32_t FLAG_SCENENODE_BONE_TOKEN = 505;
    static constexpr int32_t FLAG_SCENENODE_RENDERER_BOUND_TOKEN = 506;
    static constexpr int32_t FLAG_SCENENODE_SPRITE_TOKEN = 507;
    static constexpr int32_t FLAG_SCENENODE_LOCAL_BOUND_TOKEN = 508;
    static constexpr int32_t FLAG_SCENENODE_RENDERER_END_TOKEN = 510;
    static constexpr int32_t FLAG_SCENENODE_ANIMATION_TOKEN = 512;
    static constexpr int32_t FLAG_SCENENODE_ANIMATOR_TOKEN = 513;
    static constexpr int32_t FLAG_SCENENODE_MERGE_EFFECT_TOKEN = 514;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_SCRIPTS_TOKEN = 520;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_SHORT_TOKEN = 521;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_INT_TOKEN = 522;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_FLOAT_TOKEN = 523;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_DOUBLE_TOKEN = 524;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_STRING_TOKEN = 525;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_COLOR_TOKEN = 526;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_VECTOR2_TOKEN = 527;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_VECTOR3_TOKEN = 528;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_VECTOR4_TOKEN = 529;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_QUATERNION_TOKEN = 530;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_BOOL_TOKEN = 531;
    // Array tokens have no fixed distance from their single-value tokens. Short is 521 and its
    // array 532, eleven more, and that holds up to colour with 526 and 537, but bool goes from 531
    // to 538 and vector2 from 527 to 601. Look each one up by name.
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_SHORT_ARRAY_TOKEN = 532;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_INT_ARRAY_TOKEN = 533;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_FLOAT_ARRAY_TOKEN = 534;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_DOUBLE_ARRAY_TOKEN = 535;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_STRING_ARRAY_TOKEN = 536;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_COLOR_ARRAY_TOKEN = 537;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_BOOL_ARRAY_TOKEN = 538;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_ENUM_TOKEN = 539;
    // Not an upper bound for the tokens with `CUSTOM` in their names: 543 and the group from 601
    // lie above it.
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_END_TOKEN = 540;
    static constexpr int32_t FLAG_SCENENODE_SOUND_TOKEN = 541;
    static constexpr int32_t FLAG_SCENENODE_PARTICLE_TOKEN = 542;
    static constexpr int32_t FLAG_SCENENODE_SPECIAL_CUSTOM_TOKEN = 543;
    static constexpr int32_t FLAG_SCENENODE_EFFECT_MATERIL_TOKEN = 544;
    static constexpr int32_t FLAG_SCENENODE_BILLBOARD_TOKEN = 545;
    static constexpr int32_t FLAG_SCENENODE_TRAILBEHAVIOUR_TOKEN = 546;
    static constexpr int32_t FLAG_SCENENODE_LIGHTBOLTBEHAVIOUR_TOKEN = 547;
    static constexpr int32_t FLAG_SCENENODE_LINKTARGETBEHAVIOUR_TOKEN = 548;
    static constexpr int32_t FLAG_SCENENODE_OBJECTOPTION_TOKEN = 549;
    static constexpr int32_t FLAG_SCENENODE_CHAINBEHAVIOUR_TOKEN = 550;
    static constexpr int32_t FLAG_SCENENODE_SMOKETRAILBEHAVIOUR_TOKEN = 551;
    static constexpr int32_t FLAG_SCENENODE_UI_SCRIPT_TOKEN = 560;
    static constexpr int32_t FLAG_SCENENODE_UI_CAMERA_TOKEN = 562;
    static constexpr int32_t FLAG_SCENENODE_UI_POLYGON_COLLIDER_2D_TOKEN = 563;
    static constexpr int32_t FLAG_SCENENODE_UI_BOX_COLLIDER_2D_TOKEN = 564;
    static constexpr int32_t FLAG_SCENENODE_SKEL2D_SKELETON_ANIMATION_TOKEN = 570;
    static constexpr int32_t FLAG_SCENENODE_SKEL2D_SKELETON_UTILITY_TOKEN = 571;
    static constexpr int32_t FLAG_SCENENODE_SKEL2D_SKELETON_UTILITY_BONE_TOKEN = 572;
    static constexpr int32_t FLAG_SCENENODE_END_TOKEN = 599;

    // These share the scene-node prefix but lie above `FLAG_SCENENODE_END_TOKEN`, so a range check
    // from 500 to 599 would leave out 601 to 613.
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_VECTOR2_ARRAY_TOKEN = 601;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_VECTOR3_ARRAY_TOKEN = 602;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_VECTOR4_ARRAY_TOKEN = 603;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_QUATERNION_ARRAY_TOKEN = 604;
    static constexpr int32_t FLAG_SCENENODE_UICUSTOM_ARRAY_TOKEN = 605;
    static constexpr int32_t FLAG_SCENENODE_UICUSTOM_INST_TOKEN = 606;
    static constexpr int32_t FLAG_SCENENODE_UICUSTOM_TEXTURE2D_TOKEN = 607;
    static constexpr int32_t FLAG_SCENENODE_UICUSTOM_MATERIAL_TOKEN = 608;
    static constexpr int32_t FLAG_SCENENODE_UICUSTOM_UIATLAS_TOKEN = 609;
    static constexpr int32_t FLAG_SCENENODE_UICUSTOM_UIFONT_TOKEN = 610;
    static constexpr int32_t FLAG_SCENENODE_UICUSTOM_STRUCT_TOKEN = 611;
    static constexpr int32_t FLAG_SCENENODE_UICUSTOM_FONT_TOKEN = 612;
    static constexpr int32_t FLAG_SCENENODE_CUSTOM_RECT_TOKEN = 613;

    static constexpr int32_t FLAG_SINGLE_UI_DATA_TOKEN = 700;
    static constexpr int32_t FLAG_SINGLE_UI_END_TOKEN = 799;

    static constexpr int32_t FLAG_JOINT_DATA_TOKEN = 1000;
    static constexpr int32_t FLAG_JOINT_END_TOKEN = 1099;

    static constexpr int32_t FLAG_MATERIAL_DATA_TOKEN = 1100;
    static constexpr int32_t FLAG_MATERIAL_END_TOKEN = 1199;

    // `TextureLoader` expects a nested stream with the pixel bytes after this token.
    static constexpr int32_t FLAG_TEXTURE_DATA_TOKEN = 1200;
    // `TextureLoader` reads a fixed run of fields after this token: name, width, height, mipmap
    // flag, wrap mode, filter mode, pixel format and anisotropy. They carry no tags of their own,
    // so reader and writer must agree on the order.
    static constexpr int32_t FLAG_TEXTURE_PARAM_TOKEN = 1201;
    // `TextureLoader` has no case for 1202 to 1205 and fails on them as unknown tokens.
    static constexpr int32_t FLAG_SPRITE_DATA_TOKEN = 1202;
    static constexpr int32_t FLAG_TEXTURE_RGB_TOKEN = 1203;
    static constexpr int32_t FLAG_TEXTURE_ALPHA_TOKEN = 1204;
    static constexpr int32_t FLAG_TEXTURE_ALPHA_DEFAULT_TOKEN = 1205;
    // `TextureLoader::EndToken` returns this as the mark that closes a texture section.
    static constexpr int32_t FLAG_TEXTURE_END_TOKEN = 1299;

    static constexpr int32_t FLAG_CUSTOMFONT_BEGGIN_TOKETN = 1300;
    static constexpr int32_t FLAG_CUSTOMFONT_END_TOKETN = 1399;
};

}  // namespace LightQz
