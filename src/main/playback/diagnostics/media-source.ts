import type { PreparedSlide } from '../../../shared/playback/prepared-slide';

/** What is known of a file on this computer; null for what can't be told. */
export interface MediaFacts {
  readonly variantId: string | null;
  readonly extension: string | null;
  readonly bytesOnDisk: number | null;
  readonly expectedBytes: number | null;
  readonly sizeMismatch: boolean;
  readonly status: string | null;
}

/** Where a slide's media comes from, as every line about it says. */
export function mediaFactFields({ mediaUrl, extension }: PreparedSlide, facts: MediaFacts | null) {
  const source = sourceOf(mediaUrl);
  return {
    source,
    // Never more of the address: its path and query carry the grant.
    host: source === 'stream' && mediaUrl && URL.canParse(mediaUrl) ? new URL(mediaUrl).host : null,
    extension: facts?.extension ?? extension,
    bytesOnDisk: facts?.bytesOnDisk ?? null,
    expectedBytes: facts?.expectedBytes ?? null,
    sizeMismatch: facts?.sizeMismatch ?? null,
    status: facts?.status ?? null,
  };
}

function sourceOf(mediaUrl: string | null): 'local' | 'stream' | 'unknown' {
  if (mediaUrl && /^(file|qxmedia):/i.test(mediaUrl)) return 'local';
  return mediaUrl && /^https?:/i.test(mediaUrl) ? 'stream' : 'unknown';
}
