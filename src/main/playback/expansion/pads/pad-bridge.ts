import { toFileUrl } from '../../../../shared/files/file-url';
import type { Log } from '../../../../shared/log';
import type {
  Backdrop,
  PadPurpose,
  PlayableSlide,
  PreparedSlide,
  PreparedTransition,
} from '../../../../shared/playback/prepared-slide';
import { endingSec, plan } from '../../../../shared/songs/plan/song-plan';
import { rateOf } from '../../../../shared/timing/media-time';
import { round } from '../../../../shared/values/rounding';
import { type HeldFile, type KeptCopy, playedFrom } from '../../prepare/files';
import { crossfadeOver } from '../crossfade';
import { type BridgeBackground, readBridgeSettings } from './bridge-settings';
import { bridgeTimes } from './bridge-times';
import type { HeldPads } from './held-pads';
import { type PadInBridge, type PadsOfBridge, padSlide } from './pad-slide';

/** The pads between two slides, and the way into the first. */
export interface PadBridge {
  readonly entry: PreparedTransition;
  readonly pads: readonly PlayableSlide[];
}

export interface PadBridgePorts {
  readonly filesOf: (fileIds: readonly string[]) => ReadonlyMap<string, HeldFile>;
  readonly keptCopy: KeptCopy;
  /** The gain that a pad of the purpose plays at on this computer. */
  readonly padGain: (purpose: PadPurpose) => number;
  /** A text that no other bridge has. */
  readonly mintId: () => string;
  readonly log: Log;
}

/**
 * What the connector of `slide` asks for: a pad in its key, and one in the next slide's. Where only one of the two has a
 * key, its pad stands for both. Null when nothing can be built: the slide then cuts to the next.
 */
export function buildPadBridge(
  slide: PreparedSlide,
  next: PreparedSlide | undefined,
  held: HeldPads,
  ports: PadBridgePorts,
): PadBridge | null {
  const { log } = ports;
  const stored = slide.transition?.autoPadConfig ?? null;
  const settings = readBridgeSettings(stored, log);
  if (!settings) return null;

  const outgoingKey = held.keyOf(slide);
  const incomingKey = next ? held.keyOf(next) : null;
  const firstKey = outgoingKey ?? incomingKey;
  const lastKey = incomingKey ?? outgoingKey;
  if (firstKey === null || lastKey === null) {
    log.event('playback.auto-pad.no-keys-cut', {});
    return null;
  }
  const first = held.padIn(firstKey);
  if (!first) {
    log.event('playback.auto-pad.no-pad-cut', { key: firstKey });
    return null;
  }

  const times = bridgeTimes(settings);
  const { fadeSec } = times;
  const isOneKey = firstKey === lastKey;
  const bridge: PadsOfBridge = {
    settings,
    bridgeId: ports.mintId(),
    fadeSec,
    volume: Math.min(1, ports.padGain(settings.purpose)),
    backdrop: backdropOf(settings.background, fadeSec, ports),
    sharesBackground: !isOneKey && settings.background !== null,
    presenterNotes: slide.transition?.presenterNotes ?? null,
  };
  const entry = { ...entryTransition(slide, fadeSec), entersPadConfig: stored };
  const answer = (...pads: PadInBridge[]) => ({ entry, pads: pads.map((pad) => padSlide(bridge, pad)) });
  // The next slide is there in full from its first moment.
  const exit = { ...crossfadeOver(fadeSec), fadeInDuration: 0 };

  if (isOneKey) {
    // A slide without a key has nothing that the pad could lead into, so the operator says when it comes.
    const holdsForNext = next !== undefined && incomingKey === null;
    if (holdsForNext) {
      const mode = settings.totalSec === null ? 'hold' : 'timed';
      log.event('playback.auto-pad.keyless-next-hold', { key: firstKey, mode });
    }
    const seconds = holdsForNext ? null : times.onlyPadSec;
    return answer({ file: first, key: firstKey, number: 0, seconds, transition: exit });
  }

  const leading: PadInBridge = {
    file: first,
    key: firstKey,
    number: 0,
    seconds: times.firstPadSec,
    transition: crossfadeOver(fadeSec),
  };
  const last = held.padIn(lastKey);
  if (!last) {
    log.event('playback.auto-pad.unresolved-incoming-key', { key: lastKey, bridgedWith: firstKey });
    return answer(leading);
  }
  return answer(leading, { file: last, key: lastKey, number: 1, seconds: times.lastPadSec, transition: exit });
}

/** After a song, the pad may rise from the last downbeat, under the final chord. */
function entryTransition(slide: PreparedSlide, fadeSec: number): PreparedTransition {
  const leadSec = round(Math.max(fadeSec, ringSec(slide)), 2);
  return { ...crossfadeOver(fadeSec), ...(leadSec > fadeSec && { naturalEndLeadSec: leadSec }) };
}

/** How long a song sounds past its last downbeat. */
function ringSec(slide: PreparedSlide): number {
  const download = slide.song?.download;
  const items = slide.song?.content?.arrangement.items ?? [];
  if (!download || items.length === 0) return 0;
  const { song, recordingEndSec } = download;
  return endingSec(song, plan(song, items, recordingEndSec)) / rateOf(slide);
}

/** A picture or video whose bytes are here; a colour is the pads' own. */
function backdropOf(
  background: BridgeBackground | null,
  fadeSec: number,
  { filesOf, keptCopy }: PadBridgePorts,
): Backdrop | null {
  if (!background?.file) return null;
  const { kind, fileId } = background.file;
  const file = filesOf([fileId]).get(fileId);
  const mediaUrl = file && playedFrom(file, keptCopy);
  if (!mediaUrl) return null;
  const thumbnailUrl = file.previewImagePath ? toFileUrl(file.previewImagePath) : null;
  const media = { fileId, mediaUrl, thumbnailUrl };
  return kind === 'image' ? { kind, fit: background.fit, ...media } : { kind, loopCrossfadeSec: fadeSec, ...media };
}
