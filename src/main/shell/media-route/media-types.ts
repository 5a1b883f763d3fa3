/**
 * Tells a file's content type from its extension in any case, so MOV gives video/quicktime; the
 * keys must be lower case, and an unlisted or missing extension gives null.
 */
const MIME_TYPES = new Map(
  Object.entries({
    mp4: 'video/mp4',
    m4v: 'video/mp4',
    webm: 'video/webm',
    mkv: 'video/x-matroska',
    avi: 'video/x-msvideo',
    mov: 'video/quicktime',
    mp3: 'audio/mpeg',
    m4a: 'audio/mp4',
    wav: 'audio/wav',
    flac: 'audio/flac',
    ogg: 'audio/ogg',
    aac: 'audio/aac',
    jpg: 'image/jpeg',
    jpeg: 'image/jpeg',
    png: 'image/png',
    gif: 'image/gif',
    webp: 'image/webp',
    pdf: 'application/pdf',
    zip: 'application/zip',
  }),
);

/**
 * Served for a song member whatever its path ends in.
 */
export const SONG_MEMBER_TYPE = 'audio/mp4';

/** Null for a file that its extension doesn't tell the type of. */
export const mediaTypeOf = (extension: string | null): string | null =>
  MIME_TYPES.get(extension?.toLowerCase() ?? '') ?? null;
