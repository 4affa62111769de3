// Zero velocity is stored as middle grey, so that both directions fit into a colour.
uniform vec4 _UvCenter;
uniform vec4 _UvDir;

void main() {
    vec2 velocity = (vUv - _UvCenter.xy) * _UvCenter.zw + _UvDir.xy * 2.0 - 1.0;
    oColor = vec4(clamp(velocity * 0.5 + 0.5, 0.0, 1.0), 0.5, 1.0);
}
