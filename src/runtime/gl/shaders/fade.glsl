// Fades what the program draws, if its renderer has an opacity.
#ifdef HAS_Opacity
#undef main
uniform vec4 uFadeScale;
uniform vec4 uFadeOffset;

void main() {
    Shade();
    oColor = oColor * uFadeScale + uFadeOffset;
}
#endif
