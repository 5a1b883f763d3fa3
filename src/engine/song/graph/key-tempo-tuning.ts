import { playbackRateOf } from '../../../shared/timing/key-tempo';
import { pitchScaleOf } from '../../pitch/pitch-params';
import type { KeyScales } from '../key-shift/key-stages';

/** What makes a key and a tempo: the speed of the whole song, and what the key stage then does to its pitched bus. */
export interface KeyTempoTuning extends KeyScales {
  readonly rate: number;
}

/** Semitones and per cent from the recording. Voices keep the formants that they were recorded with. */
export function keyTempoTuning(keyOffset: number, tempoPercent: number): KeyTempoTuning {
  const rate = playbackRateOf(tempoPercent);
  return { rate, pitchScale: pitchScaleOf(keyOffset) / rate, formantScale: pitchScaleOf(-keyOffset) };
}
