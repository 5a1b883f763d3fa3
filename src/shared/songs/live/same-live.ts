import type { SongLive } from '../../playback/song-on-air';
import { canonicalJson } from '../../values/json';

/** Whether two plays change the slide the same; null changes nothing. */
export function sameSongLive(a: SongLive | null, b: SongLive | null): boolean {
  return canonicalJson(a) === canonicalJson(b);
}

/** The same of what is heard at once: the faders, mutes and solos. */
export function sameLiveGroups(a: SongLive | null, b: SongLive | null): boolean {
  return canonicalJson(heardOf(a)) === canonicalJson(heardOf(b));
}

function heardOf(live: SongLive | null) {
  return { groups: live?.groups ?? {}, stems: live?.stems, master: live?.master };
}
