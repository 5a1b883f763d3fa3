import { transposeKey } from '../music/music-key';

/** "Key: G", or moved "Key: A (+2)"; a song without a key tells its move alone, and nothing when it has none. */
export function keyLabel(rootKey: string | null | undefined, offset: number): string | null {
  const move = Number.isFinite(offset) ? Math.trunc(offset) : 0;
  if (!rootKey) return move === 0 ? null : `Key: ${signed(move)}`;
  return move === 0 ? `Key: ${rootKey}` : `Key: ${transposeKey(rootKey, move) ?? rootKey} (${signed(move)})`;
}

/** One choice of key: the key that it is, or its move where the song's own doesn't read. */
export function keyChoice(rootKey: string, offset: number): string {
  return transposeKey(rootKey, offset) ?? (offset === 0 ? rootKey : signed(offset));
}

/** "Tempo +5%"; nothing at the recorded tempo. */
export function tempoLabel(percent: number): string | null {
  const readout = tempoReadout(percent);
  return readout ? `Tempo ${readout}` : null;
}

/** "+5%"; empty at the recorded tempo. */
export function tempoReadout(percent: number): string {
  const whole = Math.round(percent);
  return whole === 0 || !Number.isFinite(percent) ? '' : `${signed(whole)}%`;
}

const signed = (value: number): string => (value > 0 ? `+${value}` : `−${-value}`);
