// Declarations of every fragment shader.
uniform float uPremultiplied;
uniform sampler2D _MainTex;
in vec2 vUv;
out vec4 oColor;
