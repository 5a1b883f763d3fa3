import { defaultTiming } from '../../../../shared/slides/default-timing';
import { DOCUMENT_VERSION, type SlideDocument } from '../../../../shared/slides/document';
import { FIRST_ROTATION } from '../../../../shared/slides/slideshow/defaults';
import type { Rotation } from '../../../../shared/slides/slideshow/settings';
import { type JsonRecord, nonEmptyString } from '../../../../shared/values/json';

/** A slide that plays a file. One of an unknown type, or not on this computer yet, is taken for a picture. */
export function documentForFile(fileId: string | null, mediaType: string | null): SlideDocument {
  if (!fileId) return document({});
  if (mediaType === 'audio') {
    return document({ audio: { primary: { ...sound('file'), file_id: fileId, seam_crossfade_seconds: 0 } } });
  }
  return mediaType === 'video'
    ? document({ visual: { kind: 'video', file_id: fileId }, audio: { primary: sound('visual') } })
    : document({ visual: { kind: 'image', file_id: fileId } });
}

const sound = (source: 'file' | 'visual') => ({ source, split: { enabled: false, left: 1, right: 1 } });

/** What a slideshow is made with. */
export interface SlideshowSlots {
  readonly rotation?: Rotation;
  readonly backdrop?: JsonRecord;
  readonly bed?: JsonRecord;
}

export function documentForSlideshow({ rotation = FIRST_ROTATION, backdrop, bed }: SlideshowSlots): SlideDocument {
  return document({
    visual: { kind: 'children', rotation, ...(backdrop && { backdrop }) },
    ...(bed && { audio: { background: bed } }),
  });
}

/** What a slide without media is made with. */
export interface CardSlots {
  readonly color?: string | null;
  readonly text?: JsonRecord | null;
  /** The length that the operator gives it. */
  readonly frameDurationSeconds?: number | null;
}

export function documentForCard({ color, text, frameDurationSeconds }: CardSlots, isChild: boolean): SlideDocument {
  const given = typeof frameDurationSeconds === 'number' && { seconds: frameDurationSeconds, authored: true };
  return document({
    ...(color && { visual: { kind: 'color', color } }),
    ...(nonEmptyString(text?.text_content) && { text }),
    timing: { ...defaultTiming({}, { isChild }), ...given },
  });
}

const document = (slots: JsonRecord): SlideDocument => ({ v: DOCUMENT_VERSION, ...slots });
