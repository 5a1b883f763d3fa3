import { padBackdropFileId } from '../../../shared/playlists/pad-backdrop';
import { fileRefs } from '../../../shared/slides/file-refs';
import type { TransitionRow } from '../../db/schema';
import type { SlideRecord } from '../../db/slides/slide-reads';
import { type AwaitedSlot, awaitedFiles, SLIDESHOW_SLOTS } from '../payload/awaited-files';
import type { DownloadReference } from '../payload/download-reference';

/** The slots of a slideshow's document, which names the writer's files there until those have come. */
const SLIDESHOW_PLACES = { visual: 'visual.backdrop.file_id', audio: 'audio.background.file_id' } as const;

/**
 * What slides have waited for since they were pulled, by the references that they keep: a slide may have moved, and the
 * account's copy have changed. A place that the operator has filled since waits no more.
 */
export function stillAwaited(
  slides: readonly SlideRecord[],
  transitions: readonly TransitionRow[],
  isHere: (fileId: string) => boolean,
): DownloadReference[] {
  const backdrops = new Map(
    transitions.map(({ fromSlideId, autoPadConfig }) => [fromSlideId, padBackdropFileId(autoPadConfig)]),
  );

  return slides.flatMap(({ id: slideId, layers, availabilityStatus }) => {
    const named = new Map(fileRefs(layers).map(({ slot, file_id: fileId }) => [slot, fileId]));
    const writersFile = (place: string): Partial<DownloadReference> | null => {
      const documentFileId = named.get(place);
      return documentFileId === undefined || isHere(documentFileId) ? null : { documentFileId };
    };

    function placeOf(slot: AwaitedSlot): Partial<DownloadReference> | null {
      if (slot === 'primary' || slot === 'audio_background') return {};
      // Another download of the song may have come since.
      if (slot === 'song_package') return availabilityStatus === 'available' ? null : {};
      if (slot === 'auto_pad_background') {
        const backdrop = backdrops.get(slideId);
        return backdrop && !isHere(backdrop) ? {} : null;
      }
      if (slot.startsWith('document:')) return writersFile(slot.slice('document:'.length));
      const side = SLIDESHOW_SLOTS.find((name) => slot.endsWith(name));
      return side && writersFile(SLIDESHOW_PLACES[side]) ? {} : null;
    }

    return Object.entries(awaitedFiles(layers)).flatMap(([slot, reference]) => {
      if (!isSlot(slot)) return [];
      const place = placeOf(slot);
      return place ? [{ ...reference, ...place, slot, slideId, position: null }] : [];
    });
  });
}

const SLOTS: readonly string[] = [
  ...['primary', 'audio_background', 'auto_pad_background', 'song_package'],
  ...SLIDESHOW_SLOTS.map((slot) => `group_background:${slot}`),
];

const isSlot = (name: string): name is AwaitedSlot => SLOTS.includes(name) || name.startsWith('document:');
