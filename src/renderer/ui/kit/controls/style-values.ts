import type { CSSProperties } from 'react';

/** A style that also hands values to its sheet. */
export type StyleValues = CSSProperties & Readonly<Record<`--${string}`, string | number>>;
