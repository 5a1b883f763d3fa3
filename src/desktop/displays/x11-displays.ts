import { createHash } from 'node:crypto';
import type { X11Connection } from '../os/x11/connection';
import type { X11Output } from '../os/x11/outputs';
import type { Display, Rect } from '../types';
import { overlap } from './displays';

/** The outputs as displays, in the pixels that windows are measured in, the operator's own first. */
export function displaysOf(outputs: readonly X11Output[], scaleFactor: number): Display[] {
  const scaled = (pixels: number) => Math.round(pixels / scaleFactor);
  return withoutMirrors([...outputs].sort(operatorsFirst)).map(
    ({ name, label, bounds: { x, y, width, height }, rotation, internal }) => ({
      id: idOf(name, label),
      label,
      bounds: { x: scaled(x), y: scaled(y), width: scaled(width), height: scaled(height) },
      scaleFactor,
      rotation,
      internal,
    }),
  );
}

/** Plain window managers name no primary output: the computer's own panel is it then. */
const operatorsFirst = (one: X11Output, other: X11Output) =>
  Number(other.primary) - Number(one.primary) || Number(other.internal) - Number(one.internal);

/** What mirrors the operator's own display is none of its own. Others that mirror each other are: each may be switched off alone. */
function withoutMirrors([own, ...others]: readonly X11Output[]): readonly X11Output[] {
  return own ? [own, ...others.filter(({ bounds }) => !isMirrored(own.bounds, bounds))] : [];
}

/** Mirrored outputs may differ in size. Ones that were set up carelessly overlap a little, and still show different things. */
const isMirrored = (one: Rect, other: Rect) => overlap(one, other) > Math.min(areaOf(one), areaOf(other)) / 2;
const areaOf = ({ width, height }: Rect) => width * height;

/** The same monitor at the same socket keeps its number from one launch to the next. */
function idOf(connector: string, monitor: string): number {
  // One without a name is known by its size and place then: its number could be another's by now.
  const known = monitor || process.pid;
  return createHash('sha256').update(`${connector}\0${known}`).digest().readUInt32BE() >>> 1;
}

/** How much larger than its pixels the desktop draws things: its text resolution over the usual 96 dots an inch. */
export async function readScaleFactor(x11: X11Connection): Promise<number> {
  const resources = (await x11.property(x11.root, 'RESOURCE_MANAGER')).toString('latin1');
  const resolution = Number(/^Xft\.dpi:\s*([\d.]+)/m.exec(resources)?.[1] ?? 96);
  return resolution >= 96 && resolution <= 960 ? resolution / 96 : 1;
}
