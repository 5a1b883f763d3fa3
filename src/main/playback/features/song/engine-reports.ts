/*
 * Takes untyped reports from the engine about order, pad, lock and mix, and writes the valid ones
 * into the record of the song in play. All four pass through one `reader`, which checks that the
 * report belongs to the current play, parses it and only then lets it change anything. Each change
 * is followed by a retime or a broadcast; a lock or mix that repeats what the record has causes
 * neither.
 */
import type { FieldEventsCarrying, Log } from '../../../../shared/log';
import type { SongMixHeard, SongOrder, StripItem } from '../../../../shared/playback/song-on-air';
import { readSongLiveLock, readSongPadState, sameSongLiveLock } from '../../../../shared/songs/on-air/song-reports';
import { isStripOrder } from '../../../../shared/songs/strip/strip-order';
import { choiceOf } from '../../../../shared/values/choice';
import { isObject, type JsonRecord } from '../../../../shared/values/json';
import type { SongControls } from '../../channels/ports';
import type { SessionForFeatures } from '../../session/ports/features';
import { isStale } from '../../session/state/running-session';
import { changeRecord, type SongInPlay, songInPlay } from './song-in-play';

/**
 * What the engine that sounds the song says of it. It alone knows which section plays, so the session takes what it has
 * decided, and tells the other window.
 */
export type EngineReports = Pick<SongControls, 'takeOrder' | 'takePad' | 'takeLock' | 'takeMix'>;

export interface EngineReportPorts {
  readonly session: SessionForFeatures;
  /** The items that this play has of an order which a save has replaced: the engine may still hold them. */
  readonly replacedItems: () => readonly StripItem[];
  readonly log: Log;
}

export function createEngineReports({ session, replacedItems, log }: EngineReportPorts): EngineReports {
  const reader =
    <State>(
      refused: FieldEventsCarrying<{ slideId: string | null }>,
      read: (report: JsonRecord, song: SongInPlay) => State | null,
      take: (state: State, song: SongInPlay) => void,
    ) =>
    (report: unknown) => {
      const live = session.live();
      const sent = isObject(report) ? report : {};
      // A report from an earlier play is dropped without a warning, as is one that comes when
      // nothing is live. The refusal below is for reports of this play that can't be used.
      if (!live || isStale(live, typeof sent.occupancyId === 'string' ? sent.occupancyId : null)) return;
      const song = songInPlay(session);
      const state = song && read(sent, song);
      if (state) take(state, song);
      else log.warn(refused, { slideId: live.currentSlideId });
    };

  return {
    takeOrder: reader(
      'playback.song-order.refused',
      (report, { content }) => readOrder([...content.arrangement.items, ...replacedItems()], report),
      (order) => {
        changeRecord(session, { order });
        session.retime();
      },
    ),
    takePad: reader('playback.song-pad.refused', readSongPadState, (pad, { record }) => {
      changeRecord(session, { pad });
      // `record` was read before the change, so this compares the old pad with the new one. Only a
      // pad that follows another item needs a retime.
      if (record.pad?.afterItemId === pad.afterItemId) session.broadcast();
      else session.retime();
    }),
    takeLock: reader('playback.song-lock.refused', readSongLiveLock, (lock, { record }) => {
      if (record.lock && sameSongLiveLock(record.lock, lock)) return;
      changeRecord(session, { lock });
      session.broadcast();
    }),
    takeMix: reader('playback.song-mix.refused', readMix, (mix, { record }) => {
      if (record.mix?.heard === mix.heard && record.mix.onPlay === mix.onPlay) return;
      changeRecord(session, { mix });
      session.broadcast();
    }),
  };
}

/**
 * Accepts an order whole or not at all. `base` holds the arrangement's items and those that a save
 * has replaced, so an order that the engine built before the save can still be matched.
 */
function readOrder(base: readonly StripItem[], { items, origins }: JsonRecord): SongOrder | null {
  if (!Array.isArray(items) || !isObject(origins)) return null;
  const read = items.map(readItem);
  const named = Object.entries(origins).flatMap(([id, of]) => (typeof of === 'string' ? [[id, of] as const] : []));
  // One origin that isn't a string refuses the order: `{ a: 'x', b: 3 }` yields one named pair for
  // two keys.
  if (!read.every((item) => item !== null) || named.length < Object.keys(origins).length) return null;
  const order = { items: read, origins: Object.fromEntries(named) };
  return isStripOrder(base, order) ? order : null;
}

function readItem(item: unknown): StripItem | null {
  if (!isObject(item) || typeof item.id !== 'string' || typeof item.sectionId !== 'string') return null;
  // A missing or odd `padAfter` counts as false and doesn't refuse the item, unlike a missing id.
  return { id: item.id, sectionId: item.sectionId, padAfter: item.padAfter === true };
}

const readMixName = choiceOf(['simple', 'full'], null);

function readMix({ heard: heardName, onPlay: onPlayName }: JsonRecord): SongMixHeard | null {
  const heard = readMixName(heardName);
  const onPlay = readMixName(onPlayName);
  // `onPlay` may be null but not absent or unknown: `{ heard: 'full', onPlay: null }` is read,
  // while `{ heard: 'full' }` is refused. The raw value is checked because the parsed one is null
  // in both cases.
  return heard && (onPlay || onPlayName === null) ? { heard, onPlay } : null;
}
