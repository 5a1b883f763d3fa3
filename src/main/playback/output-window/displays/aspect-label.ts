const KNOWN_ASPECT_RATIOS = [
  ['16:9', 16 / 9],
  ['16:10', 16 / 10],
  ['3:2', 3 / 2],
  ['5:4', 5 / 4],
  ['4:3', 4 / 3],
  ['21:9', 21 / 9],
] as const;
const ASPECT_NAME_TOLERANCE = 0.02;

/** A display's shape as the log says it, for example `1.778 (~16:9)`; null for one without an area. */
export function aspectLabel({ width, height }: { readonly width: number; readonly height: number }): string | null {
  if (!width || !height) return null;
  const ratio = width / height;
  // No two named ratios are near enough for one shape to fit both.
  const [name] = KNOWN_ASPECT_RATIOS.find(([, known]) => Math.abs(ratio - known) < ASPECT_NAME_TOLERANCE) ?? [];
  return name ? `${ratio.toFixed(3)} (~${name})` : ratio.toFixed(3);
}
