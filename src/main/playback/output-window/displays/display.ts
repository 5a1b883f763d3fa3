/** One display of the computer. */
export interface DisplayRecord {
  readonly id: number;
  /** The operator's own, which the output never opens on. */
  readonly isPrimary: boolean;
  /** Empty when the system has no name for it. */
  readonly label: string;
  readonly bounds: Bounds;
}

/** In the pixels that windows are measured in. */
export interface Bounds {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}
