/*
 * Keeps the property names as compile-time constants, so code can share one spelling of each.
 */
#pragma once

#include <string_view>

namespace LightQz {

/// Names of the usual shader properties. "_ST" is a texture's scale and offset.
struct ShaderPropertyConfig {
    // The texture numbers run from 1 to 8, and the main texture has a name without a number.
    static constexpr std::string_view m_strMainTex = "_MainTex", m_strTexOne = "_Texture1", m_strTexTwo = "_Texture2",
                                      m_strTexThree = "_Texture3", m_strTexFour = "_Texture4",
                                      m_strTexFive = "_Texture5", m_strTexSix = "_Texture6",
                                      m_strTexSeven = "_Texture7", m_strTexEight = "_Texture8";
    // Covers the main texture and textures 2 to 5 only; 1, 6, 7 and 8 have no such name here.
    static constexpr std::string_view m_strMainTexST = "_MainTex_ST", m_strTexTowST = "_Texture2_ST",
                                      m_strTexThreeST = "_Texture3_ST", m_strTexFourST = "_Texture4_ST",
                                      m_strTexFiveST = "_Texture5_ST";
    static constexpr std::string_view m_strColor = "_Color", m_strParticleColor = "_TintColor",
                                      m_strArrMat = "_TransMatrix";
};

}  // namespace LightQz
