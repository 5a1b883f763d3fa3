// These two run in the browser's page, which knows nothing of this file: each stands on its own.

export interface FilmInput {
  /**
   * One list for each frame, four numbers for each thing, laid end to end; the lists are empty for
   * a film without things.
   */
  readonly frames: readonly (readonly number[])[];
  readonly shaders: { readonly soft: string; readonly light: string; readonly planes: string };
  /**
   * With null, both layers stay transparent.
   */
  readonly still: string | null;
}

/** Draws every frame, and posts it as an encoder takes it. */
export async function drawFilm({ frames, shaders, still }: FilmInput): Promise<void> {
  const gl = new OffscreenCanvas(8, 8).getContext('webgl2');
  if (!gl) throw new Error('The browser draws no WebGL');
  // The first lets the soft step draw into 32-bit floats, the second lets that texture be read
  // smoothly between its points.
  for (const extension of ['EXT_color_buffer_float', 'OES_texture_float_linear']) gl.getExtension(extension);

  // Leaves the new texture active and bound, and the upload or allocation that follows each call
  // relies on it. The filters must be set because the default one expects mipmaps, which aren't
  // made here.
  const texture = (unit: number, filter: number = gl.NEAREST) => {
    gl.activeTexture(gl.TEXTURE0 + unit);
    const made = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, made);
    for (const side of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) gl.texParameteri(gl.TEXTURE_2D, side, filter);
    for (const way of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) gl.texParameteri(gl.TEXTURE_2D, way, gl.CLAMP_TO_EDGE);
    return made;
  };

  for (const [unit, layer] of ['back', 'front'].entries()) {
    // Half floats keep the gradients finer than eight bits.
    const pen = new OffscreenCanvas(1920, 1080).getContext('2d', { colorType: 'float16' } as object);
    if (!pen) throw new Error('The browser has no canvas');
    if (still) {
      const drawing = new DOMParser().parseFromString(still, 'image/svg+xml').documentElement;
      // `defs` stays because the layer may refer to gradients in it. The children are copied into
      // an array first, as the live list would shrink while parts are removed.
      for (const part of [...drawing.children]) if (part.tagName !== 'defs' && part.id !== layer) part.remove();
      const image = new Image();
      image.src = `data:image/svg+xml,${encodeURIComponent(drawing.outerHTML)}`;
      // An image that isn't decoded yet would draw nothing.
      await image.decode();
      (pen as OffscreenCanvasRenderingContext2D).drawImage(image, 0, 0, 1920, 1080);
    }
    const { data } = (pen as OffscreenCanvasRenderingContext2D).getImageData(0, 0, 1920, 1080, {
      pixelFormat: 'rgba-float16',
    } as object);
    texture(unit);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA32F, 1920, 1080, 0, gl.RGBA, gl.FLOAT, Float32Array.from(data));
  }
  texture(3);
  // A fixed seed gives the same noise on every run. The products stay below 2^53 and so are exact,
  // and the byte array keeps the low eight bits: the first two values are 23 and 74.
  let seed = 1;
  const random = Uint8Array.from({ length: 256 * 256 * 4 }, () => {
    seed = (seed * 48271) % 2147483647;
    return seed >> 11;
  });
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA8, 256, 256, 0, gl.RGBA, gl.UNSIGNED_BYTE, random);

  /** One drawing step: a shader that fills a texture, which later steps read at `unit`. */
  const step = (fragment: string, unit: number, format: number, width: number, height: number, filter?: number) => {
    const program = gl.createProgram();
    // One triangle that reaches beyond the corners covers the whole target, with no vertex buffer
    // needed.
    const corners =
      '#version 300 es\nvoid main() { gl_Position = vec4(vec2[3](vec2(-1, -1), vec2(3, -1), vec2(-1, 3))[gl_VertexID], 0, 1); }';
    for (const [type, text] of [
      [gl.VERTEX_SHADER, corners],
      [gl.FRAGMENT_SHADER, fragment],
    ] as const) {
      const shader = gl.createShader(type);
      if (!shader) throw new Error('The browser makes no shader');
      gl.shaderSource(shader, text);
      gl.compileShader(shader);
      if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader) ?? '');
      gl.attachShader(program, shader);
    }
    gl.linkProgram(program);
    gl.useProgram(program);
    // A name's place in this list is its texture unit, so it must agree with the units used
    // elsewhere: 0 and 1 for the still, 2 for soft, 3 for noise, 4 for the finished picture. A
    // name that a shader doesn't use is passed over by WebGL.
    for (const [at, layer] of ['backLayer', 'frontLayer', 'softLayer', 'random', 'picture'].entries()) {
      gl.uniform1i(gl.getUniformLocation(program, layer), at);
    }
    const time = gl.getUniformLocation(program, 't');
    const moving = gl.getUniformLocation(program, 'things');
    const made = texture(unit, filter);
    gl.texStorage2D(gl.TEXTURE_2D, 1, format, width, height);
    const buffer = gl.createFramebuffer();
    gl.bindFramebuffer(gl.FRAMEBUFFER, buffer);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, made, 0);
    // All steps share one context, so each call first sets its own target, size and program again.
    return (t: number, things: readonly number[]) => {
      gl.bindFramebuffer(gl.FRAMEBUFFER, buffer);
      gl.viewport(0, 0, width, height);
      gl.useProgram(program);
      gl.uniform1f(time, t);
      if (things.length > 0) gl.uniform4fv(moving, things);
      gl.drawArrays(gl.TRIANGLES, 0, 3);
    };
  };
  // The order counts: the light step can read what the soft one drew, and planes comes last
  // because `readPixels` reads the target bound last. Its 480 × 1620 points of four bytes make
  // 3,110,400, just the size of a 1920 × 1080 frame in yuv420p.
  const steps = [
    step(shaders.soft, 2, gl.RGBA32F, 480, 270, gl.LINEAR),
    step(shaders.light, 4, gl.RGBA8, 1920, 1080),
    step(shaders.planes, 5, gl.RGBA8, 480, 1620),
  ];

  let sent: Promise<unknown> | null = null;
  for (const [frame, things] of frames.entries()) {
    for (const draw of steps) draw(frame / frames.length, things);
    const bytes = new Uint8Array(480 * 1620 * 4);
    gl.readPixels(0, 0, 480, 1620, gl.RGBA, gl.UNSIGNED_BYTE, bytes);
    // Waiting for the previous post keeps the frames in order and no more than one under way,
    // while the next is already drawn.
    await sent;
    sent = fetch('/', { method: 'POST', body: bytes });
  }
  // Without this the page could be closed before the last frame has arrived.
  await sent;
}

export interface ClockInput {
  readonly seconds: number;
  readonly width: number;
  readonly height: number;
  /**
   * Handed in as data, because the page can't reach `FIGURES`.
   */
  readonly figures: Readonly<Record<string, { readonly outline: string; readonly advance: number }>>;
}

/** Draws the time left, second by second, and posts how much of each point it covers. */
export async function drawClock({ seconds, width, height, figures }: ClockInput): Promise<void> {
  const pen = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!pen) throw new Error('The browser has no canvas');
  // Nought is drawn too, so 60 seconds give 61 masks: 60 gaps of a second each, and a last one for
  // the fade.
  for (let left = seconds; left >= 0; left -= 1) {
    // 65 gives `1:05`; only the seconds are padded.
    const time = `${Math.floor(left / 60)}:${String(left % 60).padStart(2, '0')}`;
    const signs = [...time].flatMap((sign) => figures[sign] ?? []);
    // The moves of the last round add up, so they are undone first; otherwise the clearing would
    // be shifted as well.
    pen.setTransform(1, 0, 0, 1, 0, 0);
    pen.clearRect(0, 0, width, height);
    // Centred by the sum of the advances, with the origin on the lower edge.
    pen.translate((width - signs.reduce((sum, { advance }) => sum + advance, 0)) / 2, height);
    for (const { outline, advance } of signs) {
      pen.fill(new Path2D(outline));
      pen.translate(advance, 0);
    }
    const { data } = pen.getImageData(0, 0, width, height);
    // Only alpha is kept, one byte a point, as the encoder's grey input expects: 1180 × 400 gives
    // 472,000 bytes.
    const cover = Uint8Array.from({ length: width * height }, (_, at) => data[at * 4 + 3] ?? 0);
    await fetch('/', { method: 'POST', body: cover });
  }
}
