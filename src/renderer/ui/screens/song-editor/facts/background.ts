/*
 * Works out what the editor says of a song's background: the looks to pick from, the caption of
 * the one shown, and how far a chosen file has come. `looksOf` builds the list that
 * `backgroundCaption` searches through `lookOf`; a match is captioned by its title alone, anything
 * else by its kind, name and playback fault. `arrivalOf` stands apart and reads the download
 * queue.
 */
import { playbackFaultLine } from '../../../../../shared/customer-copy/files';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import { unseenOf } from '../../../../../shared/files/playback-fault';
import {
  type ShownBackground,
  type SongBackground,
  type SongWithBackground,
  shownBackground,
} from '../../../../../shared/slides/look/song-background';
import { backgroundName } from '../../../../../shared/songs/look/background-words';
import { sameBackground, standardLook } from '../../../../../shared/songs/look/standard-look';
import type { Wording } from '../../../../../shared/words/wording';
import type { DownloadQueueState } from '../../../window/downloads/queue/queue-state';

/** The backgrounds that a song comes with: its own, and a colour where the brand has one. */
export interface Look {
  readonly title: string;
  /** What an arrangement stores for it. */
  readonly stored: SongBackground | null;
  readonly shown: ShownBackground;
}

/**
 * The song's own look comes first and is there even without a brand colour. It is stored as null,
 * and `shownBackground` turns that into something that can be compared.
 */
export function looksOf(song: SongWithBackground, standardColour: string | null): readonly Look[] {
  const look = (title: string, stored: SongBackground | null) => ({
    title,
    stored,
    shown: shownBackground({ background: stored }, song),
  });
  return [
    look('Motion background', null),
    ...(standardColour ? [look('Standard background', standardLook(standardColour))] : []),
  ];
}

/**
 * Compares what is shown, not what is stored, since the song's own look stores null. The first
 * match wins, so the order of `looks` decides between equal ones.
 */
export const lookOf = (looks: readonly Look[], shown: SongBackground): Look | null =>
  looks.find((look) => sameBackground(look.shown, shown)) ?? null;

/** "Image background · Sunrise": what it is, and its name where the operator has chosen it. */
export function backgroundCaption(
  looks: readonly Look[],
  shown: ShownBackground,
  file: Pick<DownloadedFile, 'custom_title' | 'filename' | 'playback_fault'> | null,
): readonly Wording[] {
  const look = lookOf(looks, shown);
  if (look) return [{ copy: look.title }];
  const name = backgroundName(shown, file);
  const fault = playbackFaultLine(unseenOf(file?.playback_fault ?? null));
  // A type without an entry in `KINDS` is captioned as a motion background. Name and fault are
  // left out when empty, so the caption has one to three parts.
  return [
    { copy: KINDS[shown.type] ?? 'Motion background' },
    ...(name ? [name] : []),
    ...(fault ? [{ copy: fault }] : []),
  ];
}

const KINDS: Readonly<Record<string, string>> = {
  video: 'Video background',
  image: 'Image background',
  color: 'Colour background',
};

/** How a chosen background comes along; null once it is here, or when nobody fetches it. */
export function arrivalOf(
  { entries, paused }: Pick<DownloadQueueState, 'entries' | 'paused'>,
  fileId: string | null,
): Arrival | null {
  const entry = fileId ? entries.get(fileId) : undefined;
  if (!entry || entry.status === 'completed') return null;
  // Tested before the pause, so a failed download says so even while the whole queue is paused.
  if (entry.status === 'failed') return { icon: 'triangle-exclamation', words: 'Background didn’t download' };
  const percent = `${Math.round(entry.percent)}%`;
  // `paused` stops the whole queue and the status only this entry; either is told the same way,
  // also for an entry that is still queued.
  if (paused || entry.status === 'paused') return { icon: 'pause', words: `Background download paused · ${percent}` };
  const words = 'Downloading background…';
  return { icon: 'spinner', words: entry.status === 'queued' ? words : `${words} ${percent}` };
}

export interface Arrival {
  readonly icon: 'spinner' | 'pause' | 'triangle-exclamation';
  readonly words: string;
}
