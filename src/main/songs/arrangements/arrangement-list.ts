/*
 * Answers a file id with the details of its landed song and one entry for each saved arrangement.
 * The song is looked up first, then its first arrangement is made sure of, and only then are the
 * arrangements read. A request for the list can therefore write: it stores the default of a song
 * that had none.
 */
import type { SongArrangementChoice, SongArrangements } from '../../../shared/ipc/songs';
import type { LandedSong } from '../../../shared/playback/prepared-slide';
import type { SongDownloads } from '../../../shared/settings/song-downloads';
import { shownBackground } from '../../../shared/slides/look/song-background';
import type { SavedArrangement } from '../../../shared/songs/arrangement/saved-arrangement';
import { fullMixerReading, offersFullMixer } from '../../../shared/songs/mix/full-mixer';
import { plan } from '../../../shared/songs/plan/song-plan';
import { createMadeArrangements, type MadeArrangementPorts } from './made-arrangements';

/** A download's song with its arrangements, of which there is always one; null for one that holds no song to play here. */
export function createArrangementList(ports: MadeArrangementPorts): (fileId: string) => SongArrangements | null {
  const { arrangements, library, settings } = ports;
  const made = createMadeArrangements(ports);
  return (fileId) => {
    const landed = library.landedSong(fileId);
    if (!landed || !made.first(fileId)) return null;
    const { id: songId, title, author, ccli, copyright, key } = landed.song;
    // Read once for each list, so that all its entries are judged by the same settings.
    const downloads = settings.songDownloads();
    return {
      songId,
      title,
      author,
      ccli,
      copyright,
      key,
      offersFullMixer: offersFullMixer(landed.song),
      arrangements: arrangements.forSong(songId).map((saved) => choiceOf(saved, landed, downloads)),
    };
  };
}

/**
 * The duration is planned anew from the arrangement's items and the end of the recording, so it
 * follows an edit without being stored.
 */
function choiceOf(
  { id, name, lastUsedAt, content }: SavedArrangement,
  { song, recordingEndSec }: LandedSong,
  downloads: SongDownloads | null,
): SongArrangementChoice {
  // Depends on the download settings as well as on the arrangement.
  const fullMixer = fullMixerReading(content.arrangement, song, downloads);
  return {
    id,
    name,
    lastUsedAt,
    durationSec: plan(song, content.arrangement.items, recordingEndSec).durationSec,
    keyOffset: content.keyOffset,
    background: shownBackground(content, song),
    fullMixer: fullMixer.on,
    fullMixerWithoutFullMix: fullMixer.onWithoutFullMix,
  };
}
