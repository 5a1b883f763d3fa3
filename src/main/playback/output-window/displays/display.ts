/** One display of the computer. */
export interface DisplayRecord {
  readonly id: number;
  /** The operator's own, which the output never opens on. */
  readonly isPrimary: boolean;
  /** Empty when the system has no name for it. */
  readonly label: string;
  readonly bounds: Bounds;
}

/** Displays that mirror each other begin at the same place, also where they differ in size. */
export const isMirror = ({ bounds: one }: DisplayRecord, { bounds: other }: DisplayRecord) =>
  one.x === other.x && one.y === other.y;

/** In the pixels that windows are measured in. */
export interface Bounds {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}
