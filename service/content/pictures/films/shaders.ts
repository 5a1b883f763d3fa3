/*
 * Builds the GLSL for the three passes of a frame of 1920 by 1080. A film brings only function
 * bodies, which are spliced in behind the shared head and tools, so they can call those helpers
 * and read the uniforms. The soft pass paints the blurred layer, the light pass mixes it with the
 * back and front layers and turns the result into luma and chroma, and the planes pass packs that
 * picture for the encoder. The packed output is 480 pixels wide and 1620 rows high: 1080 rows of
 * Y, then 270 each of U and V, where one row holds two rows of chroma.
 */
import type { Film } from './films';

/** What a film's GLSL may use. */
const head = `#version 300 es
  precision highp float; precision highp int;
  #define PI 3.14159265
  #define TAU 6.28318531
  uniform sampler2D backLayer, frontLayer, softLayer, random; uniform float t; uniform vec4 things[24]; out vec4 colour;
  vec4 chance(vec2 cell) { return texelFetch(random, ivec2(cell) & 255, 0); }
  vec3 over(vec3 below, vec4 layer) { return mix(below, layer.rgb, layer.a); }
  float band(float y, float middle, float reach) { float d = (y - middle) / reach; return exp(-d * d); }
  float falloff(float d) { float k = max(0., 1. - d); return k * k * (.35 * k + .65 * k * k * k); }
`;

/**
 * The moving helpers repeat as t goes from 0 to 1, so a film can loop without a seam: t enters
 * through fract, or through sines of whole turns. In mist, w is 0 where a jumps and 1 where b
 * jumps; the division by the root gives back the contrast that averaging two copies takes, about
 * 0.71 at w = .5. A star is looked for only in its own cell, so a quarter of the cell must hold
 * its drift of 3.5 pixels and its reach of about 2.45 sizes: a cell of 40 allows a size up to 2.6.
 */
const tools = `
  float noise(vec2 p) { vec2 i = floor(p), f = p - i; f = f * f * f * (f * (f * 6. - 15.) + 10.); return mix(mix(chance(i).x, chance(i + vec2(1, 0)).x, f.x), mix(chance(i + vec2(0, 1)).x, chance(i + vec2(1, 1)).x, f.x), f.y); }
  float cloud(vec2 p) { return .55 * noise(p) + .28 * noise(p * 2.1 + 7.) + .17 * noise(p * 4.3 + 3.); }
  // Two copies drift and take turns: each jumps back while it can't be seen.
  float mist(vec2 p, vec2 size, vec2 way) {
    float a = fract(t), b = fract(t + .5), w = sin(PI * a) * sin(PI * a);
    float n = mix(cloud((p - way * b) / size + 40.), cloud((p - way * a) / size + 10.), w);
    return smoothstep(.30, .78, .5 + (n - .5) / sqrt(w * w + (1. - w) * (1. - w)));
  }
  // Rays side by side that widen and narrow.
  float comb(float x, float size, float row) { return smoothstep(.42, .95, .62 * (noise(vec2(x / size + 9., 20. * row + 1.6 * sin(TAU * t))) + noise(vec2(x / size + 30., 20. * row + 1.6 * cos(TAU * t))))); }
  // One dash in each cell of a row, growing and going.
  float glint(vec2 p, float row, float middle, float cell, float share) {
    float x = p.x / cell + chance(vec2(row, 11.)).x * 7., i = floor(x); vec4 k = chance(vec2(i, row));
    float life = sin(TAU * (t * (k.y < .5 ? 1. : 2.) + k.z)), shown = smoothstep(-.2, .8, life);
    return step(k.x, share) * shown * clamp(2.5 - length(vec2(max(abs(x - i - .5) * cell - cell * (.10 + .24 * k.w) * shown, 0.), p.y - middle)), 0., 1.);
  }
  float stars(vec2 p, float cell, float size, float light) {
    vec2 i = floor(p / cell); vec4 k = chance(i); float life = fract(t + k.w);
    vec2 d = (p - (i + .25 + .5 * k.yz) * cell - vec2(7., -3.) * (life - .5)) / size;
    if (k.x < .35 || dot(d, d) > 6.) return 0.;
    float seen = sin(PI * life);
    return light * (.25 + .75 * k.x) * seen * (.25 + .75 * seen) * exp(-1.1 * dot(d, d));
  }
  float flame(vec2 p, float height, float width, float sway) {
    float h = clamp(-p.y / height, 0., 1.);
    return step(-height, p.y) * step(p.y, 0.) * clamp(width * 1.75 * pow(h, .42) * pow(1. - h, .85) - abs(p.x - sway * h * h) + .5, 0., 1.);
  }
  float leaf(vec2 p, float turn, float size) { p = mat2(cos(turn), -sin(turn), sin(turn), cos(turn)) * p; return clamp(1.18 * size - length(vec2(abs(p.x) + .62 * size, p.y)) + .5, 0., 1.); }
`;

/** The three steps that draw a frame. */
export const shaders = {
  // One pixel here stands for a block of 4 by 4 in the full picture: the first has its centre at
  // .5, which becomes 2, so the film's code works in full-size pixels. That code must return a
  // vec4 itself. Without it this pass is clear, and the light pass doesn't sample the layer.
  soft: (film: Film) => `${head}${tools}
    vec4 soft(vec2 p) { ${film.soft ?? 'return vec4(0.);'} }
    void main() { colour = soft(gl_FragCoord.xy * 4.); }`,

  // Writes luma and chroma. A fixed grain of about one step hides the steps of eight bits; as it never
  // moves, it costs nothing after the first frame.
  light: (film: Film) => `${head}${tools}
    vec3 light(vec2 p, vec4 back, vec4 front, vec4 soft) { ${film.light} }
    void main() {
      vec2 p = gl_FragCoord.xy; ivec2 at = ivec2(p);
      vec3 c = clamp(light(p, texelFetch(backLayer, at, 0), texelFetch(frontLayer, at, 0), ${film.soft ? 'texture(softLayer, p / vec2(1920., 1080.))' : 'vec4(0.)'}), 0., 1.);
      float luma = dot(c, vec3(.2126, .7152, .0722)); vec4 k = chance(p);
      colour = vec4(16. + 219. * luma + 1.2 * (k.x + k.y - 1.), 128. + 224. * (c.b - luma) / 1.8556 + k.z - .5, 128. + 224. * (c.r - luma) / 1.5748 + k.w - .5, 255.) / 255.;
    }`,

  // Lays the planes Y, U and V one after another, as the encoder takes them, four values a pixel.
  planes: () => `#version 300 es
    precision highp float; precision highp int;
    uniform sampler2D picture; out vec4 colour;
    vec4 at(int x, int y) { return texelFetch(picture, ivec2(x, y), 0); }
    float chroma(int i, int plane) { int x = i % 960 * 2, y = i / 960 * 2; vec4 c = at(x, y) + at(x + 1, y) + at(x, y + 1) + at(x + 1, y + 1); return (plane == 0 ? c.g : c.b) / 4.; }
    void main() {
      int x = int(gl_FragCoord.x) * 4, y = int(gl_FragCoord.y), plane = (y - 1080) / 270, i = (y - 1080) % 270 * 1920 + x;
      if (y < 1080) colour = vec4(at(x, y).r, at(x + 1, y).r, at(x + 2, y).r, at(x + 3, y).r);
      else colour = vec4(chroma(i, plane), chroma(i + 1, plane), chroma(i + 2, plane), chroma(i + 3, plane));
    }`,
};
