import { createPitchEngine, type PitchEngine } from './pitch-engine';

let own: PitchEngine | null = null;

/** The window's one pitch engine: its stage and all previews share what it has compiled. */
export function windowPitchEngine(ports: Parameters<typeof createPitchEngine>[0]): PitchEngine {
  own ??= createPitchEngine(ports);
  return own;
}
