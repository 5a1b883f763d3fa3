import { type ByteSource, StemFileError } from './byte-source';
import { textAt, viewOf } from './bytes';
import { type Mp4AudioTrack, readMp4AudioTrack } from './mp4/mp4-audio';
import { readWavAudio, type WavAudio } from './wav/wav-audio';

/** What the headers of a stem say of its audio. */
export type StemAudio =
  { readonly format: 'wav'; readonly wav: WavAudio } | { readonly format: 'mp4'; readonly track: Mp4AudioTrack };

/** Reads a stem's headers, no sample of it. Rejects with a `StemFileError`, or with the source's own failure. */
export async function readStemAudio(source: ByteSource): Promise<StemAudio> {
  const start = viewOf(await source.read(0, 12));
  if (textAt(start, 0) === 'RIFF') return { format: 'wav', wav: await readWavAudio(source) };
  if (textAt(start, 4) === 'ftyp') return { format: 'mp4', track: await readMp4AudioTrack(source) };
  throw new StemFileError('neither a WAV nor an MP4 file');
}

/** How long the recording lasts, without what its encoder put before and after it. */
export function recordingLengthSec(audio: StemAudio): number {
  const { length, sampleRate } = audio.format === 'wav' ? audio.wav : audio.track;
  return length / sampleRate;
}
