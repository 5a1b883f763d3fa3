import { transposeKey } from '../music/music-key';

/** "Key: G", or moved "Key: A (+2)"; a song without a key tells its move alone, and nothing when it has none. */
export function keyLabel(rootKey: string | null | undefined, offset: number): string | null {
  const move = Number.isFinite(offset) ? Math.trunc(offset) : 0;
  if (!rootKey) return move === 0 ? null : `Key: ${signed(move)}`;
  return move === 0 ? `Key: ${rootKey}` : `Key: ${transposeKey(rootKey, move) ?? rootKey} (${signed(move)})`;
}

/** "Tempo +5%"; nothing at the recorded tempo. */
export function tempoLabel(percent: number): string | null {
  const whole = Math.round(percent);
  return whole === 0 || !Number.isFinite(percent) ? null : `Tempo ${signed(whole)}%`;
}

const signed = (value: number): string => (value > 0 ? `+${value}` : `−${-value}`);
