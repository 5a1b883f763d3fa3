import type { MediaKind } from '../../shared/files/media-kinds';

/** The files of the operator's own that the application takes; a download may be of other kinds too. */
const ACCEPTED: Readonly<Record<MediaKind, readonly string[]>> = {
  video: ['mp4', 'mov'],
  audio: ['mp3', 'm4a', 'aac', 'wav'],
  image: ['jpg', 'jpeg', 'png', 'webp', 'gif'],
};

const KINDS = ['video', 'audio', 'image'] as const;
const FILTER_NAMES: Readonly<Record<MediaKind, string>> = { video: 'Video', audio: 'Audio', image: 'Images' };

export const allowedExtensions = (): string[] => KINDS.flatMap((kind) => ACCEPTED[kind]);

/** The caller's own lists. */
export const extensionsByType = (): Record<MediaKind, string[]> => ({
  video: [...ACCEPTED.video],
  audio: [...ACCEPTED.audio],
  image: [...ACCEPTED.image],
});

/** Null for a file that isn't taken. */
export const mediaTypeFor = (extension: string): MediaKind | null =>
  KINDS.find((kind) => ACCEPTED[kind].includes(extension.toLowerCase())) ?? null;

export const isMediaKind = (word: unknown): word is MediaKind => KINDS.some((kind) => kind === word);

export interface FileFilter {
  readonly name: string;
  readonly extensions: readonly string[];
}

export const dialogFilterFor = (kind: MediaKind): FileFilter => ({
  name: FILTER_NAMES[kind],
  extensions: ACCEPTED[kind],
});

export const dialogFilters = (): FileFilter[] => [
  { name: 'Media Files', extensions: allowedExtensions() },
  ...KINDS.map(dialogFilterFor),
];

/** How much of a file's beginning tells whether it is what its name says. */
export const HEAD_BYTES = 12;

/** Whether a file begins as one of its ending does; zeros stand for what a short one lacks. */
export function matchesMagicBytes(extension: string, head: Uint8Array): boolean {
  const reads = (text: string, at = 0) => Buffer.from(head).toString('latin1', at, at + text.length) === text;
  const [first = 0, second = 0] = head;
  const isMp4 = reads('ftyp', 4);
  switch (extension.toLowerCase()) {
    case 'jpg':
    case 'jpeg':
      return reads('\xff\xd8\xff');
    case 'png':
      return reads('\x89PNG');
    case 'gif':
      return reads('GIF8');
    case 'webp':
      return reads('RIFF') && reads('WEBP', 8);
    case 'wav':
      return reads('RIFF');
    case 'mp4':
    case 'mov':
    case 'm4a':
      return isMp4 || reads('wide', 4);
    case 'mp3':
      return reads('ID3') || (first === 0xff && second >= 0xe0);
    case 'aac':
      return isMp4 || (first === 0xff && second >= 0xf0);
    default:
      return true;
  }
}

/** Why a file can't take the place of a missing one. */
export const RELINK_REFUSALS = {
  gone: 'This item is no longer in My Media',
  unreadable: "That file can't be opened",
  wrongKind: (kind: MediaKind) => `Choose ${/^[aeiou]/.test(kind) ? 'an' : 'a'} ${kind} file`,
  alreadyAnItem: 'That file is already in My Media',
} as const;

/** What a window has taken of a film, or made of a picture. */
export const POSTER_DATA_URL = /^data:image\/(jpeg|webp);base64,(.+)$/;
