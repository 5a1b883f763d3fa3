import { DRAWINGS } from '../stills';

/**
 * A film that comes round: its last frame leads into the first. Of a still, `#back` and `#front` stay, with light drawn
 * between and over them by a few lines of GLSL, in which `t` runs from 0 to 1.
 */
export interface Film {
  readonly seconds: number;
  readonly still?: string;
  /** The picture at a point `p`, 0 0 at the top left, 1920 wide and 1080 high; has `back`, `front` and `soft`. */
  readonly light: string;
  /** What has no edges, at a quarter of the size. */
  readonly soft?: string;
  /** What moves as a whole, four numbers each: `things[i]` in both. */
  readonly things?: (t: number) => readonly (readonly number[])[];
  /** How coarsely it is encoded; 16 when absent. Each film comes to between 3 and 8 MB. */
  readonly crf?: number;
}

export const FPS = 30;

/** A number from 0 to 1 that is always the same for the same two. */
const chance = (i: number, j = 0): number => {
  const x = Math.sin(i * 127.1 + j * 311.7) * 43758.5453;
  return x - Math.floor(x);
};
const turn = (cycles: number): number => Math.sin(2 * Math.PI * cycles);

export const FILMS = {
  // Mist between the mountains before sunrise.
  mist: {
    seconds: 12,
    crf: 17,
    still: DRAWINGS.dawn,
    soft: `return vec4(
      .75 * band(p.y, 690., 130.) * mist(p, vec2(620., 150.), vec2(170., 0.)),
      .62 * band(p.y, 850., 120.) * mist(p + 900., vec2(520., 110.), vec2(-230., 0.)),
      .55 * band(p.y, 1040., 110.) * mist(p + 300., vec2(700., 120.), vec2(300., 0.)), 0.);`,
    light: `
      vec3 dusk = vec3(.50, .45, .60);
      vec3 c = mix(back.rgb * dusk, vec3(.52, .41, .53), soft.x);
      c = mix(over(c, front * vec4(dusk, 1.)), vec3(.47, .43, .60), soft.y);
      return mix(c, vec3(.30, .33, .52), soft.z);`,
  },

  // Glints on the evening sea, and the lighthouse's slow light.
  water: {
    seconds: 10,
    crf: 13,
    still: DRAWINGS.lighthouse,
    light: `
      vec3 c = back.rgb;
      vec2 d = p - vec2(1730., 510.);
      float strong = .5 + .5 * cos(TAU * t), reach = clamp(-d.x / 1740., 0., 1.);
      float beam = smoothstep(.004, -.004, abs(d.y / max(-d.x, 1.) + .105) - .062) * step(d.x, -8.);
      c += vec3(1., .94, .78) * (beam * (.10 + .22 * strong) * (1. - reach) * (1. - reach) + (.30 + .35 * strong) * falloff(length(d) / 190.));
      if (p.y > 818.) {
        float row = floor((p.y - 818.) / 7.);
        c = mix(c, vec3(1., .80, .70), .55 * glint(p, row, 821.5 + row * 7., 110. + 4. * row, .42));
      }
      return over(c, front);`,
  },

  // Stars that wander a little over a dark lake.
  stars: {
    seconds: 12,
    crf: 13,
    still: DRAWINGS.quiet,
    light: `
      vec3 c = back.rgb;
      if (p.y < 690.) c += vec3(.015, .025, .05) * (1. - p.y / 700.) + vec3(.80, .90, 1.) * smoothstep(680., 380., p.y) * (stars(p, 46., 1.5, .5) + stars(p + 517., 128., 2.5, 1.));
      c = over(c, front);
      if (p.y > 772.) {
        float row = floor((p.y - 772.) / 7.), aside = (p.x - 1240.) / (70. + 5. * row);
        c = mix(c, vec3(.62, .82, .80), .30 * max(0., 1. - aside * aside) * glint(p, row, 775.5 + row * 7., 60. + 3. * row, .85));
      }
      return c;`,
  },

  // Four candles, and lights far behind them.
  candles: {
    seconds: 10,
    still: DRAWINGS.candles,
    things: (t: number) => [
      ...[
        [330, 866],
        [600, 912],
        [1320, 904],
        [1590, 852],
      ].map(([x = 0, y = 0], k) => [
        x,
        y,
        6 * turn(2 * t + k * 0.3) + 4 * turn(5 * t + k * 0.7) + 2 * turn(9 * t + k * 0.4),
        1 + 0.05 * turn(3 * t + k * 0.37) + 0.035 * turn(7 * t + k * 0.61),
      ]),
      ...Array.from({ length: 18 }, (_, i) => {
        const life = (t + i * 0.618) % 1;
        return [
          ((i * 0.381) % 1) * 1920,
          60 + 600 * chance(i, 7) - 50 * life,
          22 + 44 * chance(i, 3),
          0.085 * Math.sin(Math.PI * life),
        ];
      }),
    ],
    soft: `
      vec3 c = vec3(0.);
      for (int i = 0; i < 4; i++) {
        float far = length(p - things[i].xy + vec2(0., 47.)) / things[i].w;
        c += things[i].w * (vec3(1., .70, .36) * .50 * falloff(far / 330.) + vec3(1., .90, .70) * .42 * falloff(far / 125.));
      }
      for (int i = 4; i < 22; i++) c += vec3(1., .66, .38) * things[i].w * clamp((things[i].z - length(p - things[i].xy)) / 3., 0., 1.);
      return vec4(c, 1.);`,
    light: `
      vec3 c = over(back.rgb, front) + soft.rgb;
      vec4 candle = things[p.x < 465. ? 0 : p.x < 960. ? 1 : p.x < 1455. ? 2 : 3];
      vec2 q = p - candle.xy;
      if (abs(q.x) < 50. && abs(q.y + 60.) < 70.) {
        c = mix(c, vec3(.23, .10, .11), clamp(3. - abs(q.x), 0., 1.) * step(-32., q.y) * step(q.y, 2.));
        c = mix(c, vec3(1., .77, .37), flame(q + vec2(0., 22.), 90. * candle.w, 21., candle.z));
        c = mix(c, vec3(1., .97, .86), flame(q + vec2(0., 25.), 52. * candle.w, 11., candle.z * .4));
      }
      return c;`,
  },

  // Sunlight through the leaves of an autumn wood.
  leaves: {
    seconds: 12,
    still: DRAWINGS.autumn,
    things: (t: number) =>
      Array.from({ length: 16 }, (_, i) => {
        const life = (t + i * 0.618) % 1,
          aside = chance(i, 1) * 560 + 46 * turn(life * 1.5 + chance(i, 2));
        return [
          i % 2 ? 1920 - aside : aside,
          60 + 950 * life,
          6 * chance(i, 5) + 2.4 * turn(life * 2 + chance(i, 4)),
          (15 + 9 * chance(i, 8)) * Math.min(1, life * 20, (1 - life) * 16),
        ];
      }),
    soft: `
      float slant = p.x + p.y * .55, near = -1.;
      for (int i = 0; i < 16; i++) if (distance(p, things[i].xy) < 34.) near = float(i);
      return vec4((.6 * comb(slant, 190., 1.) + .4 * comb(slant + 70., 83., 2.)) * smoothstep(40., 260., p.y) * smoothstep(1010., 500., p.y), near, 0., 0.);`,
    light: `
      vec3 c = over(back.rgb + vec3(.13, .11, .055) * soft.x, front) + vec3(.05, .038, .016) * soft.x;
      float near = texelFetch(softLayer, ivec2(p) / 4, 0).y;
      if (near < 0.) return c;
      vec4 one = things[int(near)];
      return mix(c, mix(vec3(.77, .33, .16), vec3(.94, .71, .33), fract(near * .382)), leaf(p - one.xy, one.z, one.w));`,
  },

  // Soft waves of colour. Each wave's height is kept in a row of `soft`.
  waves: {
    seconds: 12,
    soft: `
      float k = floor(p.y / 135.), x = p.x / 1920.;
      return vec4(.46 * sin(TAU * (x * .8 + k * .23 - t)) + .26 * sin(TAU * (x * 1.7 + k * .41 + t)) - .6 * (x - .5));`,
    light: `
      vec3 tones[8] = vec3[8](vec3(.07, .11, .29), vec3(.11, .16, .40), vec3(.17, .19, .48), vec3(.27, .21, .53), vec3(.38, .22, .51), vec3(.49, .24, .46), vec3(.60, .29, .40), vec3(.73, .38, .36));
      vec3 c = tones[0];
      for (int k = 0; k < 7; k++) {
        float under = p.y - 140. - float(k) * 128. - 100. * texture(softLayer, vec2(p.x / 1920., (float(k) + .5) / 8.)).x;
        if (under < -80.) break;
        float shade = clamp(1. + under / 80., 0., 1.), lit = clamp(1. - under / 220., 0., 1.);
        c = mix(c * (1. - .12 * shade * shade), tones[k + 1] * (1. + .12 * lit * lit), clamp(under + .5, 0., 1.));
      }
      return c;`,
  },
} satisfies Readonly<Record<string, Film>>;
