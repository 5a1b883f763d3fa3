/** The samples of each channel, all of one length. */
export type Planes = Float32Array[];

export function silence(channelCount: number, count: number): Planes {
  return Array.from({ length: channelCount }, () => new Float32Array(count));
}
