# Embeds the .glsl files of the OpenGL device in the target. EmbeddedShaders.inc gets one string constant for each file:
# lit.frag.glsl becomes lit_frag. Editing, adding or removing a file regenerates it in the next build.
function(embed_shaders target)
  file(GLOB files CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/runtime/gl/shaders/*.glsl)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${files})
  set(constants "")
  foreach(file ${files})
    get_filename_component(name ${file} NAME_WLE)
    string(MAKE_C_IDENTIFIER ${name} name)
    file(READ ${file} source)
    string(APPEND constants "constexpr char ${name}[] = R\"glsl(${source})glsl\";\n")
  endforeach()
  # This leaves the file untouched if its content is the same, so nothing is recompiled without need.
  file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/generated/EmbeddedShaders.inc CONTENT "@constants@" @ONLY)
  target_include_directories(${target} PRIVATE ${PROJECT_BINARY_DIR}/generated)
endfunction()
